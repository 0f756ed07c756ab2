#include "../opening/OpeningTest.h"

#include "FullDisk.h"
#include "commands/KXUIReaction.h"
#include "defaults/KXUserDefaults.h"
#include "document/savingKeys.h"
#include "export/exporting.h"
#include "export/saving.h"
#include "layers/KXIPEffectsProvider.h"
#include "layers/KXMask.h"
#include "opening/readThumbnail.h"
#include "processor/merging.h"
#include "sliders/numberField.h"
#include "text/KXEditableTextField.h"
#include "time/threads.h"
#include "tools/crop/KXCropModeSettings.h"
#include "tools/dodgeburn/KXDodgeBurnSettings.h"

#include <QDirIterator>

namespace {

class SavingTest : public OpeningTest {
protected:
    SavingTest()
    {
        KXUserDefaults::standardUserDefaults().setObject(true, "KXSaveWarningWasShowKey");
    }

    std::optional<bool> saveAs(const QString& path)
    {
        dialogs.panelAnswers = {{path}};
        const auto saved = std::make_shared<std::optional<bool>>();
        saveDocumentAs(document(), [saved](bool isSaved) { *saved = isSaved; });
        processEventsUntil([&] { return saved->has_value(); });
        return *saved;
    }
    std::optional<bool> save()
    {
        const auto saved = std::make_shared<std::optional<bool>>();
        saveDocument(document(), [saved](bool isSaved) { *saved = isSaved; });
        processEventsUntil([&] { return saved->has_value(); });
        return *saved;
    }

    void reopen(const QString& path)
    {
        const auto earlier = document();
        openFiles({path});
        ASSERT_TRUE(processEventsUntil([&] { return document() != earlier; }));
        ASSERT_TRUE(isPictureShown());
    }
};

}

static void paintLight(const KXLayer& layer)
{
    const auto filter
        = std::ranges::find(layer.subLayers(), "DodgeBurnAdjustmentLayer", &KXLayer::identifier);
    KXDodgeBurnSettings light;
    light.layer = (*filter)->subLayers().front();
    light.prepareDodgeLayer();
    const auto mask = light.dodgeBurnLayer()->mask();
    mask->setBrushMode(1);
    mask->beginStrokeUpdatePreview(false);
    mask->updateAtRelativePoint({0.3, 0.3}, 0.2, 50, 100);
}

TEST_F(SavingTest, TheFilePanelShowsWhatIsInADocument)
{
    open({photograph("a.jpg")});
    for (const bool isOneFile : {false, true}) {
        KXUserDefaults::standardUserDefaults().setObject(isOneFile, winCompatibleKey);
        const QString path = folder.filePath(isOneFile ? "file.lyh" : "folder.lyh");
        EXPECT_EQ(saveAs(path), true);
        EXPECT_EQ(QFileInfo(path).isFile(), isOneFile);
        std::optional<QImage> shown;
        readThumbnail(path, 100, [&](const QImage& image) { shown = image; });
        ASSERT_TRUE(processEventsUntil([&] { return shown.has_value(); }));
        EXPECT_GE(shown->width(), 100);
        EXPECT_NEAR(double(shown->width()) / shown->height(), 1.5, 0.05);
    }
    KXUserDefaults::standardUserDefaults().setObject({}, winCompatibleKey);
}

TEST_F(SavingTest, ADocumentThatWasRenamedElsewhereIsWrittenLikeANewOne)
{
    open({photograph("a.jpg")});
    for (const bool isOneFile : {false, true}) {
        KXUserDefaults::standardUserDefaults().setObject(isOneFile, winCompatibleKey);
        const QString path = folder.filePath("kept.lyh");
        ASSERT_EQ(saveAs(path), true);
        ASSERT_TRUE(QFile::rename(path, folder.filePath(isOneFile ? "file.lyh" : "folder.lyh")));
        ASSERT_EQ(save(), true);
        EXPECT_EQ(QFileInfo(path).isFile(), isOneFile);
    }
    KXUserDefaults::standardUserDefaults().setObject({}, winCompatibleKey);
}

