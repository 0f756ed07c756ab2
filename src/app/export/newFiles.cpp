#include "export/newFiles.h"

#include "defaults/KXUserDefaults.h"
#include "document/KXDocument.h"

static constexpr char folderKey[] = "KXLastSavedFileDirectory";

QUrl folderForNewFiles(const KXDocument& document)
{
    const QString chosen = KXUserDefaults::standardUserDefaults().stringForKey(folderKey);
    return chosen.isEmpty() ? document.folderOfPhotograph() : QUrl::fromLocalFile(chosen);
}

void rememberFolderOfNewFile(const QUrl& file)
{
    KXUserDefaults::standardUserDefaults().setObject(
        file.adjusted(QUrl::RemoveFilename).toLocalFile(), folderKey);
}
