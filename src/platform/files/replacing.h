#pragma once

#include "basics/Result.h"

#include <QDir>

#include <functional>

// Every item of a folder, hidden ones and broken links too.
inline constexpr QDir::Filters allItems
    = QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot;

// The name of a folder in which something is being made begins with this.
inline constexpr char unfinishedPrefix[] = ".lyrafen-";

// Both let a function make a file or folder at a free path beside the target, and move it into
// place when that went well. After a failure the target is as it was, with nothing left beside it.
// The folder around the target must exist. A file that is protected from writing stays. A free path
// in such an unfinished item's folder needs no other: the function gets the path itself.
using MakeItem = std::function<Result<>(const QString& path)>;
Result<> replaceItem(const QString& target, const MakeItem& make);
Result<> mergeIntoFolder(
    const QString& target, const MakeItem& make); // replaces files, not folders

// With the time of its last change, by which a copy is known, and writable, also when the original
// isn't. False for a failure.
bool copyFile(const QString& from, const QString& to);

// Waits until a file, or everything in a folder, has left the memory: only then a full disk shows
// for sure.
Result<> reachDisk(const QString& path);

Failure savingFailure(const QString& path, const QString& reason);