// The photographs have gone, and another one is in the place of the first.
TEST_F(SavingTest, ADocumentOpensAsItWas)
{
    const struct {
        const char* what;
        int photographs;
        bool isOneFile, hasHistory;
    } cases[] = {
        {"one photograph", 1, false, true},
        {"one file", 1, true, true},
        {"without its history", 1, false, false},
        {"merged exposures", 3, false, true},
    };
    for (const auto& [what, photographs, isOneFile, hasHistory] : cases) {
        SCOPED_TRACE(what);
        KXUserDefaults::standardUserDefaults().setObject(isOneFile, winCompatibleKey);
        const QStringList paths{
            photograph("a.tif", -2), photograph("b.tif"), photograph("c.tif", 2)};
        open(paths.mid(0, photographs));
        document()->needSaveFullHistory = hasHistory;
        const auto processor = document()->imageProcessor();
        processor->initialLayer()->setName("Sea");
        processor->createLayer()->setName("Sky");
        processor->rotateFlip(Turn::Left);
        const auto filter = processor->initialLayer()->visibleLayers().front();
        filter->effects().front()->parameters().front()->setValue(40);
        filter->mask()->generateGradientWithBlend(50, {150, 100}, 0.5, false);
        filter->mask()->applyGradient();
        paintLight(*processor->initialLayer());
        const cv::Mat before = picture();
        const QString name = document()->originalImageName();
        const QVariantMap settings = document()->hdrSettings()->dictionaryRepresentation();

        const QString kept = folder.filePath("kept.lyh");
        ASSERT_EQ(saveAs(kept), true);
        EXPECT_EQ(QFileInfo(kept).isFile(), isOneFile);
        EXPECT_FALSE(document()->isDocumentEdited());
        EXPECT_EQ(document()->displayName(), "kept.lyh");
        const qint64 levels = document()->historyManager()->levelsOfHistory();
        for (const QString& path : paths)
            ASSERT_TRUE(QFile::remove(path));
        photograph("a.tif", 3);

        reopen(kept);
        EXPECT_EQ(cv::norm(before, picture(), cv::NORM_INF), 0);
        const auto& layers = document()->imageProcessor()->layers();
        ASSERT_EQ(layers.size(), 2);
        EXPECT_EQ(layers[0]->name() + layers[1]->name(), "SeaSky");
        EXPECT_EQ(document()->originalImageName(), name);
        EXPECT_EQ(document()->bracketURLs().size(), photographs);
        EXPECT_EQ(document()->hdrSettings()->dictionaryRepresentation(), settings);
        EXPECT_TRUE(layers[0]->visibleLayers().front()->mask()->hasPixels());
        EXPECT_EQ(document()->historyManager()->levelsOfHistory(), hasHistory ? levels : 1);
        EXPECT_FALSE(document()->isDocumentEdited());

        document()->deleteOrigResources = true; // but these are the only ones
        ASSERT_EQ(save(), true);
        reopen(kept);
        EXPECT_EQ(cv::norm(before, picture(), cv::NORM_INF), 0);
    }
}

static QByteArrayList contentsOf(const QString& folder)
{
    QByteArrayList contents;
    QDirIterator files(folder, QDir::Files | QDir::Hidden, QDirIterator::Subdirectories);
    while (files.hasNext()) {
        QFile file(files.next());
        EXPECT_TRUE(file.open(QFile::ReadOnly));
        contents << file.fileName().toUtf8() + file.readAll();
    }
    std::ranges::sort(contents);
    return contents;
}

