#pragma once

#include "canvas/SceneLayer.h"

class KXImage;

// Shows one picture or mask of the engine over its whole bounds.
class KXPreviewLayerProtocol : public SceneLayer {
public:
    // Without a rectangle it takes another picture, or none. With one it patches the picture that
    // it has: pixels, from the bottom left, the image being of that size. Patches of another kind
    // are dropped.
    virtual void updateWithImage(const std::shared_ptr<KXImage>& image, QRectF rect = {}) = 0;

    // Pixels stay squares when they are magnified; else they melt into each other.
    void setMagnificationFilterNearest(bool isNearest);

protected:
    bool isMagnificationFilterNearest() const { return m_isNearest; }

private:
    bool m_isNearest = false;
};
