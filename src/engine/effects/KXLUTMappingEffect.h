#pragma once

#include <QString>

// Whether the effect can work with this file. Reads all of it, so ask on a worker.
bool holdsLookupTable(const QString& path);
