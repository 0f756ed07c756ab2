#pragma once

#include "canvas/SceneLayer.h"
#include "pictures/ScreenColors.h"

class KXImage;

// As a layer shows it on that screen, 32 bits, with alpha for a mask.
QImage paintedImage(const KXImage& image, const ScreenColors::Ref& screen);

// Shows one picture or mask of the engine over its whole bounds. A mask is a red glass where
// it is white, and nothing where it is black.
class KXPreviewLayerProtocol : public SceneLayer {
public:
    // Without a rectangle it takes another picture, or none. With one it patches the pixels of the
    // picture that it has: pixels, from the bottom left, the image being of that size. A picture
    // can't be patched with a mask, nor a mask with a picture.
    virtual void updateWithImage(const std::shared_ptr<KXImage>& image, QRectF rect = {});

    void setScreenColors(const ScreenColors::Ref& screen);

    // Pixels stay squares when they are magnified; else they melt into each other.
    void setMagnificationFilterNearest(bool isNearest);

protected:
    void draw(QPainter& painter) const final;
    virtual void drawPicture(QPainter& painter) const = 0; // there is one, and the painter is ready

    const std::shared_ptr<KXImage>& image() const { return m_image; }
    const ScreenColors::Ref& screenColors() const { return m_screenColors; }
    QRect takeChange() const; // what has changed since the last call, in pixels from the top left

private:
    std::shared_ptr<KXImage> m_image;
    ScreenColors::Ref m_screenColors;
    mutable QRect m_change;
    bool m_isNearest = false;
};
