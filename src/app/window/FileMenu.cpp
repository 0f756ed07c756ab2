#include "window/FileMenu.h"

#include "document/KXDocumentController.h"
#include "resources/KXSLocalization.h"

static KXDocumentController& controller()
{
    return *KXDocumentController::sharedDocumentController();
}

FileMenu::FileMenu(QWidget* window)
    : QMenu('&' + localized("File"), window)
{
    QAction* open = addAction(localized("Open..."), [] {
        if (controller().canOpenDocument())
            controller().openDocument();
    });
    open->setShortcut(QKeySequence::Open);
    QMenu* recent = addMenu(localized("Open Recent"));
    recent->setToolTipsVisible(true); // files of one name differ by their folder
    connect(recent, &QMenu::aboutToShow, this, [=, this] { fillRecentFiles(recent); });
    QAction* show = addAction(localized("Show in Folder"), [] { controller().showInFinder(); });
    addSeparator();
    addAction(localized("Quit"), [] { controller().quit(); })->setShortcut(QKeySequence::Quit);

    connect(this, &QMenu::aboutToShow, this, [=] {
        open->setEnabled(controller().canOpenDocument());
        recent->setEnabled(
            open->isEnabled() && !controller().recentFiles.recentDocumentURLs().isEmpty());
        show->setEnabled(!controller().showInFinderFilePath().isEmpty());
    });
}

void FileMenu::fillRecentFiles(QMenu* menu)
{
    menu->clear();
    for (const QUrl& url : controller().recentFiles.recentDocumentURLs()) {
        const QString path = url.toLocalFile();
        menu->addAction(url.fileName().replace('&', "&&"), [=] { controller().openFiles({path}); })
            ->setToolTip(path);
    }
    menu->addSeparator();
    menu->addAction(
        localized("Clear Menu"), [] { controller().recentFiles.clearRecentDocuments(); });
}
