#pragma once

#include <QString>

// The name itself, or "Garden 2" and so on while "Garden" is taken.
template <class IsTaken> QString freeName(const QString& name, IsTaken isTaken)
{
    QString free = name;
    for (int number = 2; isTaken(free); ++number)
        free = name + ' ' + QString::number(number);
    return free;
}
