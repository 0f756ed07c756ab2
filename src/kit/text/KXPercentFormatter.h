#pragma once

#include <QIntValidator>

#include <optional>

// Whole percents in a range, shown as "35%". The sign need not be typed.
class KXPercentFormatter : public QIntValidator {
public:
    using QIntValidator::QIntValidator;

    std::optional<int> valueForText(const QString& text) const;
    QString textForValue(int value) const;

    State validate(QString& text, int& cursor) const override;
    void fixup(QString& text) const override;
};
