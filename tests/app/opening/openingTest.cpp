#include "OpeningTest.h"

#include "children.h"
#include "commands/KXUIReaction.h"
#include "controls/KXButton.h"
#include "document/RWCommon.h"
#include "document/RecentFiles.h"
#include "files/KXFileManager.h"
#include "files/KXFileWrapper.h"
#include "files/urls.h"
#include "hosts/KXSPluginModeManager.h"
#include "loadedPicture.h"
#include "looks/KXPresetConstants.h"
#include "propertylists/KXPropertyList.h"
#include "time/threads.h"

#include <QDialog>
#include <QEventLoop>
#include <QLabel>
#include <QPushButton>

TEST_F(OpeningTest, MergesWhatComesInQuickSuccession)
{
    const QStringList paths{
        photograph("b.jpg", 2), photograph("c.jpg", -2), photograph("a.jpg", 0)};
    controller.openFiles({paths[0], paths[1]});
    openFiles({paths[1], paths[2]}); // some desktops tell a file twice
    ASSERT_TRUE(isMergeDialogShown());
    ASSERT_TRUE(processEventsUntil([this] {
        return 3
            == std::ranges::count_if(window()->findChildren<QLabel*>(),
                [](const QLabel* label) { return label->text().startsWith("EV "); });
    }));
    create();
    ASSERT_TRUE(isPictureShown());

    EXPECT_EQ(controller.documents().size(), 1);
    const QStringList darkestFirst{paths[1], paths[2], paths[0]};
    EXPECT_EQ(document()->sourcePaths(), darkestFirst);
    EXPECT_FALSE(document()->isDocumentEdited());

    // Everything calls the picture after its middle exposure.
    EXPECT_EQ(document()->originalImagePath(), darkestFirst[1]);
    EXPECT_EQ(document()->displayName(), "a.jpg");
    EXPECT_EQ(document()->nameOfWork(), "a");
    EXPECT_EQ(document()->imageProcessor()->initialLayer()->name(), "a.jpg");
    ASSERT_TRUE(processEventsUntil([] { return RecentFiles().entries().size() == 1; }));
    const QList<RecentFiles::Entry> recent = RecentFiles().entries();
    EXPECT_EQ(recent[0].url.fileName(), "a.jpg");
    EXPECT_EQ(pathsArray(recent[0].urls()), darkestFirst);
}

TEST_F(OpeningTest, TakesDroppedFilesByTheLastOne)
{
    const struct {
        QStringList paths;
        bool isTaken;
    } cases[] = {
        {{"/notes.txt", "/b", "/a.jpg"}, true},
        {{"/a.jpg", "/notes.txt"}, false},
        {{"/A.TIF"}, true},
        {{"/looks.lyrpack"}, true},
        {{"/jpg"}, false},
    };
    for (const auto& [paths, isTaken] : cases)
        EXPECT_EQ(controller.canOpenFiles(URLsArray(paths)), isTaken) << qPrintable(paths.last());
}

TEST_F(OpeningTest, OpensWhatIsChosenInThePanel)
{
    dialogs.panelAnswers = {{folder.filePath("Noon.lyrpreset"), photograph("a.jpg")}};
    KXTestClock clock;
    KXUIReaction(*document()).reactionMark(KXUIIdOpenDocument);
    ASSERT_TRUE(processEventsUntil([&] { return dialogs.panelAnswers.empty(); }));
    clock.advance(0.5);
    EXPECT_TRUE(isMergeDialogShown());
}

TEST_F(OpeningTest, PhotographsWaitForTheMergeDialog)
{
    const QString first = photograph("first.jpg");
    openFiles({first});
    ASSERT_TRUE(isMergeDialogShown());
    const auto opened = document();
    openFiles({first}); // clicked twice
    openFiles({photograph("next.jpg")});
    EXPECT_EQ(mode(), KXModeHDRMerge);
    create();
    ASSERT_TRUE(processEventsUntil([&] { return document() != opened; }));
    EXPECT_TRUE(opened->documentLoaded());
    ASSERT_TRUE(isMergeDialogShown());
    create();
    ASSERT_TRUE(isPictureShown());
    EXPECT_EQ(document()->displayName(), "next.jpg");
    EXPECT_EQ(document()->bracketURLs().size(), 1);
}

