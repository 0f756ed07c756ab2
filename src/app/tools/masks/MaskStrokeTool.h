#pragma once

#include "canvas/StrokeTool.h"

class KXMask;

// Base for tools that paint a mask. A stroke is seen as it grows, in patches of the sharp picture.
class MaskStrokeTool : public StrokeTool {
public:
    MaskStrokeTool(const Canvas& canvas, const ToolBrush& brush);
    ~MaskStrokeTool() override;

    void pictureDidMove() override;
    void sharpPictureDidCome() override;
    Renders renders() const override;

protected:
    void showStroke(); // after it has begun on that mask
    void endStroke() override;

    const Canvas m_canvas;
    std::shared_ptr<KXMask> m_drawn; // during a stroke, which ends where it began

private:
    void showPatches(bool isOn);

    bool m_showsPatches = false;
};