TEST_F(SavingTest, AFailureLeavesTheEarlierFileAndTheChanges)
{
    open({photograph("a.jpg")});
    const QString kept = folder.filePath("kept.lyh");
    ASSERT_EQ(saveAs(kept), true);
    const QByteArrayList before = contentsOf(folder.path());
    const auto mask = document()->imageProcessor()->createLayer()->mask();
    ASSERT_TRUE(processEventsUntil([&] { return document()->isDocumentEdited(); }));

    dialogs.alertAnswers = {{.button = 0}, {.button = 0}, {.button = 0}};
    EXPECT_EQ(saveAs("/nowhere/else.lyh"), false);
    EXPECT_EQ(document()->fileURL(), QUrl::fromLocalFile(kept));

    {
        const FullDisk disk;
        mask->generateGradientWithBlend(50, {150, 100}, 0.5, false);
        mask->applyGradient();
        EXPECT_EQ(save(), false);
        EXPECT_TRUE(processEventsUntil([&] { return dialogs.alerts.size() == 3; }))
            << "the document and its latest steps";
    }
    EXPECT_TRUE(document()->isDocumentEdited());
    EXPECT_TRUE(isUsable());
    EXPECT_EQ(contentsOf(folder.path()), before);
    EXPECT_EQ(save(), true) << "once there is room";
    reopen(kept);
    EXPECT_TRUE(document()->imageProcessor()->layers().back()->mask()->hasPixels());
}

TEST_F(SavingTest, TakesTheCleanedPictureAlong)
{
    open({photograph("a.jpg")});
    const auto state = document()->appState();
    state->transitStartWithRelease(KXModeDenoise);
    ASSERT_TRUE(processEventsUntil([&] { return mode() == KXModeDenoise; }));
    state->onSubbarApplyOrCancel(true);
    ASSERT_TRUE(processEventsUntil([&] { return mode() == KXModeHand; }));
    const cv::Mat before = picture();
    const QString kept = folder.filePath("kept.lyh");
    ASSERT_EQ(saveAs(kept), true);
    reopen(kept);
    EXPECT_EQ(document()->imageProcessor()->layers().size(), 2);
    EXPECT_EQ(cv::norm(before, picture(), cv::NORM_INF), 0);
}

// Their picture belongs to the document, whatever else that leaves out.
TEST_F(SavingTest, TakesMergedLayersAlong)
{
    for (const bool hasHistory : {true, false}) {
        open({photograph("a.jpg"), photograph("b.jpg", 2)});
        const auto processor = document()->imageProcessor();
        const cv::Mat photograph = picture();
        const auto layer = processor->createLayer();
        layer->addLayer(processor->effectsProvider()->makeAdjustmentLayerWithIdentifier(
            "HDRBasicAdjustmentLayer", layer));
        layer->subLayers().front()->effects().front()->parameters().front()->setValue(40);
        const cv::Mat before = picture();
        EXPECT_GT(cv::norm(before, photograph, cv::NORM_INF), 2000);
        bool isMerged = false;
        processor->mergeLayersWithIndexes({0, 1}, LeaveState::All,
            [&](const Result<>& merged) { isMerged = merged.has_value(); });
        ASSERT_TRUE(processEventsUntil([&] { return isMerged; }));

        const QString kept = folder.filePath("kept.lyh");
        document()->deleteOrigResources = true;
        document()->needSaveFullHistory = hasHistory;
        ASSERT_EQ(saveAs(kept), true);
        reopen(kept);
        EXPECT_EQ(document()->imageProcessor()->layers().size(), 1);
        EXPECT_LT(cv::norm(before, picture(), cv::NORM_INF), 257);
        document()->historyManager()->undo();
        EXPECT_LT(cv::norm(before, picture(), cv::NORM_INF), 257);
        while (document()->historyManager()->canUndo())
            document()->historyManager()->undo();
        EXPECT_LT(cv::norm(hasHistory ? photograph : before, picture(), cv::NORM_INF), 257);
        ASSERT_EQ(save(), true);
    }
}

