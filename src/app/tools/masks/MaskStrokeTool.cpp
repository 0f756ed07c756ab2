#include "tools/masks/MaskStrokeTool.h"

#include "canvas/KXImageView.h"
#include "canvas/PreviewRoad.h"
#include "document/KXDocument.h"
#include "layers/KXMask.h"

MaskStrokeTool::MaskStrokeTool(const Canvas& canvas, const ToolBrush& brush)
    : StrokeTool(canvas.view, brush)
    , m_canvas(canvas)
{
}

MaskStrokeTool::~MaskStrokeTool()
{
    if (m_drawn) // a key has ended the tool in the middle of a stroke
        MaskStrokeTool::endStroke();
}

void MaskStrokeTool::showStroke() { showPatches(m_canvas.road.showsSharpPreview()); }

void MaskStrokeTool::endStroke()
{
    showPatches(false);
    m_drawn = nullptr;
    m_canvas.road.updateEverything();
}

CanvasTool::Renders MaskStrokeTool::renders() const
{
    return !m_drawn ? Everything : m_showsPatches ? Nothing : OnlySharp;
}

// What was painted before the sharp picture came, or after it left, is in the next one.
void MaskStrokeTool::showPatches(bool isOn)
{
    const auto& state = *m_canvas.document->appState();
    const bool hasMarks = state.isHotPixelsShown() || state.isColdPixelsShown(); // patches don't
    m_showsPatches = isOn && m_drawn && !hasMarks;
    if (!m_showsPatches) {
        if (m_drawn)
            m_drawn->setUpdatePreviewCallback(nullptr);
        return;
    }
    const auto shown = m_canvas.road.obtainPreviewRequestParametersForScale(1);
    m_drawn->setRoi(shown.roi);
    m_drawn->setSize(shown.size);
    m_drawn->setUpdatePreviewCallback([this](const auto& image, QSizeF, QRectF, QRectF changed) {
        m_canvas.view.setPreviewImage(image, changed);
    });
}

void MaskStrokeTool::sharpPictureDidCome() { showPatches(true); }

void MaskStrokeTool::pictureDidMove() { showPatches(false); }