TEST_F(OpeningTest, LetsGoOfThePictureBefore)
{
    const QStringList bracket{photograph("a.jpg"), photograph("b.jpg", 2)};
    const struct {
        const char* inUse;
        KXMode mode;
    } cases[] = {
        {"nothing", KXModeHand},
        {"the crop", KXModeCrop},
        {"a mask", KXModeBrush},
        {"the eraser", KXModeErase},
        {"the stamp", KXModeClone},
        {"the noise filter", KXModeDenoise},
    };
    for (const auto& [inUse, tool] : cases) {
        SCOPED_TRACE(inUse);
        open(bracket);
        const std::weak_ptr earlier = document();
        const std::weak_ptr processor = document()->imageProcessor();
        const std::weak_ptr pixels
            = document()->imageProcessor()->initialLayer()->snapshot()->source;
        const std::weak_ptr history = document()->historyManager();
        const QString files = document()->historyManager()->historyPath();
        document()->appState()->transitStartWithRelease(tool);
        ASSERT_TRUE(processEventsUntil([&, wanted = tool] { return mode() == wanted; }));
        document()->imageProcessor()->createSharpenLayerWithLevel(1, 1); // renders are under way
        document()->resetChanges();
        if (tool == KXModeDenoise) // which has something to keep from the beginning
            dialogs.alertAnswers = {{.button = 2}};

        open({photograph("next.jpg")});
        EXPECT_TRUE(processEventsUntil([&] { return earlier.expired(); }));
        EXPECT_TRUE(processEventsUntil([&] { return processor.expired(); }));
        EXPECT_TRUE(processEventsUntil([&] { return pixels.expired(); }));
        EXPECT_TRUE(processEventsUntil([&] { return history.expired(); }));
        EXPECT_FALSE(QFileInfo::exists(files));
    }
}

TEST_F(OpeningTest, CloseLeadsBackToTheStartScreen)
{
    const auto isStartScreenShown
        = [&] { return processEventsUntil([&] { return mode() == KXModeLoad && isUsable(); }); };
    EXPECT_FALSE(controller.canCloseDocument()) << "nothing is open";
    const QString photo = photograph("a.jpg");
    const struct {
        const char* inUse;
        KXMode mode;
        int choice; // when asked about changes
        bool closes;
    } cases[] = {
        {"nothing", KXModeHand, -1, true},
        {"a question", KXModeHand, 1, false}, // Cancel
        {"changes", KXModeHand, 2, true}, // Don't Save
        {"the crop", KXModeCrop, -1, true},
        {"a mask", KXModeBrush, -1, true},
        {"a gradient", KXModeGradient, -1, true},
        {"the stamp", KXModeClone, -1, true},
        {"a filter's handle", KXModeVingette, -1, true},
    };
    for (const auto& [inUse, tool, choice, closes] : cases) {
        SCOPED_TRACE(inUse);
        open({photo});
        const std::weak_ptr closed = document();
        const std::weak_ptr pixels
            = document()->imageProcessor()->initialLayer()->snapshot()->source;
        document()->appState()->transitStartWithRelease(tool);
        ASSERT_TRUE(processEventsUntil([&, wanted = tool] { return mode() == wanted; }));
        document()->resetChanges();
        if (choice >= 0) {
            document()->imageProcessor()->createLayer();
            ASSERT_TRUE(processEventsUntil([&] { return document()->hasChanges(); }));
            dialogs.alertAnswers = {{.button = choice}};
        }
        controller.closeDocument();
        ASSERT_TRUE(processEventsUntil([&] { return dialogs.alertAnswers.empty(); }));
        if (!closes) {
            processTurns();
            EXPECT_EQ(document(), closed.lock());
            document()->resetChanges();
            controller.closeDocument();
        }
        ASSERT_TRUE(isStartScreenShown());
        EXPECT_EQ(controller.documents().size(), 1);
        EXPECT_TRUE(processEventsUntil([&] { return closed.expired() && pixels.expired(); }));
    }

    openFiles({photo});
    ASSERT_TRUE(isMergeDialogShown());
    controller.closeDocument();
    EXPECT_TRUE(isStartScreenShown());
    open({photo});
    {
        const auto work = KXProgress::progressHold(window(), "Exporting...");
        EXPECT_FALSE(controller.canCloseDocument());
    }
    EXPECT_TRUE(controller.canCloseDocument());
}

