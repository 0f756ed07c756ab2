// How a document becomes what its file holds, and the other way round.

#include "document/DocumentPackage.h"
#include "document/KXCommonHelper.h"
#include "document/KXDocument.h"
#include "document/savingKeys.h"
#include "files/urls.h"
#include "propertylists/KXPropertyList.h"
#include "propertylists/geometry.h"
#include "resources/KXBundle.h"
#include "resources/KXSLocalization.h"
#include "time/threads.h"

#include <QBuffer>
#include <QDir>

// ---- reading

// What a document had left out is copied again. It may name any file, so only kinds count that
// filters read: nothing else of the user's gets into a document that goes back to somebody.
static void removeStrangers(QVariantMap& copies, const KXFileWrapper* resources)
{
    const QStringList kinds
        = KXCommonHelper::imageExtensions() + KXCommonHelper::lookupTableExtensions();
    copies.removeIf([&](const QVariantMap::iterator& copy) {
        const bool isLeftOut = !resources || !resources->fileNamed(copy.value().toString());
        return isLeftOut && !kinds.contains(QFileInfo(copy.key()).suffix().toLower());
    });
}

// Another photograph in the place of the document's own gets a copy like any that is opened.
static QVariantMap historyOf(const DocumentPackage& package, bool keepsPhotographs)
{
    QVariantMap history = package.info["KXHistoryDict"].toMap();
    QVariantMap copies = history["cachedTexturesDict"].toMap();
    removeStrangers(copies, package.history ? package.history->fileNamed("resources") : nullptr);
    if (!keepsPhotographs) {
        copies.remove(package.originalImagePath());
        for (const QString& path : package.info["kKXBracketsPaths"].toStringList())
            copies.remove(path);
    }
    history["cachedTexturesDict"] = copies;
    return history;
}

static std::optional<bool> choiceIn(const QVariantMap& info, const char* key)
{
    return info.contains(key) ? std::optional(info[key].toBool()) : std::nullopt;
}

void KXDocument::readFromPackage(const DocumentPackage& package, const QString& replacementPath,
    std::function<void(Result<>)> completion)
{
    if (replacementPath.isEmpty() && package.originalImagePath().isEmpty())
        return completion(Failure{localized("The document doesn't name its photograph.")});
    const auto history = std::make_shared<KXHistoryManager>();
    const auto copy = [=] { return package.bringHistoryTo(history->historyPath()); };
    const auto read = [=, this](const Result<>& copied) {
        if (!copied)
            return completion(copied);
        if (!history->applyHistoryDict(historyOf(package, replacementPath.isEmpty()), false))
            return completion(Failure{localized("The document is damaged.")});
        if (package.isOlderThan("1.2.1"))
            history->migrateToNormalizedTemperatureAndTint();
        setHistoryManager(history);
        m_storedInfo = package.info;
        m_isDamaged = package.isDamaged;
        readAddtionalPropertiesInfo(package.info);
        needSaveFullHistory = choiceIn(package.info, saveHistoryKey);
        deleteOrigResources = choiceIn(package.info, deleteOrigResourcesKey);
        if (replacementPath.isEmpty()) {
            setURL(urlOfPath(package.originalImagePath()));
            setOriginalImageName(package.originalImageName());
        } else {
            setURL(QUrl::fromLocalFile(replacementPath));
        }
        completion({});
    };
    performBackgroundBlock(copy, m_guard(read));
}

// ---- writing

void KXDocument::makeQuickLookThumbnail(std::function<void()> completion)
{
    const auto take = [=, this, processor = m_imageProcessor](const RenderAnswer& answer) {
        const auto picture = answer.image ? answer.image : m_processedThumbnail; // at least that
        m_quickLookThumbnail
            = picture ? picture->imageByApplyingOrientation(processor->orientation()) : nullptr;
        completion();
    };
    m_imageProcessor->render(
        {.longestSide = smallSide, .isClamped = true, .lane = RenderLane::Background},
        m_guard(take));
}

QByteArray KXDocument::quickLookThumbnailData() const
{
    QBuffer data;
    if (m_quickLookThumbnail)
        m_quickLookThumbnail->CGImage().save(&data, "JPEG", 80);
    return data.data();
}

