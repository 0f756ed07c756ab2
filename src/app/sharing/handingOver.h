#pragma once

#include "basics/Result.h"

#include <QString>

// Files for other programs, which may use them long after this one has ended.

Result<QString> newFolderToHandOver(); // for one sharing; only this user can read it
void removeOldHandedOverFiles(); // those that nobody has changed for a week
