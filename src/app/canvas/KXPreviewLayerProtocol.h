#pragma once

#include "canvas/SceneLayer.h"

class KXImage;

QImage paintedImage(const KXImage& image); // as a layer shows it, 32 bits, with alpha for a mask

// Shows one picture or mask of the engine over its whole bounds. A mask is red where it is white,
// and nothing where it is black.
class KXPreviewLayerProtocol : public SceneLayer {
public:
    // Without a rectangle it takes another picture, or none. With one it patches the pixels of the
    // picture that it has: pixels, from the bottom left, the image being of that size. A picture
    // can't be patched with a mask, nor a mask with a picture.
    virtual void updateWithImage(const std::shared_ptr<KXImage>& image, QRectF rect = {});

    // Pixels stay squares when they are magnified; else they melt into each other.
    void setMagnificationFilterNearest(bool isNearest);

protected:
    void draw(QPainter& painter) const final;
    virtual void drawPicture(QPainter& painter) const = 0; // there is one, and the painter is ready

    const std::shared_ptr<KXImage>& image() const { return m_image; }
    QRect takeChange() const; // what has changed since the last call, in pixels from the top left

private:
    std::shared_ptr<KXImage> m_image;
    mutable QRect m_change;
    bool m_isNearest = false;
};
