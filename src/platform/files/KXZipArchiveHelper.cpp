#include "files/KXZipArchiveHelper.h"

#include "files/KXFileManager.h"
#include "files/KXFileWrapper.h"
#include "files/ZipModule.h"
#include "files/replacing.h"
#include "resources/KXSLocalization.h"
#include "resources/modules.h"

#include <QTemporaryDir>

static const ZipModule& zip()
{
    static const ZipModule noModule{
        [](const KXFileWrapper&, const QString&) -> Result<> { return missingModuleFailure(); },
        [](const QString&, const QString&, QStringList*) -> Result<> {
            return missingModuleFailure();
        },
        [](const QString&, const QString&) { return QByteArray(); },
    };
    static const auto* loaded = static_cast<const ZipModule*>(contentOfModule("zip"));
    return loaded ? *loaded : noModule;
}

Result<> KXZipArchiveHelper::zipDocumentAtURL(const QUrl& url)
{
    const QString document = url.toLocalFile();
    if (!QFileInfo(document).isDir())
        return savingFailure(document, localized("It is no folder."));
    const Result<KXFileWrapper> contents = KXFileWrapper::read(document);
    return contents ? zipDocument(*contents, document)
                    : savingFailure(document, contents.error().text);
}

Result<> KXZipArchiveHelper::zipDocument(const KXFileWrapper& document, const QString& path)
{
    return replaceItem(path, [&](const QString& archive) { return zip().pack(document, archive); });
}

Result<QUrl> KXZipArchiveHelper::unzipDocumentAtURL(const QUrl& url)
{
    QTemporaryDir folder(KXFileManager::temporaryDirectory() + "/document-XXXXXX");
    if (const Result<> unzipped = unzipFileAtPath(url.toLocalFile(), folder.path()); !unzipped)
        return unzipped.error();
    folder.setAutoRemove(false);
    return QUrl::fromLocalFile(folder.path());
}

QByteArray KXZipArchiveHelper::fileInArchive(const QString& path, const QString& name)
{
    return zip().fileInArchive(path, name);
}

Result<> KXZipArchiveHelper::unzipFileAtPath(
    const QString& path, const QString& toDestination, QStringList* damaged)
{
    return mergeIntoFolder(
        toDestination, [&](const QString& folder) { return zip().unpack(path, folder, damaged); });
}
