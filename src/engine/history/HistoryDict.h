#pragma once

#include "layers/PictureState.h"

#include <QVariantMap>

#include <optional>

struct HistoryLevel {
    QString name, additionalInfo;
    PictureState::Ref state; // null until it is read from its file
    QString file; // empty until it is written
    QVariantMap unknown{}; // see PictureState.h
};

// What a document keeps of a history beside its folder.
struct StoredHistory {
    std::vector<HistoryLevel> levels; // by their files
    qint64 currentLevel = 0;
    QVariantMap cachedTextures; // paths to names in the resources
};

QVariantMap dictionaryFromHistory(const StoredHistory& history);
// None when damaged.
std::optional<StoredHistory> historyFromDictionary(const QVariantMap& dictionary);
