#pragma once

#include <QString>

QString romanNumeral(int number); // below 1 in plain digits
