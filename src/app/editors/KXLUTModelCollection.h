#pragma once

#include <QStringList>

// The lookup tables that the program offers: its own, and those that were used last.
class KXLUTModelCollection {
public:
    static QStringList bundleLutPaths();
    static QStringList recentLutPaths(); // those that still exist, the latest first
    static void addRecentLutPath(const QString& path); // the program's own are offered anyway

    static QString lastFolder(); // where the user has loaded one from; empty at first
    static void setLastFolder(const QString& folder);
};
