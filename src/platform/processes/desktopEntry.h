#pragma once

#include <QStringList>

// The program and its arguments from the Exec line of an application's desktop entry, without the
// places for files and icons. Empty when the file has none or the line is damaged.
QStringList commandFromDesktopEntry(const QString& path);
