#include "tools/masks/GradientTool.h"

#include "canvas/KXBeginDrawViewController.h"
#include "canvas/KXImageView.h"
#include "canvas/PreviewRoad.h"
#include "commands/notifications.h"
#include "document/KXDocument.h"
#include "layers/KXMask.h"
#include "resources/KXSLocalization.h"

// ---- what both have in common

GradientTool::GradientTool(const Canvas& canvas, CanvasControl& control, const char* hint)
    : m_canvas(canvas)
    , m_edited(canvas)
    , m_control(control)
    , m_hint(hint)
{
    m_canvas.view.fitToScreen();
}

void GradientTool::start()
{
    m_control.callback = [this](bool isDragging) { controlDidChange(isDragging); };
    m_edited.didChange = [this] { maskDidChange(); };
    maskDidChange();
}

bool GradientTool::leftMouseDown(const KXMouseEvent& press)
{
    m_control.leftMouseDown(press);
    return true;
}

std::optional<QCursor> GradientTool::cursorAt(QPointF point) const
{
    return m_control.cursorAt(point);
}

void GradientTool::controlDidChange(bool isDragging)
{
    if (const auto mask = m_edited.mask())
        draw(*mask);
    if (!isDragging)
        m_canvas.road.updateEverything(); // sharp at once
}

// Whatever took the gradient from the mask or made it a part of it, the next drag draws a new one.
void GradientTool::maskDidChange()
{
    const auto mask = m_edited.mask();
    const auto gradient = mask ? mask->openGradient() : nullptr;
    const bool isShown = gradient && show(*gradient);
    if (isShown)
        m_control.waitForBeginning = false;
    else
        m_control.reset();
    m_canvas.hint.setMessage(isShown ? QString() : localized(m_hint));
    m_canvas.view.updateTool();
}

// ---- linear

LinearGradientTool::LinearGradientTool(const Canvas& canvas)
    : GradientTool(canvas, m_lines, "Click & Drag to draw gradient")
    , m_lines(canvas.view)
    , m_settings(*canvas.document->appState()->settings<GradientSettings>())
{
    const auto state = canvas.document->appState();
    if (state->isCurrentMode({KXModeTransit})) // the tool begins
        m_settings = {};
    start();
    m_observers.add(kKXMaskChangeModeNotification, state, [this](MaskMode mode) {
        if (std::exchange(m_settings.mode, mode) != mode && !m_lines.waitForBeginning)
            controlDidChange(false);
    });
    m_observers.add(kKXChangeGradientSize, {}, [this](double step) { m_lines.changeSize(step); });
    m_observers.add(
        kKXChangeGradientRotate, {}, [this](double angle) { m_lines.turnClockwise(angle); });
    m_observers.add(kKXGradientMoveMask, {}, [this](QPointF wayBack) { m_lines.moveBy(-wayBack); });
}

void LinearGradientTool::draw(KXMask& mask) const
{
    mask.generateGradientWithBlend(m_lines.relativeHeight, m_lines.relativeOrigin, m_lines.tilt,
        m_settings.mode == MaskMode::Subtract);
}

bool LinearGradientTool::show(const OpenGradient& gradient)
{
    const auto* linear = std::get_if<LinearGradient>(&gradient.shape);
    if (!linear)
        return false;
    m_lines.relativeHeight = linear->height;
    m_lines.relativeOrigin = linear->point;
    m_lines.tilt = linear->rotation;
    const MaskMode mode = linear->subtract ? MaskMode::Subtract : MaskMode::Add;
    if (std::exchange(m_settings.mode, mode) != mode) // by the history
        postNotificationName(kKXMaskChangeModeNotification, m_canvas.document->appState(), mode);
    return true;
}

// ---- radial

RadialGradientTool::RadialGradientTool(const Canvas& canvas)
    : GradientTool(canvas, m_ovals, "Click & Drag to draw circle")
    , m_ovals(canvas.view)
{
    start();
    m_observers.add(kKXRadialGradientToolDidInvertNotification, canvas.document->appState(),
        [this] { m_ovals.invert(); });
    m_observers.add(
        kKXChangeRadialGradientSize, {}, [this](double step) { m_ovals.changeSize(step); });
    m_observers.add(
        kKXChangeRadialGradientFeather, {}, [this](double step) { m_ovals.changeFeather(step); });
    m_observers.add(
        kKXChangeRadialGradientHeight, {}, [this](double step) { m_ovals.changeHeight(step); });
    m_observers.add(
        kKXChangeRadialGradientWidth, {}, [this](double step) { m_ovals.changeWidth(step); });
    m_observers.add(
        kKXChangeRadialGradientRotate, {}, [this](double angle) { m_ovals.turnClockwise(angle); });
    m_observers.add(
        kKXRadialGradientMoveMask, {}, [this](QPointF wayBack) { m_ovals.moveBy(-wayBack); });
}

void RadialGradientTool::draw(KXMask& mask) const
{
    const FocusArea& area = m_ovals.area;
    mask.generateRadialGradientWithPoint(area.relativeOrigin, area.tilt, area.innerRadius,
        area.outerRadius, area.aspectRatio, area.isInverted);
}

bool RadialGradientTool::show(const OpenGradient& gradient)
{
    const auto* radial = std::get_if<RadialGradient>(&gradient.shape);
    if (radial)
        m_ovals.area = {radial->rotation, radial->innerRadius, radial->outerRadius,
            radial->aspectRatio, radial->point, radial->invert};
    return radial;
}
