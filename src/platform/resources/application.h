#pragma once

#include <QString>

// What the program calls itself.
QString applicationName();
QString nameString(); // the same
QString shortVersionString();
QString longVersionString(); // with the number of the build