TEST_F(OpeningTest, RefusesFilesAndKeepsThePicture)
{
    open({photograph("open.jpg")});
    const auto opened = document();
    QFile text(folder.filePath("text.jpg"));
    ASSERT_TRUE(text.open(QFile::WriteOnly) && text.write("no picture") > 0);
    text.close();

    const struct {
        const char* what;
        QStringList paths;
        const char* message;
    } cases[] = {
        {"no picture", {text.fileName()}, "The file \"text.jpg\" could not be opened."},
        {"no file", {"/nowhere/a.jpg"}, "The file \"a.jpg\" could not be opened."},
        {"too small", {photograph("small.jpg", 0, {49, 200})}, "Incorrect image size"},
        {"mixed sizes", {photograph("1.jpg"), photograph("2.jpg", 1, {200, 300})},
            "First image is 300x200 but image #2 is 200x300."},
        {"mixed kinds", {photograph("1.jpg"), photograph("2.tif", 1)}, "Error"},
    };
    for (const auto& [what, paths, message] : cases) {
        dialogs.alerts.clear();
        dialogs.alertAnswers = {{.button = 0}};
        openFiles(paths);
        ASSERT_TRUE(processEventsUntil([&] { return dialogs.alertAnswers.empty(); })) << what;
        EXPECT_EQ(dialogs.alerts.front().messageText, message) << what;
        EXPECT_TRUE(processEventsUntil([&] { return isUsable(); })) << what;
        EXPECT_EQ(document(), opened) << what;
    }
    open({photograph("next.jpg")});
    EXPECT_NE(document(), opened);
}

// What the merge dialog offers works on brackets before their merge.
TEST_F(OpeningTest, ASinglePhotographGetsItsOptionsAsFilters)
{
    open({photograph("a.jpg")});
    EXPECT_TRUE(RWCommon::removeChromaticAberrationEnabledForLayer(
        document()->imageProcessor()->initialLayer()));
    EXPECT_FALSE(document()->isDocumentEdited());
}

TEST_F(OpeningTest, OpensTheSmallestPicture) { open({photograph("smallest.jpg", 0, {50, 50})}); }

TEST_F(OpeningTest, AsksOnceBeforeChangesAreLost)
{
    open({photograph("edited.jpg")});
    document()->imageProcessor()->createLayer();
    processEventsUntil([&] { return document()->isDocumentEdited(); });
    const auto edited = document();

    dialogs.alertAnswers = {{.button = 1}}; // Cancel
    openFiles({photograph("other.jpg")});
    ASSERT_TRUE(processEventsUntil([&] { return dialogs.alertAnswers.empty(); }));
    processEventsUntil([&] { return isUsable(); });
    EXPECT_EQ(document(), edited);

    dialogs.alertAnswers = {{.button = 2}}; // Don't Save
    open({photograph("other.jpg")});
    EXPECT_EQ(dialogs.alerts.size(), 2);
    EXPECT_NE(document(), edited);
}

TEST_F(OpeningTest, AToolWithItsOwnHistoryHidesNoChanges)
{
    open({photograph("a.jpg")});
    auto edited = document();
    edited->imageProcessor()->createLayer();
    auto ofTool = std::make_shared<KXHistoryManager>();
    auto copy = loadedPicture({60, 40});
    copy->setHistoryManager(ofTool);
    edited->setAlternateHistoryManager(ofTool);
    EXPECT_TRUE(edited->hasChanges()) << "made before the tool";
    edited->resetChanges();
    EXPECT_FALSE(edited->hasChanges());
    copy->createLayer();
    EXPECT_TRUE(edited->hasChanges()) << "made with the tool";
    EXPECT_TRUE(window()->isWindowModified());
    edited->setAlternateHistoryManager(nullptr);
    EXPECT_FALSE(window()->isWindowModified()) << "the tool was cancelled";
    edited->setAlternateHistoryManager(ofTool);

    const QStringList folders{edited->pictureHistory()->historyPath(), ofTool->historyPath()};
    dialogs.alertAnswers = {{.button = 2}}; // Don't Save
    open({photograph("other.jpg")});
    EXPECT_EQ(dialogs.alerts.size(), 1);
    edited = nullptr;
    ofTool = nullptr;
    copy = nullptr;
    for (const QString& history : folders) // some steps may still be written
        EXPECT_TRUE(processEventsUntil([&] { return !QFileInfo::exists(history); }));
}

