#include "window/KXOpenImageController.h"
#include "KXScriptedDialogs.h"
#include "document/KXDocumentController.h"
#include "document/KXInjectorService.h"
#include "files/urls.h"
#include "wait.h"

#include <QDropEvent>
#include <QMimeData>
#include <QPushButton>

namespace {

struct Receiver : KXDocumentController {
    QStringList received;
    void handleOpenDocumentsWithContentOfUrls(const QList<QUrl>& urls) override
    {
        received = pathsArray(urls);
    }
};

class KXOpenImageControllerTest : public testing::Test {
protected:
    KXOpenImageControllerTest()
    {
        window.resize(1000, 700);
        screen->view()->setParent(&window);
        screen->view()->resize(window.size());
        window.show();
    }

    Receiver receiver;
    QWidget window;
    std::shared_ptr<KXOpenImageController> screen
        = std::dynamic_pointer_cast<KXOpenImageController>(
            KXInjectorService::makeInstanceByProtocol<KXViewController>(
                "KXOpenImageControllerProtocol"));
};

} // namespace

TEST_F(KXOpenImageControllerTest, OpensTheSamplePicturesOnceEachTimeItIsShown)
{
    for (int showing = 0; showing < 2; ++showing) {
        screen->loadSampleImagesButton->click();
        QStringList names;
        for (const QString& path : std::exchange(receiver.received, {}))
            names << QFileInfo(path).fileName();
        EXPECT_EQ(names, QStringList({"1 dark.jpg", "2 middle.jpg", "3 bright.jpg"}));
        screen->loadSampleImagesButton->click();
        EXPECT_EQ(receiver.received, QStringList());
        window.hide();
        window.show();
    }
}

TEST_F(KXOpenImageControllerTest, AsksForFiles)
{
    auto& dialogs = KXScriptedDialogs::install();
    dialogs.panelAnswers = {{"/a.jpg", "/b.jpg"}};
    screen->openButton->click();
    EXPECT_TRUE(processEventsUntil([&] { return !receiver.received.isEmpty(); }));
    EXPECT_EQ(receiver.received, QStringList({"/a.jpg", "/b.jpg"}));
}

TEST_F(KXOpenImageControllerTest, TakesFilesByTheLastOne)
{
    const struct {
        QStringList paths;
        bool isTaken;
    } cases[] = {
        {{"/notes.txt", "/b", "/a.jpg"}, true},
        {{"/a.jpg", "/notes.txt"}, false},
        {{"/A.TIF"}, true},
        {{"/looks.lyrpack"}, false},
        {{"/jpg"}, false},
    };
    for (const auto& [paths, isTaken] : cases) {
        receiver.received.clear();
        QMimeData files;
        files.setUrls(URLsArray(paths));
        QDropEvent drop({500, 300}, Qt::CopyAction, &files, Qt::LeftButton, {});
        QDragEnterEvent enter({500, 300}, Qt::CopyAction, &files, Qt::LeftButton, {});
        QCoreApplication::sendEvent(screen->view(), &enter);
        QCoreApplication::sendEvent(screen->view(), &drop);
        EXPECT_EQ(receiver.received, isTaken ? paths : QStringList()) << paths.last().toStdString();
    }
}

TEST_F(KXOpenImageControllerTest, HidesWhatLeadsNowhere)
{
    for (const auto* button : {screen->appProductButton, screen->appNewsButton,
             screen->appGuideButton, screen->appPresetsButton, screen->batchProcessingButton})
        EXPECT_FALSE(button->isVisible()) << button->objectName().toStdString();
}
