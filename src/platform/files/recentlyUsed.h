#pragma once

#include <QStringList>

// The desktop's own list of recently used files, which file panels and other programs show. Both
// work in the background.
void addToRecentlyUsed(const QString& path);
// Files that other programs used, too, stay in the list.
void removeFromRecentlyUsed(const QStringList& paths);
