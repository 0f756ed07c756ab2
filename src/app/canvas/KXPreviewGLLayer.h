#pragma once

#include "canvas/KXGLTexture.h"
#include "canvas/KXPreviewLayerProtocol.h"

// Lets the graphics card convert and scale the picture. Where the painter doesn't use OpenGL, for
// example for a print, it paints the same without.
class KXPreviewGLLayer : public KXPreviewLayerProtocol {
protected:
    void drawPicture(QPainter& painter) const override;

private:
    bool drawTexture(QPainter& painter) const;

    mutable std::unique_ptr<KXGLTexture> m_texture;
};
