#pragma once

#include "tools/controls/CanvasControl.h"

// The point from which rays of light come. It may lie outside of the picture, by up to half its
// size; beyond the view its mark stays at the edge, where it can be fetched back.
class KXSunLightRaysControlView : public CanvasControl {
public:
    explicit KXSunLightRaysControlView(const PictureScene& picture)
        : CanvasControl(picture, &PictureScene::seenPicture)
    {
        waitForBeginning = false;
    }

    QPointF relativeOrigin{0.5, 0.5};

private:
    QRectF room() const override;
    void hold(QPointF press) override;
    bool dragTo(QPointF point) override;
    QCursor cursorOver(QPointF point) const override;
    void paintShape(QPainter& painter) const override;

    QPointF mark() const; // in the view
    bool isOverMark(QPointF point) const;

    std::optional<QPointF> m_held; // the mark, when it was taken
};
