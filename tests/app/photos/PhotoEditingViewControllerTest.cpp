#include "photos/PhotoEditingViewController.h"

#include "KXScriptedDialogs.h"
#include "document/BuildFeatures.h"
#include "document/KXDocumentController.h"
#include "document/KXLyrDocument.h"
#include "picturefiles/KXImageUtils.h"
#include "sheets/KXProgress.h"
#include "tables/KXMode.h"
#include "wait.h"

#include <QAbstractButton>
#include <QTemporaryDir>
#include <QTest>

namespace {

struct Photo : PHContentEditingInput {
    QString picture, result;
    QUrl fullSizeImageURL() const override { return QUrl::fromLocalFile(picture); }
    QUrl renderedContentURL() const override { return QUrl::fromLocalFile(result); }
};

}

TEST(PhotoEditingViewController, EditsThePictureOfALibrary)
{
    const BuildFeatures editor
        = std::exchange(BuildFeatures::shared(), {false, false, false, false});
    KXScriptedDialogs& dialogs = KXScriptedDialogs::install();
    const QTemporaryDir folder;
    const auto photo = std::make_shared<Photo>();
    photo->picture = folder.filePath("a.jpg");
    photo->result = folder.filePath("results/a.tiff");
    QImage picture(90, 60, QImage::Format_RGB32);
    picture.fill(QColor(200, 100, 50));
    ASSERT_TRUE(picture.save(photo->picture));

    {
        PhotoEditingViewController extension;
        QWidget library;
        (new QVBoxLayout(&library))->addWidget(extension.view());
        extension.startContentEditingWithInput(photo);
        EXPECT_FALSE(extension.mainModel()) << "there is no window yet";
        library.show();
        library.activateWindow();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&library));
        const auto document = extension.mainModel();
        const auto isPictureShown = [&] {
            return processEventsUntil([&] {
                return extension.mainModel()->appState()->currentMode() == KXModeHand
                    && !KXProgress::isProgressActive(&library);
            });
        };
        ASSERT_TRUE(isPictureShown());

        for (const char* name : {"openButton", "batchButton", "shareButton", "pluginsButton"}) {
            const auto* button = library.findChild<QAbstractButton*>(name);
            EXPECT_FALSE(button && button->isVisible()) << name;
        }
        const auto* files = KXDocumentController::sharedDocumentController();
        EXPECT_FALSE(files->canOpenFiles({photo->fullSizeImageURL()}));
        EXPECT_TRUE(files->canOpenFiles({QUrl("file:///a.lyrpreset")}));
        QTest::keyClick(library.windowHandle(), Qt::Key_F); // the whole screen
        EXPECT_FALSE(document->appState()->isImageFullScreen());
        QTest::keyClick(
            library.windowHandle(), Qt::Key_E, Qt::ControlModifier | Qt::ShiftModifier); // export
        EXPECT_TRUE(dialogs.panels.empty());
        QTest::keyClick(library.windowHandle(), Qt::Key_BracketRight, Qt::ControlModifier);
        EXPECT_EQ(document->imageProcessor()->uprightImageSize(), QSizeF(60, 90));

        std::optional<PHContentEditingOutput> output;
        const auto finish = [&](std::function<void()> meanwhile = [] {}) {
            bool isAnswered = false;
            extension.finishContentEditingWithCompletionHandler([&](const auto& answer) {
                output = answer;
                isAnswered = true;
            });
            meanwhile();
            EXPECT_TRUE(processEventsUntil([&] { return isAnswered; }));
        };
        dialogs.alertAnswers = {{}};
        finish(); // into a folder that isn't there
        EXPECT_FALSE(output);
        EXPECT_EQ(extension.mainModel(), document);
        QDir().mkpath(folder.filePath("results"));
        finish();
        ASSERT_TRUE(output);
        EXPECT_EQ(output->adjustmentData.formatVersion, "1.0");
        EXPECT_FALSE(extension.mainModel());

        const auto next = std::make_shared<Photo>(*photo);
        next->result = folder.filePath("next.tiff");
        extension.startContentEditingWithInput(next);
        ASSERT_TRUE(isPictureShown());
        finish([&] {
            extension.cancelContentEditing();
            extension.startContentEditingWithInput(next);
        });
        EXPECT_FALSE(output);
        EXPECT_TRUE(extension.mainModel()) << "the next picture, with which the library may end";
    }
    const QVariantMap result = KXImageUtils::imagePropertiesAtPath(photo->result);
    EXPECT_EQ(result["PixelWidth"], 60);
    EXPECT_EQ(result["Depth"], 16);
    EXPECT_TRUE(result["ProfileName"].toString().startsWith("sRGB"));
    BuildFeatures::shared() = editor;
}
