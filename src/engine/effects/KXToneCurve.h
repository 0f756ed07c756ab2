#pragma once

#include "effects/DataType.h"

#include <QPointF>
#include <QVariantMap>

#include <vector>

// The output levels of a curve, 0 to 1, at the inputs 0, 1/numElements, … 1: one more than
// numElements, or none for a curve of fewer than two points.
struct KXToneCurveTable {
    std::vector<double> elements;
    qint64 numElements = 0;
};

// A tone curve as the photographer draws it: a smooth line through its points.
class KXToneCurve {
public:
    QList<QPointF> controlPoints; // input and output level, 0 to 1, in any order
    double power = 0.5; // 0 to 1: bends the input axis; 0.5 leaves it straight
    bool isEdited = false; // by the photographer

    static KXToneCurve curveWithPoints(QList<QPointF> points, double power);

    // As an effect's parameter holds it: optional data of type 1, [power, x0, y0, x1, y1, …]. The
    // straight line is stored as no data, and read from any that is damaged.
    static KXToneCurve curveWithOptionalData(const QVariant& data, DataType type);
    QVariant optionalData() const;

    // As presets of the previous generation keep it, also straight from their archives.
    static KXToneCurve initWithCoder(const QVariantMap& coder);
    QVariantMap encodeWithCoder() const;

    KXToneCurveTable tableWithNumberOfElements(qint64 count) const; // at least 1
    bool isIdentical() const; // never touched and without effect

    bool operator==(const KXToneCurve& other) const; // whoever edited it
    quint64 hash() const;
};

// The exponent by which a power bends the input axis: 3.5 at 0, 1 at 0.5, 0.25 at 1.
double KXToneCurvePowerFunction(double power);
