#pragma once

#include "canvas/KXPreviewLayerProtocol.h"

// Paints without OpenGL.
class KXPreviewLayer : public KXPreviewLayerProtocol {
protected:
    void drawPicture(QPainter& painter) const override;

private:
    mutable QImage m_painted;
};
