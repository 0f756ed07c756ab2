#include "document/DocumentPackage.h"

#include "files/KXFileManager.h"
#include "files/KXZipArchiveHelper.h"
#include "files/replacing.h"
#include "history/HistoryDict.h"
#include "history/HistoryFolder.h"
#include "propertylists/KXPropertyList.h"
#include "resources/KXSLocalization.h"

#include <QCryptographicHash>
#include <QFile>
#include <QFileInfo>
#include <QVersionNumber>

static constexpr char unpackedName[] = "document";

static Failure damaged() { return {localized("The document is damaged or of another kind.")}; }

static bool isArchive(const QString& path)
{
    QFile file(path);
    return QFileInfo(path).isFile() // a pipe would wait for a writer
        && file.open(QIODevice::ReadOnly) && file.peek(2) == "PK";
}

// What is not made anew whenever the document is saved.
static bool isWork(const QString& file)
{
    return file.contains("/History/") || file.endsWith("/Info.plist");
}

QByteArray DocumentPackage::versionOf(const QString& path)
{
    const bool isFolder = QFileInfo(path).isDir();
    QFile file(isFolder ? path + "/Contents/Info.plist" : path);
    if (!QFileInfo(file).isFile() || !file.open(QFile::ReadOnly)) // a pipe would wait for a writer
        return {};
    if (!isFolder)
        file.seek(std::max<qint64>(0, file.size() - (1 << 16))); // there it has its checksums
    return QCryptographicHash::hash(file.readAll(), QCryptographicHash::Sha1);
}

Result<DocumentPackage> DocumentPackage::read(const QString& path)
{
    const QByteArray version = versionOf(path);
    QString document = QFileInfo(path).canonicalFilePath(); // only inside it are links refused
    if (document.isEmpty())
        return Failure{localized("“%1” can't be found.").arg(path)};
    std::shared_ptr<const HistoryFolder> unpacked;
    QStringList damagedFiles; // the rest of somebody's work is still there
    if (isArchive(document)) {
        // Where its history goes, too: on many systems the temporary folder lies in the memory.
        unpacked = std::make_shared<HistoryFolder>();
        const QString place = unpacked->folder(unpackedName);
        const Result<> done = KXZipArchiveHelper::unzipFileAtPath(document, place, &damagedFiles);
        if (!done)
            return done.error();
        document = place;
    }
    const Result<KXFileWrapper> wrapper = KXFileWrapper::read(document);
    if (!wrapper)
        return wrapper.error();
    Result<DocumentPackage> package = fromFileWrapper(*wrapper);
    if (package) {
        package->version = version;
        package->unpacked = unpacked;
        package->isDamaged = std::ranges::any_of(damagedFiles, isWork);
    }
    return package;
}

// On the disk it may be of any size: a few packed kilobytes can become a hundred gigabytes.
static Result<QVariant> listIn(const KXFileWrapper& file)
{
    const QString path = file.pathOnDisk();
    return path.isEmpty() ? KXPropertyList::fromData(file.contents()) : KXPropertyList::read(path);
}

Result<DocumentPackage> DocumentPackage::fromFileWrapper(const KXFileWrapper& wrapper)
{
    const KXFileWrapper* contents = wrapper.fileNamed("Contents");
    const KXFileWrapper* list = contents ? contents->fileNamed("Info.plist") : nullptr;
    if (wrapper.isDirectory() && !list)
        return damaged();

    DocumentPackage package;
    package.info = listIn(list ? *list : wrapper).value_or(QVariant()).toMap();
    if (!historyFromDictionary(package.info["KXHistoryDict"].toMap()))
        return damaged();
    const KXFileWrapper* history = contents ? contents->fileNamed("History") : nullptr;
    if (history && history->isDirectory())
        package.history = *history;
    return package;
}

Result<> DocumentPackage::bringHistoryTo(const QString& folder) const
{
    if (!history)
        return {};
    if (!unpacked)
        return history->mergeToDirrectory(folder);
    return mergeIntoFolder(folder, [&](const QString& item) -> Result<> {
        const bool isMoved
            = QDir().rename(unpacked->folder(unpackedName) + "/Contents/History", item);
        return isMoved ? Result<>() : savingFailure(folder, qt_error_string());
    });
}

// A merged picture is called after the middle one of its exposures. Any other file would get into
// the document when it is saved, though nobody has seen it: exposures are read, and prove to be
// pictures.
QString DocumentPackage::originalImagePath() const
{
    const QString path = info["KXOriginalImagePath"].toString();
    const QStringList exposures = info["kKXBracketsPaths"].toStringList();
    return exposures.isEmpty() || exposures.contains(path) ? path : exposures[exposures.size() / 2];
}

QString DocumentPackage::originalImageName() const
{
    const QString path = originalImagePath();
    return KXFileManager::isWinPath(path) ? KXFileManager::lastWinPathComponent(path)
                                          : path.section('/', -1);
}

bool DocumentPackage::isOlderThan(const QString& version) const
{
    const QString own = info["CFBundleShortVersionString"].toString();
    return QVersionNumber::fromString(own) < QVersionNumber::fromString(version);
}
