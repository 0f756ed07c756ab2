#include "export/newFiles.h"

#include "defaults/KXUserDefaults.h"
#include "document/KXDocument.h"
#include "document/RWCommon.h"

static constexpr char folderKey[] = "KXLastSavedFileDirectory";

QUrl folderForNewFiles(const KXDocument& document)
{
    const QString chosen = KXUserDefaults::standardUserDefaults().stringForKey(folderKey);
    if (!chosen.isEmpty())
        return QUrl::fromLocalFile(chosen);
    if (RWCommon::isSampleImage(document.originalImagePath()))
        return {};
    return document.originalImageURL().adjusted(QUrl::RemoveFilename);
}

void rememberFolderOfNewFile(const QUrl& file)
{
    KXUserDefaults::standardUserDefaults().setObject(
        file.adjusted(QUrl::RemoveFilename).toLocalFile(), folderKey);
}
