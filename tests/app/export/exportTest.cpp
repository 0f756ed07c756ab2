#include "../opening/OpeningTest.h"

#include "defaults/KXUserDefaults.h"
#include "export/exporting.h"
#include "picturefiles/PictureFile.h"

// As another program sees the file: what the screen shows, to a step of 8 bits.
TEST_F(OpeningTest, ExportsWhatTheScreenShows)
{
    open({photograph("a.tif")});
    const auto processor = document()->imageProcessor();
    processor->rotateFlip(Turn::Left);
    cv::Mat shown;
    processor->render({.colorSpace = 1, .depth = 8}, [&](const RenderAnswer& answer) {
        shown = answer.image->imageByApplyingOrientation(processor->orientation())->pixels();
    });
    ASSERT_TRUE(processEventsUntil([&] { return !shown.empty(); }));

    const struct {
        const char *type, *name, *colorSpace;
        int elementType;
        double mean;
    } cases[] = {
        {"public.jpeg", "a.jpg", "sRGB", CV_8UC3, 3},
        {"public.jpeg-2000", "a.jp2", "Adobe RGB", CV_16UC3, 3},
        {"public.png", "a.png", "sRGB", CV_8UC3, 0.01},
        {"public.png", "b.png", "Adobe RGB", CV_8UC3, 0.5},
        {"public.tiff", "a.tiff", "ProPhoto RGB", CV_16UC3, 0.01},
        {"com.adobe.photoshop-image", "a.psd", "Adobe RGB", CV_8UC3, 0.5},
    };
    auto& defaults = KXUserDefaults::standardUserDefaults();
    for (const char* key : {"kPreviousExportDimensionTypeKey", "kPreviousExportSharpenLevelKey"})
        defaults.setObject({}, key); // as large and as sharp as it is
    defaults.setObject(1.0, "kPreviousExportQualityKey");
    for (const auto& [type, name, colorSpace, elementType, mean] : cases) {
        defaults.setObject(type, "PreviousExportImageTypeKey");
        defaults.setObject(colorSpace, "kPreviousExportColorSpaceKey");
        const QString path = folder.filePath(name);
        dialogs.panelAnswers = {{path}};
        exportToImage(document());
        ASSERT_TRUE(processEventsUntil([&] { return QFileInfo::exists(path) && isUsable(); }));

        const Result<PictureFile> file = readPictureFile(path);
        ASSERT_TRUE(file) << name;
        EXPECT_EQ(file->pixels.type(), elementType) << name;
        EXPECT_EQ(file->info.orientation, 1) << name;
        ASSERT_EQ(file->info.size, QSize(200, 300)) << name;
        const auto seen = KXImage(file->pixels, file->profile).converted(1, 8)->pixels();
        EXPECT_LE(cv::norm(seen, shown, cv::NORM_L1) / double(3 * shown.total()), mean) << name;
    }
}

TEST_F(OpeningTest, CancelFreesTheWindowAtOnceAndOnlyAFinishedExportIsNews)
{
    open({photograph("a.tif", 0, {2400, 1600})}); // large enough to be still at work
    KXUserDefaults::standardUserDefaults().setObject("public.jpeg", "PreviousExportImageTypeKey");
    QStringList exported;
    KXObservers observers;
    observers.add(KXDocumentNotification::hasNews, document(),
        [&](const QString& text) { exported << text; });
    const auto exportTo = [&](const QString& name) {
        dialogs.panelAnswers = {{folder.filePath(name)}};
        exportToImage(document());
        ASSERT_TRUE(processEventsUntil([&] { return !isUsable(); }));
    };

    exportTo("cancelled.jpg");
    window()->findChild<QAbstractButton*>("cancelButton")->click();
    EXPECT_TRUE(isUsable());

    exportTo("b.jpg");
    EXPECT_TRUE(processEventsUntil([&] { return !exported.isEmpty(); }));
    EXPECT_EQ(exported, QStringList("Exported “b.jpg”"));
    EXPECT_FALSE(QFileInfo::exists(folder.filePath("cancelled.jpg")));
    EXPECT_TRUE(dialogs.alerts.empty());
}
