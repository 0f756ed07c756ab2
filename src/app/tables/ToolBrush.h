#pragma once

#include "time/KXDelayedCall.h"

#include <QPointingDevice>

struct KXMouseEvent;

// The round brush of a tool, as keys, the wheel and a pen change it. What a brush doesn't have
// changes nothing and has no end.
class ToolBrush {
public:
    virtual ~ToolBrush() = default;

    virtual double brushRadius() const = 0; // in view points
    virtual bool isBrushRadiusMin() const = 0;
    virtual bool isBrushRadiusMax() const = 0;
    virtual bool isSoftnessMin() const { return false; }
    virtual bool isSoftnessMax() const { return false; }

    // One step is one press of a key.
    virtual void changeBrushRadiusWithStep(double step) = 0;
    virtual void changeSoftnessWithStep(double /*step*/) { }
    virtual void resetSettings() { }

    // The value that the keys of the size change together with Shift.
    virtual void changeWithShift(double step) { changeSoftnessWithStep(step); }
    virtual bool isMinWithShift() const { return isSoftnessMin(); }
    virtual bool isMaxWithShift() const { return isSoftnessMax(); }

    // To be told while the brush is in use. The press tells best which keys are held and which end
    // of the pen paints.
    void flagsChanged(Qt::KeyboardModifiers modifiers);
    void proximityChanged(QPointingDevice::PointerType pointer, bool isEntering);
    void strokeWillBegin(const KXMouseEvent& press);

protected:
    // Alt, or Ctrl in its place: many desktops keep Alt with a click for themselves. Ctrl also
    // begins commands, so it counts only after a while or with a press.
    bool isAltHeld() const { return m_isAltHeld; }
    virtual void altDidChange() { }
    bool isEraserUsed() const { return m_isEraserUsed; } // the other end of a pen

private:
    void setAltHeld(bool isHeld);

    bool m_isAltHeld = false;
    bool m_isEraserUsed = false;
    KXDelayedCall m_control;
};
