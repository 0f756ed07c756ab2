// How a document becomes what its file holds.

#include "document/DocumentPackage.h"
#include "document/KXDocument.h"
#include "files/urls.h"
#include "resources/KXSLocalization.h"
#include "time/threads.h"

static Result<> copyHistory(
    const DocumentPackage& package, const KXHistoryManager& to, const QString& replacementPath)
{
    if (!package.history)
        return {};
    if (auto merged = package.history->mergeToDirrectory(to.historyPath()); !merged)
        return merged;
    const QVariantMap copies = package.info["KXHistoryDict"].toMap()["cachedTexturesDict"].toMap();
    const QString copy = copies[package.originalImagePath()].toString();
    if (replacementPath.isEmpty() || copy.isEmpty())
        return {};
    return KXFileWrapper::fileAtPath(replacementPath).writeToPath(to.resourcesPath() + '/' + copy);
}

void KXDocument::readFromPackage(const DocumentPackage& package, const QString& replacementPath,
    std::function<void(Result<>)> completion)
{
    const auto history = std::make_shared<KXHistoryManager>();
    const auto copied = std::make_shared<Result<>>();
    const auto read = [=, this] {
        if (!*copied)
            return completion(*copied);
        if (!history->applyHistoryDict(package.info["KXHistoryDict"].toMap(), false))
            return completion(Failure{localized("The document is damaged.")});
        if (package.isOlderThan("1.2.1"))
            history->migrateToNormalizedTemperatureAndTint();
        setHistoryManager(history);
        readAddtionalPropertiesInfo(package.info);
        if (replacementPath.isEmpty()) {
            setURL(urlOfPath(package.originalImagePath()));
            setOriginalImageName(package.originalImageName());
        } else {
            setURL(QUrl::fromLocalFile(replacementPath));
        }
        completion({});
    };
    performBackgroundBlock(
        [=] { *copied = copyHistory(package, *history, replacementPath); }, m_guard(read));
}