TEST_F(SavingTest, TakesAlongAgainWhatItHadLeftOut)
{
    open({photograph("a.jpg")});
    const auto processor = document()->imageProcessor();
    const auto filter = processor->effectsProvider()->makeAdjustmentLayerWithIdentifier(
        "TextureOverlayAdjustmentLayer");
    processor->initialLayer()->addLayer(filter);
    const QString clouds = photograph("clouds.jpg", 2);
    document()->historyManager()->updateCacheTextureWithPath(clouds);
    filter->effects().front()->parameters().front()->setOptionalData(clouds, DataType::Texture);
    const cv::Mat before = picture();

    const QString secret = folder.filePath("secret"); // a document could name this file, too
    ASSERT_TRUE(QFile::copy(clouds, secret));
    document()->historyManager()->updateCacheTextureWithPath(secret);

    const QString kept = folder.filePath("kept.lyh");
    document()->deleteOrigResources = true;
    ASSERT_EQ(saveAs(kept), true);
    reopen(kept);
    document()->deleteOrigResources = false;
    ASSERT_EQ(save(), true);
    EXPECT_EQ(QDir(kept + "/Contents/History/resources").entryList(QDir::Files).size(), 2);
    QFile::remove(clouds);
    reopen(kept);
    EXPECT_EQ(cv::norm(before, picture(), cv::NORM_INF), 0);
}

// Once kept as one file, the copy has a time that is only roughly that of the photograph.
TEST_F(SavingTest, LeavesOutOnlyWhatThePhotographStillHolds)
{
    const QString original = photograph("a.tif"), kept = folder.filePath("kept.lyh");
    open({original});
    for (const bool isChanged : {false, true}) {
        KXUserDefaults::standardUserDefaults().setObject(true, winCompatibleKey);
        document()->deleteOrigResources = false;
        ASSERT_EQ(saveAs(kept), true);
        reopen(kept);
        if (isChanged) {
            QFile file(original);
            ASSERT_TRUE(file.open(QFile::ReadWrite) && file.seek(file.size() - 1));
            ASSERT_TRUE(file.putChar('!'));
        }
        std::optional<double> promised;
        document()->historyManager()->historySizeInBytesAllSteps(
            true, false, [&](double bytes) { promised = bytes; });
        ASSERT_TRUE(processEventsUntil([&] { return promised.has_value(); }));

        KXUserDefaults::standardUserDefaults().setObject({}, winCompatibleKey);
        document()->deleteOrigResources = true;
        document()->needSaveFullHistory = true;
        const QString without = folder.filePath("without.lyh");
        ASSERT_EQ(saveAs(without), true);
        double written = 0;
        QDirIterator files(
            without + "/Contents/History", QDir::Files, QDirIterator::Subdirectories);
        while (files.hasNext())
            written += double(files.nextFileInfo().size());
        EXPECT_EQ(written > 100000, isChanged);
        EXPECT_EQ(written, promised);
    }
}

TEST_F(SavingTest, ADocumentIsNotSavedWithoutItsPhotograph)
{
    const QString original = photograph("a.jpg");
    open({original});
    waitForBackgroundBlocks();
    const QString copies = document()->historyManager()->resourcesPath();
    ASSERT_TRUE(QDir(copies).removeRecursively());
    QFile obstacle(copies);
    ASSERT_TRUE(obstacle.open(QFile::WriteOnly));
    dialogs.alertAnswers = {{.button = 0}};
    EXPECT_EQ(saveAs(folder.filePath("kept.lyh")), false);
    obstacle.remove();
    EXPECT_EQ(saveAs(folder.filePath("kept.lyh")), true);
    QFile::remove(original);
    reopen(folder.filePath("kept.lyh"));
}

TEST_F(SavingTest, ADocumentTellsThatItsPhotographIsMissing)
{
    const QString original = photograph("a.jpg"), kept = folder.filePath("kept.lyh");
    open({original});
    document()->deleteOrigResources = true;
    ASSERT_EQ(saveAs(kept), true);
    QFile::remove(original);
    dialogs.alerts.clear();
    dialogs.alertAnswers = {{.button = 0}};
    openFiles({kept});
    ASSERT_TRUE(processEventsUntil([&] { return dialogs.alertAnswers.empty() && isUsable(); }));
    ASSERT_EQ(dialogs.alerts.size(), 1);
    EXPECT_EQ(dialogs.alerts.front().messageText, "The photograph \"a.jpg\" is missing.");
    EXPECT_TRUE(dialogs.alerts.front().informativeText.contains(original));
}

