#pragma once

#include "KXScriptedDialogs.h"
#include "opening/KXLyrDocumentController.h"
#include "picturefiles/KXImageUtils.h"
#include "sheets/KXProgress.h"
#include "tables/KXMode.h"
#include "testScene.h"
#include "time/KXTestClock.h"
#include "wait.h"
#include "window/KXWindowController.h"

#include <QAbstractButton>
#include <QTemporaryDir>

// Opens files as a photographer does.
class OpeningTest : public testing::Test {
protected:
    OpeningTest() { controller.openUntitledDocumentAndDisplay(); }
    ~OpeningTest() override
    {
        controller.closeAllDocuments();
        KXWindowController::endSharedWindowController();
    }

    QString photograph(const QString& name, double stops = 0, QSize size = {300, 200})
    {
        static const cv::Mat light = testScene::scene(1);
        cv::Mat pixels;
        testScene::exposed(light, {}, stops).convertTo(pixels, CV_32F, 1 / 255.);
        cv::resize(pixels, pixels, {size.width(), size.height()}, 0, 0, cv::INTER_AREA);
        const QString path = folder.filePath(name);
        const QString type = name.endsWith("jpg") ? "public.jpeg" : "public.tiff";
        EXPECT_EQ(
            KXImageUtils::writeImage(std::make_shared<KXImage>(pixels, ColorProfile::withCode(1)),
                path, type, {{"Quality", 0.9}}, {}),
            QString());
        return path;
    }

    std::shared_ptr<KXLyrDocument> document() const { return controller.currentMainModel(); }
    quint64 mode() const { return document()->appState()->currentMode(); }
    QWidget* window() const { return KXWindowController::sharedWindowController().window(); }
    bool isUsable() const { return !KXProgress::isProgressActive(window()); }

    // Files come, and some time passes in which more might.
    void openFiles(const QStringList& paths)
    {
        KXTestClock clock;
        controller.openFiles(paths);
        clock.advance(0.5);
    }
    bool isMergeDialogShown()
    {
        return processEventsUntil([&] { return mode() == KXModeHDRMerge; });
    }
    void create() { window()->findChild<QAbstractButton*>("createButton")->click(); }
    bool isPictureShown()
    {
        return processEventsUntil([&] { return document()->documentLoaded(); })
            && processEventsUntil([&] { return mode() == KXModeHand && isUsable(); });
    }
    void open(const QStringList& paths)
    {
        openFiles(paths);
        ASSERT_TRUE(isMergeDialogShown());
        create();
        ASSERT_TRUE(isPictureShown());
    }

    cv::Mat picture() const // finished, at full size
    {
        cv::Mat pixels;
        document()->imageProcessor()->render(
            {.depth = 16}, [&](const RenderAnswer& answer) { pixels = answer.image->pixels(); });
        EXPECT_TRUE(processEventsUntil([&] { return !pixels.empty(); }));
        return pixels;
    }

    QTemporaryDir folder;
    KXScriptedDialogs& dialogs = KXScriptedDialogs::install();
    KXLyrDocumentController controller;
};
