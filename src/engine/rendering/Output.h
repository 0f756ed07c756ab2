#pragma once

#include "rendering/Renderer.h"

// Turns finished tiles into the pixels that were asked for.
class Output {
public:
    explicit Output(const RenderRequest& request);

    const ColorProfile::Ref& colorSpace() const { return m_colorSpace; }
    cv::Mat makePixels(QSize size) const;
    void write(Tile& tile, cv::Mat& pixels, QPoint at) const; // uses the tile up

private:
    void mark(Tile& tile) const;

    const RenderRequest& m_request;
    const ColorProfile::Ref m_colorSpace;
    Color m_highlightMark, m_shadowMark;
};
