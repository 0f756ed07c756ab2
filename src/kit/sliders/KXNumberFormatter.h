#pragma once

#include <QString>

#include <optional>

// How a slider shows its number and reads a typed one.
struct KXNumberFormatter {
    QString format = "0"; // "0.00" gives the decimals, "+0" a sign to positive numbers too
    double multiplier = 1; // from the value to the number shown

    QString textOf(double value) const;
    std::optional<double> valueOf(const QString& text) const; // none when it is no number
};
