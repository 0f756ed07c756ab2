#pragma once

#include "basics/Result.h"

#include <QStringList>

class KXFileManager {
public:
    // The folder that the editor and its companions share; set once, at the start, to a plain name.
    static void configureWithContainerIdentifier(const QString& identifier);
    static QString containerDirectory(); // made when missing

    static bool isPlainName(const QString& name); // one component that stays in its folder

    // Sorted, with those in sub-folders, without hidden files and links. Types are extensions in
    // any letter case; none means all. A path that is itself a file stands for a folder of it.
    static QStringList filePathsInDirectory(
        const QString& path, const QStringList& allowedFileTypes = {});
    static int fileCountAtPath(const QString& path, const QString& extension);

    static Result<> removeIfExistsAtPath(const QString& path); // of a link only the link itself
    static Result<> createDirectoryAtPath(const QString& path); // with the folders around it
    static QString temporaryDirectory(); // private to this run, removed at its end
    static void removeTemporaryDirectoriesOfBrokenRuns();

    static bool isWinPath(const QString& path);
    static QString lastWinPathComponent(const QString& path);
};
