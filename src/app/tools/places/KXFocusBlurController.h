#pragma once

#include "canvas/CanvasTool.h"
#include "editors/FilterInUse.h"
#include "editors/PlacedEffect.h"
#include "tools/controls/KXRadialGradientControlView.h"
#include "tools/places/KXFocusBlurAdditionalToolbar.h"

// The oval that a filter leaves sharp, on the canvas, and its bar below the picture.
class KXFocusBlurController : public CanvasTool {
public:
    KXFocusBlurController(const Canvas& canvas, const std::shared_ptr<KXImageEffect>& effect);
    ~KXFocusBlurController() override;

    bool leftMouseDown(const KXMouseEvent& press) override;
    void leftMouseDragged(const KXMouseEvent& event) override { m_ovals.leftMouseDragged(event); }
    void leftMouseUp(const KXMouseEvent& event) override { m_ovals.leftMouseUp(event); }
    std::optional<QCursor> cursorAt(QPointF point) const override;
    void paint(QPainter& painter) const override;

private:
    bool isAreaShown() const { return m_bar.focusAreaButton->isChecked(); }
    void showArea();
    void areaDidChange(bool isDragging);

    const KXWeak<KXDocument> m_document;
    KXImageView& m_view;
    KXPreviewAdditionalToolbar& m_toolbar;
    KXFocusBlurAdditionalToolbar m_bar;
    KXRadialGradientControlView m_ovals;
    PlacedEffect m_blur;
    FilterInUse m_filter;
};