TEST_F(SavingTest, ADocumentWithoutRoomForItsCopyLeavesThePictureBefore)
{
    open({photograph("a.jpg")});
    const auto opened = document();
    const QString kept = folder.filePath("kept.lyh");
    ASSERT_EQ(saveAs(kept), true);
    const FullDisk disk;
    dialogs.alertAnswers = {{.button = 0}};
    openFiles({kept});
    ASSERT_TRUE(processEventsUntil([&] { return dialogs.alertAnswers.empty() && isUsable(); }));
    EXPECT_TRUE(processEventsUntil([&] { return mode() == KXModeHand; }));
    EXPECT_EQ(document(), opened);
}

TEST_F(SavingTest, SavesOnTheWayOut)
{
    open({photograph("a.jpg")});
    ASSERT_EQ(saveAs(folder.filePath("kept.lyh")), true);
    ASSERT_TRUE(document()->appState()->transitStartWithRelease(KXModeCrop));
    ASSERT_TRUE(processEventsUntil([&] { return mode() == KXModeCrop; }));
    const QSizeF size = document()->imageProcessor()->imageSize() / 2;
    document()->appState()->settings<KXCropModeSettings>()->change(
        [=](CropFrame& frame) { frame.setSize(size); });

    dialogs.alertAnswers = {{.button = 0}};
    std::optional<bool> mayClose;
    controller.askToCloseDocuments([&](bool answer) { mayClose = answer; });
    ASSERT_TRUE(processEventsUntil([&] { return mayClose.has_value(); }));
    EXPECT_TRUE(*mayClose);
    EXPECT_EQ(mode(), KXModeHand);
    reopen(folder.filePath("kept.lyh"));
    EXPECT_EQ(document()->imageProcessor()->imageSize(), size) << "the open frame counts";
}

TEST_F(SavingTest, ANumberThatIsBeingTypedCounts)
{
    open({photograph("a.jpg")});
    const struct {
        const char* what;
        std::function<void()> leave;
    } cases[] = {
        {"saving", [&] { saveAs(folder.filePath("kept.lyh")); }},
        {"exporting", [&] { exportToImage(document()); }},
        {"closing", [&] { controller.askToCloseDocuments([](bool) {}); }},
    };
    for (const auto& [what, leave] : cases) {
        double typed = 0;
        QWidget* window = document()->appState()->currentWindow;
        typeNumber(window, {0, 0, 50, 20}, 1, {}, [&](double value) {
            typed = value;
        })->setText("2");
        dialogs.panelAnswers = {{}};
        leave();
        EXPECT_EQ(typed, 2) << what;
    }
}

TEST_F(SavingTest, LayersWithPicturesOpenAsTheyWere)
{
    open({photograph("dark.jpg", -2), photograph("middle.jpg"), photograph("light.jpg", 2)});
    const QVariantMap exposure{{"name", "Dark"}, {"url", document()->bracketURLs().front()}};
    const std::pair<KXUIMark, QVariant> cases[]
        = {{KXUIIdAddOriginalImageLayer, {}}, {KXUIIdAddBracketItemImageLayer, exposure}};
    for (const auto& [mark, object] : cases) {
        KXUIReaction(*document()).reactionMark(mark, object);
        const auto layers = [this] { return document()->imageProcessor()->layers(); };
        ASSERT_TRUE(processEventsUntil([&] { return layers().size() == 2 && isUsable(); }));
        const cv::Mat before = picture();
        const QString kept = folder.filePath(QString::number(mark) + ".lyh");
        EXPECT_EQ(saveAs(kept), true);
        reopen(kept);
        ASSERT_EQ(layers().size(), 2);
        EXPECT_LT(cv::norm(picture(), before, cv::NORM_INF), 256) << mark;
        document()->imageProcessor()->removeLayer(document()->imageProcessor()->layers()[1]);
        EXPECT_EQ(layers().size(), 1);
    }
}

