#include "../opening/OpeningTest.h"

#include "commands/KXUIReaction.h"
#include "defaults/KXUserDefaults.h"
#include "files/KXFileWrapper.h"
#include "files/urls.h"
#include "hosts/KXSPluginModeManager.h"
#include "largestDifference.h"
#include "loadedPicture.h"
#include "negative.h"

#include <QTest>

namespace {

// A host program that has handed over a picture.
class GivingBackTest : public OpeningTest {
protected:
    ~GivingBackTest() override { host.configureWithArguments({}); }

    void start(const QStringList& arguments)
    {
        host.configureWithArguments(arguments + QStringList{"-KXPluginMode"});
        KXTestClock clock;
        controller.openPictureOfHost();
        clock.advance(0.5);
    }
    void edit(const QStringList& arguments)
    {
        start(arguments);
        ASSERT_TRUE(processEventsUntil([this] { return document() != nullptr; }));
        ASSERT_TRUE(isMergeDialogShown());
        create();
        ASSERT_TRUE(isPictureShown());
        document()->imageProcessor()->createLayer()->setName("Sky");
        ASSERT_TRUE(processEventsUntil([&] { return document()->hasChanges(); }));
    }
    void apply() { KXUIReaction(*document()).reactionMark(KXUIIdPluginApply); }

    // What the host reads, as soon as that is something.
    std::string answerTo(const std::function<void()>& act)
    {
        std::string text;
        testing::internal::CaptureStdout();
        act();
        processEventsUntil([&] {
            text += testing::internal::GetCapturedStdout();
            testing::internal::CaptureStdout();
            return !text.empty();
        });
        return text + testing::internal::GetCapturedStdout();
    }
    std::string answerToApply()
    {
        return answerTo([this] { apply(); });
    }
    void expectFailure(const char* reason)
    {
        const size_t before = dialogs.alerts.size();
        dialogs.alertAnswers = {{}};
        testing::internal::CaptureStdout();
        apply();
        const bool isTold
            = processEventsUntil([&] { return dialogs.alerts.size() > before && isUsable(); });
        EXPECT_EQ(testing::internal::GetCapturedStdout(), "");
        ASSERT_TRUE(isTold);
        EXPECT_TRUE(dialogs.alerts.back().informativeText.contains(reason))
            << dialogs.alerts.back().informativeText.toStdString();
    }

    QString fileWith(const QString& name, const QByteArray& content)
    {
        QFile file(folder.filePath(name));
        EXPECT_TRUE(file.open(QFile::WriteOnly));
        file.write(content);
        return file.fileName();
    }
    QString cameraFile()
    {
        return fileWith("a.dng", tiffBytes(negative::entries(60, 50), QByteArray(60 * 50 * 2, 9)));
    }
    static QByteArray contentOf(const QString& path)
    {
        QFile file(path);
        EXPECT_TRUE(file.open(QFile::ReadOnly)) << path.toStdString();
        return file.readAll();
    }
    static QString base64(const QString& text) { return text.toUtf8().toBase64(); }

    KXSPluginModeManager& host = KXSPluginModeManager::sharedManager();
};

// Colors like Adobe RGB in a file of its own.
ColorProfile::Ref ownProfile()
{
    QByteArray icc = ColorProfile::withCode(2)->icc();
    icc[25] = char(icc[25] + 1); // the year
    return ColorProfile::exactlyFromICC(icc);
}

}

TEST_F(GivingBackTest, ThePictureHasItsOwnFormatColorsAndDepth)
{
    const struct {
        const char *name, *type;
        int depth, compression;
        int tolerance; // in steps of 8 bits
    } cases[] = {
        {"a.jpg", "public.jpeg", 8, 1, 12},
        {"b.tif", "public.tiff", 8, 5, 1},
        {"c.tif", "public.tiff", 16, 8, 1},
    };
    for (const auto& [name, type, depth, compression, tolerance] : cases) {
        SCOPED_TRACE(name);
        const QString path = photograph(name);
        const auto scene = KXImage::fromImage(QImage(photograph("scene.jpg")));
        ASSERT_EQ(
            KXImageUtils::writeImage(
                std::make_shared<KXImage>(scene->converted(2, 16)->pixels(), ownProfile()), path,
                type, {{"Depth", depth}, {"{TIFF}", QVariantMap{{"Compression", compression}}}},
                {{"{TIFF}", QVariantMap{{"Copyright", "Ann"}}}}),
            QString());
        const QVariantMap before = KXImageUtils::imagePropertiesAtPath(path);
        edit({path});
        const KXImage shown(picture(), ColorProfile::working());
        EXPECT_EQ(answerToApply(), "Apply\n");

        EXPECT_EQ(KXImageUtils::imagePropertiesAtPath(path), before);
        EXPECT_EQ(KXImageUtils::colorProfileAtPath(path)->icc(), ownProfile()->icc());
        cv::Mat result;
        const auto reread = loadedPicture({urlOfPath(path)});
        reread->render(
            {.depth = 16}, [&](const RenderAnswer& answer) { result = answer.image->pixels(); });
        ASSERT_TRUE(processEventsUntil([&] { return !result.empty(); }));
        EXPECT_LE(
            largestDifference(KXImage(result, ColorProfile::working()).CGImage(), shown.CGImage()),
            tolerance);
        controller.closeAllDocuments();
    }
}