// Leaves out copies of files that the history uses.
static void removeTextures(KXFileWrapper& history, const QStringList& names)
{
    const KXFileWrapper* folder = history.fileNamed("resources");
    if (!folder)
        return;
    KXFileWrapper resources = *folder;
    for (const QString& name : names)
        resources.removeFile(name);
    (void)history.addFile("resources", resources); // can't fail: the name is used already
}

// Else the document would be whole only as long as the originals stay where they are.
static Result<> checkCopies(
    const KXFileWrapper& history, const QVariantMap& textures, const QStringList& photographs)
{
    const KXFileWrapper* copies = history.fileNamed("resources");
    for (const QString& path : photographs + textures.keys())
        if (!(copies && copies->fileNamed(textures[path].toString())) && QFileInfo(path).isFile())
            return Failure{localized("“%1” can't be copied. The disk with your user data may be "
                                     "full.")
                               .arg(path)};
    return {};
}

static QVariantMap infoOfProgram()
{
    QVariantMap info = appBundle().dictionaryFromPlistNamed("DocumentBundleInfo/Info");
    const QVariantMap program = appBundle().infoDictionary();
    for (const char* key : {"CFBundleShortVersionString", "CFBundleVersion"})
        if (program.contains(key))
            info[key] = program[key];
    info["KXMainBundleIdentifier"] = program["CFBundleIdentifier"];
    return info;
}

// What only a later version knows of the document stays in it.
static QVariantMap withUnknown(QVariantMap info, const QVariantMap& stored)
{
    for (const auto& [key, value] : stored.asKeyValueRange()) {
        QVariantMap entries = value.toMap();
        if (!info.contains(key)) {
            info[key] = value;
        } else if (!entries.isEmpty()) {
            entries.insert(info[key].toMap());
            info[key] = entries;
        }
    }
    return info;
}

static KXFileWrapper packageOf(
    const KXFileWrapper& history, const QByteArray& info, const QByteArray& thumbnail)
{
    std::vector<std::pair<const char*, KXFileWrapper>> files{
        {"History", history},
        {"Info.plist", KXFileWrapper::regularFile(info)},
        {"PkgInfo",
            KXFileWrapper::fileAtPath(appBundle().pathForResource("DocumentBundleInfo/PkgInfo"))},
    };
    if (!thumbnail.isEmpty())
        files.emplace_back("Thumbnail", KXFileWrapper::regularFile(thumbnail));

    KXFileWrapper contents = KXFileWrapper::directory(), package = contents;
    for (const auto& [name, file] : files)
        (void)contents.addFile(name, file); // these names are always good
    (void)package.addFile("Contents", contents);
    return package;
}

std::function<Result<KXFileWrapper>()> KXDocument::fileWrapper(
    bool saveHistory, bool removeOriginalCachedTextures, bool removeCachedOrigImage)
{
    QVariantMap about = infoOfProgram();
    about["KXOriginalImagePath"] = m_originalImagePath;
    about[saveHistoryKey] = saveHistory;
    about[deleteOrigResourcesKey] = removeOriginalCachedTextures;
    about.insert(additionalProperties());
    QVariantMap stored = m_storedInfo;
    stored.remove("KXQuickLookThumbnailSize");
    if (m_quickLookThumbnail)
        about["KXQuickLookThumbnailSize"] = stringFromSize(m_quickLookThumbnail->size());

    return [=, storeHistory = m_historyManager->storingOfHistory(saveHistory),
               folder = m_historyManager->storedHistoryPath(), original = m_originalImagePath,
               copies = m_historyManager->copiedFiles(), photographs = sourcePaths(),
               thumbnail = quickLookThumbnailData()]() -> Result<KXFileWrapper> {
        const Result<QVariantMap> steps = storeHistory();
        if (!steps)
            return steps.error();
        Result<KXFileWrapper> history = KXFileWrapper::read(folder);
        if (!history)
            return history;
        const QVariantMap textures = (*steps)["cachedTexturesDict"].toMap();
        if (removeOriginalCachedTextures)
            removeTextures(*history, copies->dispensable());
        else if (removeCachedOrigImage)
            removeTextures(*history, {textures[original].toString()});
        else if (const Result<> whole = checkCopies(*history, textures, photographs); !whole)
            return whole.error();
        QVariantMap info = about;
        info["KXHistoryDict"] = *steps;
        const QByteArray list = KXPropertyList::toData(withUnknown(info, stored));
        if (list.isEmpty())
            return Failure{localized("The editing steps could not be written.")};
        return packageOf(*history, list, thumbnail);
    };
}