// As a document is kept, where its photograph had this path: a folder with the history and its
// files.
static QString keep(KXDocument& document, const QString& path, const QString& photograph)
{
    const auto history = document.historyManager();
    QVariantMap steps = *history->storingOfHistory(true)();
    QVariantMap copies = steps["cachedTexturesDict"].toMap();
    copies[photograph] = copies.take(document.originalImagePath());
    steps["cachedTexturesDict"] = copies;
    steps["Newer"] = "of a later version";
    const QVariantMap info{{"KXHistoryDict", steps}, {"KXOriginalImagePath", photograph},
        {"kKXBracketsPaths", QStringList{photograph}}, {"CFBundleShortVersionString", "1.3.0"},
        {"Newer", "of a later version"}};
    auto contents = KXFileWrapper::directory(), package = KXFileWrapper::directory();
    EXPECT_TRUE(
        contents.addFile("Info.plist", KXFileWrapper::regularFile(KXPropertyList::toData(info))));
    EXPECT_TRUE(contents.addFile("History", *KXFileWrapper::read(history->historyPath())));
    EXPECT_TRUE(package.addFile("Contents", contents));
    EXPECT_TRUE(package.writeToPath(path));
    return path;
}

TEST_F(OpeningTest, LooksAloneLeadToTheStartScreen)
{
    controller.closeAllDocuments();
    dialogs.alertAnswers = {{.button = 0}}; // it is damaged, but the window is to be used
    controller.openFiles({folder.filePath("gone.") + KXPresetConstants::presetFileExtension()});
    ASSERT_TRUE(processEventsUntil([&] { return dialogs.alertAnswers.empty(); }));
    EXPECT_TRUE(processEventsUntil([&] { return document() && mode() == KXModeLoad; }));
}

TEST_F(OpeningTest, LooksAmongPhotographsArePassedOver)
{
    openFiles({photograph("a.jpg"), folder.filePath("b.lyrpreset"), photograph("c.jpg")});
    ASSERT_TRUE(isMergeDialogShown());
    create();
    ASSERT_TRUE(isPictureShown());
    EXPECT_EQ(document()->sourcePaths().size(), 2);
}

TEST_F(OpeningTest, AnOfferWaitsUntilNothingElseIsAsked)
{
    int calls = 0;
    const auto offer = [&](QWidget*) { ++calls; };
    controller.whenNothingIsAsked(offer);
    EXPECT_EQ(calls, 1) << "the start screen stands";

    openFiles({photograph("a.jpg")});
    ASSERT_TRUE(isMergeDialogShown());
    {
        KXTestClock clock;
        controller.whenNothingIsAsked(offer);
        clock.advance(5);
        EXPECT_EQ(calls, 1);
    }
    create();
    ASSERT_TRUE(isPictureShown());
    EXPECT_TRUE(processEventsUntil([&] { return calls == 2; }));
}

TEST_F(OpeningTest, OpensAKeptDocumentAsItWas)
{
    open({photograph("a.jpg")});
    document()->imageProcessor()->createLayer()->setName("Sky");
    document()->imageProcessor()->initialLayer()->setName("Sea");
    const QString path = folder.filePath("a.jpg");
    const QStringList kept{keep(*document(), folder.filePath("kept.lyh"), path),
        keep(*document(), folder.filePath("FROM ELSEWHERE.LYH"), "C:\\Photos\\a.jpg")};
    document()->resetChanges();
    ASSERT_TRUE(QFile::rename(path, folder.filePath("moved.jpg")));

    for (const QString& each : kept) {
        SCOPED_TRACE(qPrintable(each));
        const auto earlier = document();
        openFiles({each});
        ASSERT_TRUE(processEventsUntil([&] { return document() != earlier; }));
        ASSERT_TRUE(isPictureShown());
        ASSERT_EQ(document()->imageProcessor()->layers().size(), 2);
        EXPECT_EQ(document()->imageProcessor()->layers()[0]->name(), "Sea");
        EXPECT_EQ(document()->imageProcessor()->layers()[1]->name(), "Sky");
        EXPECT_EQ(document()->originalImageName(), "a.jpg");
        EXPECT_EQ(document()->fileURL(), QUrl::fromLocalFile(each));
        EXPECT_FALSE(document()->isDocumentEdited());

        const Result<KXFileWrapper> again = document()->fileWrapper(true, false, false)();
        ASSERT_TRUE(again);
        const auto* list = again->fileNamed("Contents")->fileNamed("Info.plist");
        const QVariantMap info = KXPropertyList::fromData(list->contents())->toMap();
        EXPECT_EQ(info["Newer"], "of a later version");
        EXPECT_EQ(info["KXHistoryDict"].toMap()["Newer"], "of a later version");
    }
}