TEST_F(GivingBackTest, AFailureLeavesFileAndWorkAsTheyAre)
{
    const QString path = photograph("a.tif"), results = folder.filePath("results");
    edit({path, "-KXResPath", base64(results + "/a.tif")});
    expectFailure("results");
    QDir().mkpath(results);
    EXPECT_EQ(answerToApply(), "Apply\n");
    EXPECT_EQ(KXImageUtils::colorDepthAtPath(results + "/a.tif"), 32);
    controller.closeAllDocuments();

    edit({path, "-KXResPath", "damaged"});
    expectFailure("doesn't say where it belongs");
    controller.closeAllDocuments();

    const TiffEntries inks{{256, {TiffEntry::Word, {60}}}, {257, {TiffEntry::Word, {50}}},
        {258, {TiffEntry::Word, {8, 8, 8, 8}}}, {259, {TiffEntry::Word, {1}}},
        {262, {TiffEntry::Word, {5}}}, {277, {TiffEntry::Word, {4}}},
        {278, {TiffEntry::Word, {50}}}};
    for (const QString& kept :
        {cameraFile(), fileWith("inks.tif", tiffBytes(inks, QByteArray(60 * 50 * 4, 9)))}) {
        const QByteArray before = contentOf(kept);
        edit({kept});
        expectFailure("can't write files like");
        EXPECT_EQ(contentOf(kept), before);
        controller.closeAllDocuments();
    }
}

TEST_F(GivingBackTest, ACameraFileKeepsAllColorsWhereTheyFindRoom)
{
    const struct {
        const char *name, *colors;
    } cases[] = {{"a.tiff", "Rec. 2020"}, {"a.jpg", "sRGB"}};
    for (const auto& [name, colors] : cases) {
        const QString result = folder.filePath(name);
        edit({cameraFile(), "-KXResPath", base64(result)});
        EXPECT_EQ(answerToApply(), "Apply\n");
        const QVariantMap properties = KXImageUtils::imagePropertiesAtPath(result);
        EXPECT_TRUE(properties["ProfileName"].toString().startsWith(colors)) << name;
        controller.closeAllDocuments();
    }
}

TEST_F(GivingBackTest, TheHostMayRemoveThePhotographBefore)
{
    const QString path = photograph("a.jpg"), result = folder.filePath("result.jpg");
    edit({path, "-KXResPath", base64(result)});
    QFile::remove(path);
    EXPECT_EQ(answerToApply(), "Apply\n");
    EXPECT_TRUE(QFile::exists(result));
}

TEST_F(GivingBackTest, TheEditingStateFollowsThePicture)
{
    const QString state = folder.filePath("state"), result = folder.filePath("results/a.jpg");
    edit({photograph("a.jpg"), "-KXResPath", base64(result), "-KXPhotoshopPluginOwner",
        "-KXSmartObject", state});
    expectFailure("results");
    EXPECT_FALSE(QFile::exists(state)) << "it would not fit the host's picture";

    QDir().mkpath(folder.filePath("results"));
    bool isWhole = false; // when the window is free again
    KXObservers observers;
    observers.add(
        KXProgressEndProgressForWindow, window(), [&] { isWhole = QFile::exists(state); });
    EXPECT_EQ(answerToApply(), "Apply\n");
    EXPECT_TRUE(isWhole);
    EXPECT_TRUE(QFile::exists(result));
    EXPECT_TRUE(KXFileWrapper::fromSerializedRepresentation(contentOf(state)));
}