// Whoever opens the document that is open already is asked about its changes first.
TEST_F(SavingTest, OpensWhatTheQuestionHasJustSaved)
{
    open({photograph("a.jpg")});
    const QString path = folder.filePath("a.lyh");
    ASSERT_EQ(saveAs(path), true);
    document()->imageProcessor()->initialLayer()->setName("Sea");
    dialogs.alertAnswers = {{.button = 0}}; // Save
    reopen(path);
    EXPECT_EQ(document()->imageProcessor()->initialLayer()->name(), "Sea");
}

TEST_F(SavingTest, AsksBeforeItReplacesWhatOthersHaveSaved)
{
    open({photograph("a.jpg")});
    for (const bool isOneFile : {false, true}) {
        KXUserDefaults::standardUserDefaults().setObject(isOneFile, winCompatibleKey);
        const QString path = folder.filePath(isOneFile ? "file.lyh" : "folder.lyh");
        ASSERT_EQ(saveAs(path), true);
        QFile changed(isOneFile ? path : path + "/Contents/Info.plist");
        ASSERT_TRUE(changed.open(QFile::Append) && changed.putChar(' ') && changed.flush());

        dialogs.alertAnswers = {{.button = 1}, {.button = 2}}; // Cancel, then Replace
        EXPECT_EQ(save(), false);
        EXPECT_EQ(save(), true);
        EXPECT_TRUE(dialogs.alertAnswers.empty());
        EXPECT_EQ(save(), true) << "its own version";
    }
    KXUserDefaults::standardUserDefaults().setObject({}, winCompatibleKey);
}

TEST_F(SavingTest, KnowsWhatOthersHaveSavedWhileItWasOpening)
{
    open({photograph("a.jpg")});
    const QString path = folder.filePath("a.lyh");
    ASSERT_EQ(saveAs(path), true);
    const auto earlier = document();
    openFiles({path});
    ASSERT_TRUE(processEventsUntil([&] { return document() != earlier; }));
    QFile changed(path + "/Contents/Info.plist");
    ASSERT_TRUE(changed.open(QFile::Append) && changed.putChar(' ') && changed.flush());
    ASSERT_TRUE(isPictureShown());
    dialogs.alertAnswers = {{.button = 1}}; // Cancel
    EXPECT_EQ(save(), false);
}

TEST_F(SavingTest, LeavesADamagedDocumentAsItIs)
{
    KXUserDefaults::standardUserDefaults().setObject(true, winCompatibleKey);
    for (const auto& [part, isWork] : {std::pair{"Contents/History/resources/", true},
             {"Contents/Info.plist", true}, {"Contents/Thumbnail", false}}) {
        open({photograph("a.jpg")});
        const QString path = folder.filePath("a.lyh");
        ASSERT_EQ(saveAs(path), true);
        QFile file(path);
        ASSERT_TRUE(file.open(QFile::ReadWrite));
        const qint64 name = file.readAll().lastIndexOf(part); // in the list at the end
        ASSERT_TRUE(name > 0 && file.seek(name - 30)) << part;
        file.write("sums"); // of which one is wrong now
        file.close();

        dialogs.alertAnswers = {{.button = 0}};
        reopen(path);
        EXPECT_EQ(dialogs.alertAnswers.empty(), isWork) << part;
        EXPECT_EQ(document()->fileURL().isEmpty(), isWork) << part;
    }
    KXUserDefaults::standardUserDefaults().setObject({}, winCompatibleKey);
}

// Without changes in the document nothing but the writing holds the program up.
TEST_F(SavingTest, WritesADocumentBeforeTheEnd)
{
    open({photograph("a.jpg")});
    const QString kept = folder.filePath("kept.lyh");
    dialogs.panelAnswers = {{kept}};
    saveDocumentAs(document());
    callLater(0, [&] { controller.quit(); });
    QCoreApplication::exec();
    EXPECT_TRUE(QFileInfo::exists(kept));
    EXPECT_TRUE(isUsable());
}
