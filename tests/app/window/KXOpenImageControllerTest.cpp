#include "window/KXOpenImageController.h"
#include "document/KXDocumentController.h"
#include "document/KXInjectorService.h"
#include "files/urls.h"
#include "wait.h"

#include <QDropEvent>
#include <QMimeData>
#include <QPushButton>

namespace {

struct Receiver : KXDocumentController {
    bool isAsking = false;
    QStringList received;
    void openDocument() override { isAsking = true; }
    void openFiles(const QStringList& paths) override { received = paths; }
    bool canOpenFiles(const QList<QUrl>& urls) const override
    {
        return urls.back().fileName().endsWith(".jpg");
    }
    bool canOpenDocument() const override { return true; }
    void quit() override { }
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

TEST_F(KXOpenImageControllerTest, AsksForFilesAndTakesThoseThatAreDropped)
{
    screen->openButton->click();
    EXPECT_TRUE(receiver.isAsking);
    for (const bool isTaken : {true, false}) {
        const QStringList paths{"/a.png", isTaken ? "/b.jpg" : "/notes.txt"};
        receiver.received.clear();
        QMimeData files;
        files.setUrls(URLsArray(paths));
        QDropEvent drop({500, 300}, Qt::CopyAction, &files, Qt::LeftButton, {});
        QDragEnterEvent enter({500, 300}, Qt::CopyAction, &files, Qt::LeftButton, {});
        QCoreApplication::sendEvent(screen->view(), &enter);
        QCoreApplication::sendEvent(screen->view(), &drop);
        EXPECT_EQ(receiver.received, isTaken ? paths : QStringList());
    }
}

TEST_F(KXOpenImageControllerTest, HidesWhatLeadsNowhere)
{
    for (const auto* button : {screen->appProductButton, screen->appNewsButton,
             screen->appGuideButton, screen->appPresetsButton, screen->batchProcessingButton})
        EXPECT_FALSE(button->isVisible()) << button->objectName().toStdString();
}