TEST_F(OpeningTest, ADamagedDocumentLeavesNothingBehind)
{
    const QString path = folder.filePath("damaged.lyh");
    QFile file(path);
    ASSERT_TRUE(file.open(QFile::WriteOnly) && file.write("somebody else's") > 0);
    file.close();
    dialogs.alertAnswers = {{.button = 0}};
    openFiles({path});
    ASSERT_TRUE(processEventsUntil([&] { return dialogs.alertAnswers.empty() && isUsable(); }));
    EXPECT_EQ(document()->fileURL(), QUrl()); // saving would overwrite it
    EXPECT_EQ(mode(), KXModeLoad);
}

// Whoever has the photograph gets it, whatever has happened to its steps.
TEST_F(OpeningTest, ShowsThePhotographWhereTheHistoryIsDamaged)
{
    open({photograph("a.jpg")});
    document()->imageProcessor()->createLayer();
    const QString kept = keep(*document(), folder.filePath("kept.lyh"), folder.filePath("a.jpg"));
    document()->resetChanges();
    const QDir levels(kept + "/Contents/History/levels");
    const QStringList names = levels.entryList(QDir::Files);
    ASSERT_FALSE(names.isEmpty());

    const QVariantMap huge{{"ID", 1e300}, {"Amount", 1e300}, {"TextureScaleMode", -1e300},
        {"Mask", QVariantMap{{"Feather", 1e300}, {"File", "../../a.tiff"}}}};
    const struct {
        const char* what;
        QByteArray state;
    } cases[] = {
        {"something else", "no list"},
        {"huge numbers and a way out",
            KXPropertyList::toData(QVariantMap{{"Layers", QVariantList{huge, huge}},
                {"ActiveLayer", 1e300}, {"Orientation", -1e300}})},
    };
    for (const auto& [what, state] : cases) {
        for (const QString& name : names)
            ASSERT_TRUE(KXFileWrapper::regularFile(state).writeToPath(levels.filePath(name)));
        const auto earlier = document();
        dialogs.alertAnswers = {{.button = 0}};
        openFiles({kept});
        ASSERT_TRUE(processEventsUntil([&] { return document() != earlier; })) << what;
        ASSERT_TRUE(isPictureShown()) << what;
        EXPECT_EQ(document()->imageProcessor()->canvasSize(), QSize(300, 200)) << what;
        EXPECT_GE(document()->imageProcessor()->layers().size(), 1) << what;
        EXPECT_EQ(document()->fileURL(), QUrl()) << what; // saving would finish it off
        EXPECT_TRUE(dialogs.alertAnswers.empty()) << what;
        EXPECT_EQ(document()->historyManager()->levelsOfHistory(), 1) << what;
        EXPECT_FALSE(document()->isDocumentEdited()) << what;
    }
}

TEST_F(OpeningTest, CancelLeadsBackToWhatWasThere)
{
    const auto cancel = [this] {
        ASSERT_TRUE(isMergeDialogShown());
        KXUIReaction(*document()).reactionMark(KXUIIdCancelHDR);
    };
    openFiles({photograph("a.jpg")});
    cancel();
    ASSERT_TRUE(processEventsUntil([&] { return mode() == KXModeLoad; }));

    open({photograph("earlier.jpg")});
    const std::weak_ptr earlier = document();
    document()->imageProcessor()->createLayer();
    dialogs.alertAnswers = {{.button = 2}}; // Don't Save
    openFiles({photograph("a.jpg")});
    cancel();
    ASSERT_TRUE(processEventsUntil([&] { return document() == earlier.lock(); }));
    ASSERT_TRUE(isPictureShown());
    EXPECT_TRUE(document()->hasChanges()) << "they would be lost without a question";
    const auto operations = childrenOf<KXButton>(window(), "operationButton");
    ASSERT_FALSE(operations.empty());
    EXPECT_TRUE(processEventsUntil([&] { return operations.front()->isEnabled(); }));

    document()->resetChanges();
    open({photograph("a.jpg")});
    EXPECT_TRUE(processEventsUntil([&] { return earlier.expired(); })) << "takes memory";
}

