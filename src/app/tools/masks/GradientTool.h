#pragma once

#include "document/appStateNotifications.h"
#include "tools/controls/KXGradientControlView.h"
#include "tools/controls/KXRadialGradientControlView.h"
#include "tools/masks/EditedMask.h"

// Draws a gradient into the mask of the edited layer. It lies open, so that its control can change
// it, until it is applied: by another layer, by saving or by the end of the tool. The control
// follows the history.
class GradientTool : public CanvasTool {
public:
    bool leftMouseDown(const KXMouseEvent& press) override;
    void leftMouseDragged(const KXMouseEvent& event) override { m_control.leftMouseDragged(event); }
    void leftMouseUp(const KXMouseEvent& event) override { m_control.leftMouseUp(event); }
    std::optional<QCursor> cursorAt(QPointF point) const override;
    void paint(QPainter& painter) const override { m_control.paint(painter); }
    void pictureDidMove() override { m_edited.pictureDidMove(); }

protected:
    // The control is a member of the derived tool. The hint tells how a gradient begins.
    GradientTool(const Canvas& canvas, CanvasControl& control, const char* hint);
    void start(); // by its constructor

    virtual void draw(KXMask& mask) const = 0; // as the control lies
    virtual bool show(const OpenGradient& gradient) = 0; // false: of another kind
    void controlDidChange(bool isDragging);

    const Canvas m_canvas;
    EditedMask m_edited;
    KXObservers m_observers;

private:
    void maskDidChange();

    CanvasControl& m_control;
    const char* const m_hint;
};

// Kept with the document: the tool and its strip may be made anew while its mode goes on.
struct GradientSettings {
    MaskMode mode = MaskMode::Add;
};

class LinearGradientTool : public GradientTool {
public:
    explicit LinearGradientTool(const Canvas& canvas);

private:
    void draw(KXMask& mask) const override;
    bool show(const OpenGradient& gradient) override;

    KXGradientControlView m_lines;
    GradientSettings& m_settings;
};

class RadialGradientTool : public GradientTool {
public:
    explicit RadialGradientTool(const Canvas& canvas);

private:
    void draw(KXMask& mask) const override;
    bool show(const OpenGradient& gradient) override;

    KXRadialGradientControlView m_ovals;
};
