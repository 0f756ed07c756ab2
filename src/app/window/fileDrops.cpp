#include "window/fileDrops.h"

#include "document/KXDocumentController.h"
#include "files/urls.h"
#include "lists/KXSOpenDragView.h"
#include "views/subviews.h"

void addFileDrops(QWidget* view)
{
    auto* drops = new KXSOpenDragView(view);
    followSizeOfParent(drops);
    drops->validateURLs = [](const QList<QUrl>& urls) {
        return KXDocumentController::sharedDocumentController()->canOpenFiles(urls);
    };
    drops->didReceiveURLs = [](const QList<QUrl>& urls) {
        KXDocumentController::sharedDocumentController()->openFiles(pathsArray(urls));
    };
}
