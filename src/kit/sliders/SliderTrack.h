#pragma once

#include <QColor>
#include <QList>
#include <QRectF>

class QPainter;

// The bar of a slider with its knob. Places on it are fractions, from 0 at the left to 1 at the
// right, where the middle of the knob comes to stand.
struct SliderTrack {
    QRectF area; // takes the pointer; the bar runs through its middle
    QList<QColor> colors; // none: a plain bar
    QList<double> locations; // of the colors; else they are evenly spread
    double knob = 0;
    double fillFrom = 0; // the part up to the knob is lit
    bool isKnobCalm = true; // small until it gets attention
    double attention = 0; // 1 under the pointer
    bool isEnabled = true;
    bool hasFocus = false;

    double xOf(double fraction) const;
    double fractionAt(double x) const; // may lie outside
    QRectF knobRect() const; // at its largest
    void paint(QPainter& painter) const;

private:
    double knobX(double radius) const;
    QRectF barOn(const QPainter& painter) const;
    void paintBar(QPainter& painter) const;
    void paintKnob(QPainter& painter) const;
};