TEST_F(GivingBackTest, ExposuresAreMergedWithoutAQuestion)
{
    KXHDRSettings{.alignment = false, .ghostAmount = 2, .ghostRefImageIdx = 0}.store();
    const QString result = folder.filePath("merged.tiff");
    const QStringList exposures{
        photograph("a.jpg", 2), photograph("b.jpg", -2), photograph("c.jpg", 0)};
    QString list;
    for (const QString& path : exposures)
        list += QString::number(path.toUtf8().size()) + ':' + path;
    const QStringList arguments{
        "-KXHDRBracket", base64(list), "-KXResPath", base64(result), "-KXProcessAutomatically"};
    EXPECT_EQ(answerTo([&] { start(arguments); }), "Apply\n");
    const QStringList darkestFirst{exposures[1], exposures[2], exposures[0]};
    EXPECT_EQ(document()->sourcePaths(), darkestFirst);
    const auto settings = document()->hdrSettings();
    EXPECT_FALSE(settings->alignment) << "as in the last merge";
    EXPECT_EQ(settings->ghostAmount, 1) << "that was for another scene";
    EXPECT_EQ(settings->ghostRefImageIdx, 1);
    EXPECT_EQ(KXImageUtils::imagePropertiesAtPath(result)["{TIFF}"].toMap()["Compression"], 1);
}

TEST_F(GivingBackTest, QuittingWaitsForTheFile)
{
    edit({photograph("a.jpg")});
    const auto applyAndQuit = [this] {
        apply();
        controller.quit();
    };
    EXPECT_EQ(answerTo(applyAndQuit), "Apply\n");
    bool isLater = false;
    callLater(0.1, [&] { isLater = true; });
    EXPECT_TRUE(processEventsUntil([&] { return isLater; }));
    EXPECT_TRUE(dialogs.alerts.empty()) << "nothing is left to ask";
}

TEST_F(GivingBackTest, ClosingTheWindowAsksForTheChanges)
{
    const QString path = photograph("a.jpg");
    const QByteArray before = contentOf(path);
    edit({path});
    dialogs.alertAnswers = {{.button = 0}};
    EXPECT_EQ(answerTo([this] { window()->close(); }), "Apply\n");
    EXPECT_NE(contentOf(path), before);
}

TEST_F(GivingBackTest, CloseIsCancel)
{
    const auto close = [this] { controller.closeDocument(); };
    const QString path = photograph("a.jpg");
    const QByteArray before = contentOf(path);
    edit({path});
    dialogs.alertAnswers = {{.button = 1}}; // No
    close();
    ASSERT_TRUE(processEventsUntil([&] { return dialogs.alertAnswers.empty(); }));
    processTurns();
    EXPECT_TRUE(document()->hasChanges()) << "the picture stays";
    dialogs.alertAnswers = {{.button = 0}};
    EXPECT_EQ(answerTo(close), "Cancel\n");
    EXPECT_EQ(contentOf(path), before);
}

TEST_F(GivingBackTest, KeepsADocumentWhileTheHostWaits)
{
    KXUserDefaults::standardUserDefaults().setObject(true, "KXSaveWarningWasShowKey");
    host.configureWithArguments({"-KXPluginMode"});
    controller.closeAllDocuments();
    KXWindowController::endSharedWindowController(); // the next window has the menu for a host
    controller.openUntitledDocumentAndDisplay();
    const QString path = photograph("a.jpg"), kept = folder.filePath("kept.lyh");
    edit({path, "-KXPluginOriginalImageName", "Holiday"});
    EXPECT_TRUE(document()->folderOfPhotograph().isEmpty()) << "the file is a temporary one";
    window()->activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(window()));
    const auto save = [&] {
        QTest::keyClick(window()->windowHandle(), Qt::Key_S, Qt::ControlModifier);
        ASSERT_FALSE(isUsable());
        for (const KXUIMark mark : {KXUIIdPluginApply, KXUIIdPluginCancel})
            KXUIReaction(*document()).reactionMark(mark); // would end the program too early
        EXPECT_TRUE(processEventsUntil([&] { return isUsable(); }));
        EXPECT_TRUE(QFile::exists(kept));
    };
    dialogs.panelAnswers = {{kept}};
    save();
    document()->imageProcessor()->rotateFlip(Turn::FlipHorizontal);
    const cv::Mat shown = picture();
    save(); // without a question

    dialogs.alertAnswers = {{.button = 0}};
    EXPECT_EQ(answerTo([this] { window()->close(); }), "Apply\n") << "the host has no changes yet";

    controller.closeAllDocuments();
    host.configureWithArguments({});
    openFiles({kept});
    ASSERT_TRUE(processEventsUntil([this] { return document() != nullptr; }));
    ASSERT_TRUE(isPictureShown());
    EXPECT_EQ(document()->imageProcessor()->layers().size(), 2);
    EXPECT_LT(cv::norm(picture(), shown, cv::NORM_INF), 256)
        << "not made of the host's new picture";
}
