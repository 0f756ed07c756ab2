#include "looks/LookPack.h"

#include "files/KXFileManager.h"
#include "files/KXFileWrapper.h"
#include "files/KXZipArchiveHelper.h"
#include "files/freeName.h"
#include "files/replacing.h"
#include "looks/KXPresetConstants.h"
#include "looks/LookFolder.h"
#include "propertylists/KXPropertyList.h"
#include "resources/KXSLocalization.h"

#include <QTemporaryDir>

static constexpr char infoFile[] = "PresetsInfo.plist";
static constexpr char nameKey[] = "GroupName";
static constexpr qint64 largestPicture = 16 << 20; // bytes

static std::map<QString, QByteArray> picturesIn(const QDir& folder)
{
    std::map<QString, QByteArray> pictures;
    for (const char* name : {"icon@2x.png", "icon_on@2x.png"}) {
        QFile file(folder.filePath(name));
        if (file.size() <= largestPicture && file.open(QIODevice::ReadOnly))
            pictures[name] = file.readAll();
    }
    return pictures;
}

static void addLooksIn(const QString& folder, const QString& filesFolder, LookPack& pack)
{
    const auto isTaken
        = [&](const QString& name) { return pack.looks.contains(LookFolder::fileName(name)); };
    const QStringList paths = KXFileManager::filePathsInDirectory(
        folder, KXPresetConstants::allowedPresetFileExtensions());
    const std::vector<Result<Look>> looks = readLooks(paths, filesFolder);
    for (qsizetype i = 0; i < paths.size(); ++i) {
        const QString name = QFileInfo(paths[i]).completeBaseName();
        if (looks[i])
            pack.looks[LookFolder::fileName(freeName(name, isTaken))] = *looks[i];
        else
            pack.failed[paths[i]] = looks[i].error().text;
    }
}

Result<LookPack> readLookPack(const QString& archive, const QString& filesFolder)
{
    const QTemporaryDir temporary(KXFileManager::temporaryDirectory() + "/pack-XXXXXX");
    const QDir folder(temporary.filePath("pack"));
    const Result<> unpacked = KXZipArchiveHelper::unzipFileAtPath(archive, folder.path());
    if (!unpacked)
        return unpacked.error();

    LookPack pack;
    const Result<QVariant> info = KXPropertyList::read(folder.filePath(infoFile));
    pack.info = info.value_or(QVariant()).toMap();
    pack.name = pack.info[nameKey].toString();
    if (const QFileInfo file(archive); pack.name.isEmpty())
        pack.name = KXPresetConstants::isOfLyr2017(archive) ? file.baseName() // as it did itself
                                                            : file.completeBaseName();
    if (!LookFolder::isUsable(pack.name))
        return Failure{localized("“%1” can't be the name of a group.").arg(pack.name)};

    addLooksIn(folder.path(), filesFolder, pack);
    if (pack.looks.empty())
        return Failure{localized("“%1” holds no looks that can be read.").arg(archive)};
    pack.pictures = picturesIn(folder);
    return pack;
}

static Result<> makeFolder(const LookPack& pack, const QString& folder)
{
    if (const Result<> made = KXFileManager::createDirectoryAtPath(folder); !made)
        return made;
    for (const auto& [name, look] : pack.looks)
        if (const Result<> written = writeLook(look, folder + '/' + name); !written)
            return written;
    for (const auto& [name, picture] : pack.pictures) {
        const auto file = KXFileWrapper::regularFile(picture);
        if (const Result<> written = file.writeToPath(folder + '/' + name); !written)
            return written;
    }
    QVariantMap info = pack.info;
    info[nameKey] = pack.name;
    return KXPropertyList::write(info, folder + '/' + infoFile);
}

Result<> writeLookPack(const LookPack& pack, const QString& folder)
{
    const QString around = QFileInfo(folder).path();
    if (const Result<> made = KXFileManager::createDirectoryAtPath(around); !made)
        return made;
    return mergeIntoFolder(folder, [&](const QString& item) { return makeFolder(pack, item); });
}
