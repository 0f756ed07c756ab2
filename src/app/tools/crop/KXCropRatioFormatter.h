#pragma once

#include <QValidator>

// Typed sides of a ratio: decimal numbers from 0.001 to 99999.
class KXCropRatioFormatter : public QValidator {
public:
    using QValidator::QValidator;

    static double valueForText(QString text); // the nearest possible one; the least without text
    static QString textForValue(double value); // at most three decimals, thousands set apart

    State validate(QString& text, int& cursor) const override;
};
