#include "history/HistoryDict.h"

#include "files/KXFileManager.h"

static constexpr int version = 1;

QVariantMap dictionaryFromHistory(const StoredHistory& history)
{
    QVariantList levels;
    for (const HistoryLevel& level : history.levels) {
        QVariantMap entry = level.unknown;
        entry.insert({{"name", level.name}, {"additionalInfo", level.additionalInfo},
            {"state", level.file}});
        levels.append(entry);
    }
    return {{"version", version}, {"currentLevel", history.currentLevel}, {"levels", levels},
        {"cachedTexturesDict", history.cachedTextures}};
}

static bool areFileNames(const QVariantMap& files)
{
    return std::ranges::all_of(
        files, [](const QVariant& name) { return KXFileManager::isPlainName(name.toString()); });
}

std::optional<StoredHistory> historyFromDictionary(const QVariantMap& dictionary)
{
    StoredHistory history;
    for (const QVariant& entry : dictionary["levels"].toList()) {
        QVariantMap level = entry.toMap();
        HistoryLevel& read = history.levels.emplace_back();
        read.name = level.take("name").toString();
        read.additionalInfo = level.take("additionalInfo").toString();
        read.file = level.take("state").toString();
        read.unknown = level;
        if (!KXFileManager::isPlainName(history.levels.back().file))
            return {};
    }
    history.currentLevel = dictionary["currentLevel"].toLongLong();
    history.cachedTextures = dictionary["cachedTexturesDict"].toMap();
    const bool isWhole = history.currentLevel >= 0
        && history.currentLevel < qint64(history.levels.size())
        && areFileNames(history.cachedTextures);
    if (!isWhole || dictionary.value("version", version).toInt() != version)
        return {};
    return history;
}
