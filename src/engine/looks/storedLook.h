#pragma once

#include "looks/LookFile.h"

#include <QFileInfo>

// Reads a look of the store. Its textures and other files stay where documents find them too, also
// when the look goes.
Result<Look> readStoredLook(const QFileInfo& file);
