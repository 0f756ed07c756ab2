#include "history/HistoryDict.h"

#include "files/KXFileManager.h"

static constexpr int version = 1;

QVariantMap dictionaryFromHistory(const StoredHistory& history)
{
    QVariantList levels;
    for (const HistoryLevel& level : history.levels)
        levels.append(QVariantMap{
            {"name", level.name}, {"additionalInfo", level.additionalInfo}, {"state", level.file}});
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
        const QVariantMap level = entry.toMap();
        history.levels.push_back({level["name"].toString(), level["additionalInfo"].toString(), {},
            level["state"].toString()});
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