TEST_F(OpeningTest, KeepsThePictureUntilTheNextOneIsThere)
{
    open({photograph("a.jpg")});
    const auto withInfo = [&](const char* name, auto change) {
        const QString path
            = keep(*document(), folder.filePath(name), folder.filePath("a.jpg")) + "/Contents/";
        QVariantMap info = KXPropertyList::read(path + "Info.plist")->toMap();
        change(info);
        EXPECT_TRUE(KXPropertyList::write(info, path + "Info.plist"));
        return folder.filePath(name);
    };
    const QString withoutPath
        = withInfo("path.lyh", [](QVariantMap& info) { info.remove("KXOriginalImagePath"); });
    const QString cut = folder.filePath("cut.png");
    ASSERT_TRUE(QImage(300, 200, QImage::Format_RGB32).save(cut) && QFile::resize(cut, 100));
    const struct {
        const char* what;
        QString path;
    } cases[] = {
        {"a damaged picture", cut},
        {"a document whose photograph has gone",
            withInfo("gone.lyh",
                [](QVariantMap& info) {
                    info["KXOriginalImagePath"] = "/gone.jpg";
                    info["kKXBracketsPaths"] = QStringList{"/gone.jpg"};
                })},
        {"one that names none",
            withInfo("none.lyh",
                [](QVariantMap& info) {
                    info.remove("KXOriginalImagePath");
                    info.remove("kKXBracketsPaths");
                })},
    };
    const auto opened = document();
    for (const auto& [what, path] : cases) {
        SCOPED_TRACE(what);
        dialogs.alertAnswers = {{.button = 0}};
        openFiles({path});
        if (path == cut) {
            ASSERT_TRUE(isMergeDialogShown());
            create();
        }
        ASSERT_TRUE(processEventsUntil([&] { return dialogs.alertAnswers.empty(); }));
        ASSERT_TRUE(processEventsUntil([&] { return document() == opened; }));
        ASSERT_TRUE(isPictureShown());
        EXPECT_EQ(picture().size(), cv::Size(300, 200));
    }

    openFiles({withoutPath});
    ASSERT_TRUE(processEventsUntil([&] { return document() != opened; }));
    ASSERT_TRUE(isPictureShown());
    EXPECT_EQ(document()->originalImageName(), "a.jpg");
    open({photograph("next.jpg")});
}

TEST_F(OpeningTest, AHostGetsBackItsOwnPicture)
{
    QString handedOver;
    auto& host = KXSPluginModeManager::sharedManager();
    const auto handOver = [&](const QString& name) { // each time a temporary file
        handedOver = photograph(name);
        host.configureWithArguments(
            {handedOver, "-KXPluginMode", "-KXPhotoshopPluginOwner", "-KXPluginOriginalImageName",
                "harbor.psd", "-KXSmartObject", folder.filePath("state")});
        KXTestClock clock;
        controller.openPictureOfHost();
        clock.advance(0.5);
    };
    const auto expectPicture = [&] {
        ASSERT_TRUE(isPictureShown());
        EXPECT_EQ(document()->originalImagePath(), handedOver);
        EXPECT_EQ(document()->displayName(), "harbor.jpg");
        EXPECT_FALSE(controller.canOpenFiles({QUrl::fromLocalFile(photograph("other.jpg"))}));
        EXPECT_TRUE(RecentFiles().entries().isEmpty());
    };
    handOver("first.jpg");
    ASSERT_TRUE(isMergeDialogShown());
    create();
    expectPicture();

    document()->imageProcessor()->createLayer()->setName("Sky");
    ASSERT_TRUE(processEventsUntil([&] { return document()->hasChanges(); }));
    dialogs.alertAnswers = {{.button = 0}}; // the picture stays
    controller.quit();
    EXPECT_TRUE(processEventsUntil([&] { return dialogs.alertAnswers.empty(); }));

    for (const char* next : {"second.jpg", "third.jpg"}) {
        waitForBackgroundBlocks(); // until the photograph is copied
        const auto state = document()->fileWrapper(false, false, true)();
        const auto* history = state->fileNamed("Contents")->fileNamed("History");
        EXPECT_EQ(history->fileNamed("resources")->names(), QStringList()) << "the host has it";
        ASSERT_TRUE(host.storeSmartPressetData(state->serializedRepresentation()));
        controller.closeAllDocuments();
        QFile::remove(handedOver);
        handOver(next);
        expectPicture();
        EXPECT_EQ(document()->imageProcessor()->layers().back()->name(), "Sky");
    }
    host.configureWithArguments({});
}

