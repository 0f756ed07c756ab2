#pragma once

#include "basics/Result.h"

#include <QValidator>

// Typed sizes: whole numbers in a range. What is typed beyond it, or left empty, is mended at the
// end of editing.
class KXUnsignedIntegerFormatter : public QValidator {
public:
    using QValidator::QValidator;

    qint64 minValue = 0;
    qint64 maximumValue = 0; // 0: as large as an int
    qint64 defaultValue = 0; // of an empty text
    qsizetype maxLength = std::numeric_limits<qsizetype>::max(); // of what is typed
    bool excludeZero = false; // 0 alone can't be typed

    Result<qint64> valueForText(const QString& text) const; // decimals are cut off
    QString textForValue(qint64 value) const; // moved into the range; empty when it is negative

    State validate(QString& text, int& cursor) const override; // beeps at what is no number
    void fixup(QString& text) const override;
};
