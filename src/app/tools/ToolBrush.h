#pragma once

#include <QPointingDevice>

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

    // To be told while the brush is in use. Alt or Ctrl held down, or the eraser end of a pen near
    // the tablet, can make it take away instead of add.
    virtual void flagsChanged(Qt::KeyboardModifiers) { }
    virtual void proximityChanged(QPointingDevice::PointerType, bool /*isEntering*/) { }
};