TEST_F(OpeningTest, FilesWaitForTheAnswerToAQuestion)
{
    QDialog question(window());
    question.open();
    KXTestClock clock;
    controller.openFiles({photograph("a.jpg")});
    clock.advance(5);
    EXPECT_TRUE(isUsable());
    question.close();
    clock.advance(0.5);
    EXPECT_FALSE(isUsable()); // the file is looked at
}

TEST_F(OpeningTest, FilesThatComeWhileItEndsCallTheEndOff)
{
    open({photograph("edited.jpg")});
    const auto edited = document();
    edited->imageProcessor()->createLayer();
    const QString next = photograph("next.jpg");
    const KXAlertAnswer cancel{.button = 1}, dontSave{.button = 2}, ok{.button = 0};
    const struct {
        const char* what;
        QString path;
        std::deque<KXAlertAnswer> answers;
        bool isWriting = false;
    } cases[] = {
        {"a photograph in place of the edited one", next, {dontSave}},
        {"a photograph, asked for itself", next, {cancel, dontSave}},
        {"a photograph before the question", next, {dontSave}, true},
        {"a photograph that has gone", "/nowhere/a.jpg", {dontSave, ok}},
        {"a look that has gone", "/nowhere/a." + KXPresetConstants::presetFileExtension(),
            {dontSave, ok}},
    };
    for (const auto& [what, path, answers, isWriting] : cases) {
        SCOPED_TRACE(what);
        dialogs.alertAnswers = answers;
        auto work = isWriting ? KXProgress::progressHold(window(), "Saving...") : nullptr;
        QEventLoop program;
        callLater(0, [&, came = path] {
            controller.quit();
            controller.openFiles({came});
            work = nullptr;
        });
        callLater(0.2, [&] { program.exit(1); });
        ASSERT_EQ(program.exec(), 1) << "it ended by itself";
        if (path == next) {
            ASSERT_TRUE(isMergeDialogShown());
            KXUIReaction(*document()).reactionMark(KXUIIdCancelHDR);
        }
        ASSERT_TRUE(processEventsUntil([&] { return dialogs.alertAnswers.empty(); }));
        ASSERT_TRUE(processEventsUntil([&] { return document() == edited && isUsable(); }));
        EXPECT_TRUE(processEventsUntil([&] { return edited->hasChanges(); })) << "they are lost";
    }
}

TEST_F(OpeningTest, AnOvertakenLoadTakesNothingFromTheNewerOne)
{
    openFiles({photograph("a.jpg")});
    ASSERT_TRUE(isMergeDialogShown());
    int cancelled = 0;
    KXDocument::Processor earlier; // goes on reading
    KXObservers observers;
    observers.add(KXDocumentNotification::loadStarted, document(), [&] {
        observers.remove(KXDocumentNotification::loadStarted);
        const auto overtake = [&] {
            earlier = document()->imageProcessor();
            document()->setImageProcessor(nullptr);
            document()->load();
        };
        // Stands in the queue before the load can answer; a timer may come after that.
        QMetaObject::invokeMethod(qApp, overtake, Qt::QueuedConnection);
    });
    observers.add(KXDocumentNotification::loadCancelled, document(), [&] { ++cancelled; });
    create();
    ASSERT_TRUE(isPictureShown());
    EXPECT_TRUE(processEventsUntil([&] { return cancelled == 1; })); // may take longer
    EXPECT_TRUE(document()->documentLoaded());
}
