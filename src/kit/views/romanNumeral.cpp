/*
 * Takes the largest value that still fits, again and again. Pairs like CM have their own entries,
 * so 1994 becomes M, CM, XC, IV.
 */
#include "views/romanNumeral.h"

QString romanNumeral(int number)
{
    if (number < 1)
        return QString::number(number);

    static const std::pair<int, const char*> symbols[]
        = {{1000, "M"}, {900, "CM"}, {500, "D"}, {400, "CD"}, {100, "C"}, {90, "XC"}, {50, "L"},
            {40, "XL"}, {10, "X"}, {9, "IX"}, {5, "V"}, {4, "IV"}, {1, "I"}};
    QString numeral;
    for (const auto& [value, symbol] : symbols) {
        for (; number >= value; number -= value)
            numeral += symbol;
    }
    return numeral;
}
