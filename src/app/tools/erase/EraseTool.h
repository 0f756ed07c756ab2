#pragma once

#include "canvas/StrokeTool.h"
#include "tools/KXPolygonView.h"
#include "tools/ToolWork.h"
#include "tools/masks/RedMask.h"

class KXEraseSettings;

// Takes things out of the picture. They are marked in red, by brush or lasso, and what surrounds
// them goes on in their place. All of this happens on a copy of the finished picture.
class EraseTool : public StrokeTool {
public:
    explicit EraseTool(const Canvas& canvas);
    ~EraseTool() override;

    void finish(bool apply) override;
    bool leftMouseDown(const KXMouseEvent& press) override;
    std::optional<QCursor> cursorAt(QPointF point) const override;
    void handIsHeld(bool isHeld) override;
    void paint(QPainter& painter) const override;
    void pictureDidMove() override;
    Renders renders() const override { return NoMasks; }

private:
    QCursor brushCursor() const override;
    void beginStroke(const KXMouseEvent& press) override;
    void drawTo(QPointF relativePoint, double pressure) override;
    void endStroke() override { }
    void beginOnMarks();
    void markPolygon(const QPolygonF& path);

    void begin();
    void usePicture(const KXImageProcessor::Processor& picture);
    void showPicture(const KXImageProcessor::Processor& picture);
    void erase();
    void showErased(const KXLayer::Ref& result);
    KXLayer::Ref result() const; // null while nothing has been erased
    void keepResult();

    const Canvas m_canvas;
    KXEraseSettings& m_settings;
    KXPolygonView m_lasso;

    KXImageProcessor::Processor m_picture; // null until it has been made
    KXLayer::Ref m_marks; // its topmost layer, whose mask they are
    std::optional<ToolHistory> m_steps;
    std::unique_ptr<RedMask> m_red;
    bool m_isLeaving = false; // the result is to be kept

    ToolWork m_work;
    KXObservers m_observers, m_marksObservers;
};
