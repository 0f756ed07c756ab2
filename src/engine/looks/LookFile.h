#pragma once

#include "basics/Result.h"

#include <QVariantMap>

// What a look consists of, wherever it comes from.
struct Look {
    QString uuid; // a file may lack it
    double amount = 1; // strength of its filters when it is applied, 0 to 1
    // "AdjustmentLayers" and "CachedResources", where the path of a file that the filters name
    // leads to the copy that can be read.
    QVariantMap layersInfo;
    QVariantMap unknown{}; // what a later version has stored besides, to be stored again
};

using FailedLooks = QMap<QString, QString>; // files from which no look came, with the reason

// A file brings along the textures, LUTs and profiles of its look. Reading puts them into that
// folder, named by their contents, so that nothing is there twice or replaced. What a file says of
// any other place on this computer is not believed. Also reads looks of Lyrafen 2017.
Result<Look> readLook(const QString& path, const QString& filesFolder);
std::vector<Result<Look>> readLooks(const QStringList& paths, const QString& filesFolder);
Result<> writeLook(const Look& look, const QString& path);
