#pragma once

#include "basics/Result.h"

#include <QDir>

#include <functional>

// Every item of a folder, hidden ones and broken links too.
inline constexpr QDir::Filters allItems
    = QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot;

// Both let a function make a file or folder at a free path beside the target, and move it into
// place when that went well. After a failure the target is as it was, with nothing left beside it.
// The folder around the target must exist.
using MakeItem = std::function<Result<>(const QString& path)>;
Result<> replaceItem(const QString& target, const MakeItem& make);
Result<> mergeIntoFolder(
    const QString& target, const MakeItem& make); // replaces files, not folders

Failure savingFailure(const QString& path, const QString& reason);
