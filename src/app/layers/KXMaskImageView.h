#pragma once

#include "layers/ThumbnailView.h"

// The mask of a layer as a small picture.
class KXMaskImageView : public ThumbnailView {
public:
    std::function<void()> shiftClicked; // other clicks are those of the row

protected:
    void mousePressEvent(QMouseEvent* event) override;
};
