#pragma once

#include "document/KXDocument.h"
#include "tools/BrushValueView.h"

class KXSuperPopoverController;

// The round brush of a tool in its option strip: a picture of it, which opens its menu, its presets
// and its values.
class BrushControls : public QWidget {
public:
    BrushControls(const std::shared_ptr<KXDocument>& document, KXBaseSettings& brush);
    ~BrushControls() override;

    void showBrush(); // after it has changed

private:
    void openPresets();

    const KXWeak<KXDocument> m_document;
    const KXBaseSettings& m_brush;
    KXButton *m_brushButton, *m_presetsButton;
    std::vector<BrushValueView*> m_values;
    std::unique_ptr<KXSuperPopoverController> m_presets;
    KXGuard m_guard;
};
