#pragma once

#include "canvas/KXPreviewLayerProtocol.h"

// Painted without OpenGL. A mask is red where it is white, and nothing where it is black.
class KXPreviewLayer : public KXPreviewLayerProtocol {
public:
    void updateWithImage(const std::shared_ptr<KXImage>& image, QRectF rect = {}) override;

protected:
    void draw(QPainter& painter) const override;
};
