#pragma once

#include "document/KXFilterSettingsProtocol.h"

#include <QColor>

// While the photographer picks a color from the picture.
class KXPipetSettings : public KXFilterSettingsProtocol {
public:
    QColor hotSpotColor() const { return m_hotSpotColor; } // under the lens, invalid beside it
    void setHotSpotColor(QColor color) { m_hotSpotColor = color; }

private:
    QColor m_hotSpotColor;
};
