#include "BatchTest.h"

#include "batch/KXLyrVeltrixBatchProcessingController.h"
#include "document/KXExportService.h"
#include "export/KXExportHelper.h"
#include "picturefiles/PictureFile.h"
#include "processor/KXPresetHelpers.h"

namespace {

struct BatchRunTest : BatchTest {
    KXLyrVeltrixBatchProcessingController run;
    QStringList made, failed; // names of sources
    std::optional<size_t> unprocessed;

    BatchRunTest()
    {
        run.order.options.chooseFolder = true;
        run.order.options.outputFolderPath = folder.filePath("new");
        run.imageEndProcessBlock = [this](const BatchItem& item, const Result<>& done) {
            (done ? made : failed) << item.source().fileName();
        };
        run.completionHandler
            = [this](const std::vector<BatchItem>& rest) { unprocessed = rest.size(); };
    }

    void process(const std::vector<QList<QUrl>>& items)
    {
        for (const QList<QUrl>& urls : items)
            run.items.push_back({urls});
        run.processImages();
    }
    bool waitForEnd()
    {
        return processEventsUntil([&] { return unprocessed.has_value(); });
    }
    QStringList newFiles() const
    {
        return QDir(folder.filePath("new"))
            .entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot);
    }
};

}

// Whatever runs beside it.
TEST_F(BatchRunTest, MakesWhatTheEditorExports)
{
    const QList<QUrl> set = bracket("a", 0);
    const auto look = KXPresetService::allPresets().front();
    BatchSettings& settings = run.order.settings;
    settings.presetUUID = look->uuid();
    settings.presetAmount = 0.7;
    settings.sharpeningLevel = 2;
    run.order.options.saveType = "public.tiff";
    run.order.options.colorSpaceType = 1;
    run.order.options.sizeToFitType = 1;
    run.order.options.longEdge = 240;
    run.order.mapsTone = true;
    process({set, {set[1]}, bracket("b", 100)});
    ASSERT_TRUE(waitForEnd());
    ASSERT_EQ(newFiles(), (QStringList{"a2 2.tiff", "a2.tiff", "b2.tiff"}));

    const struct {
        const char* file;
        QList<QUrl> urls;
    } cases[] = {{"a2.tiff", set}, {"a2 2.tiff", {set[1]}}};
    for (const auto& [file, urls] : cases) {
        open(pathsArray(urls));
        const auto picture = document()->imageProcessor();
        KXPresetHelpers::installLayersCreatedWithPreset(look, picture);
        picture->activeLayer()->setEffectsAmount(0.7);
        const auto copy = picture->makeCopy();
        copy->createSharpenLayerWithLevel(2, int(copy->layers().size()));
        KXImage::Ref exported;
        document()->exportService().generateImageForExport(
            {.newSize = {240, 160}, .colorSpace = 2, .depth = 8, .processor = copy},
            [&](const auto& image) { exported = *image; });
        ASSERT_TRUE(processEventsUntil([&] { return exported && isUsable(); }));

        const auto written = readPictureFile(folder.filePath(QString("new/") + file));
        ASSERT_TRUE(written);
        ASSERT_EQ(written->info.size, QSize(240, 160));
        EXPECT_EQ(cv::norm(written->pixels, exported->pixels(), cv::NORM_INF), 0) << file;
        controller.closeAllDocuments();
        controller.openUntitledDocumentAndDisplay();
    }
}

TEST_F(BatchRunTest, ADamagedFileStopsNothing)
{
    run.order.settings.resolution = 72;
    process({{damaged("a.jpg")}, {exposure("b.jpg", 0, 0)}, {exposure("c.jpg", 0, 9)}});
    ASSERT_TRUE(waitForEnd());
    made.sort();
    EXPECT_EQ(made, (QStringList{"b.jpg", "c.jpg"}));
    EXPECT_EQ(failed, QStringList("a.jpg"));
    EXPECT_EQ(unprocessed, 0u);
    EXPECT_EQ(newFiles(), made);

    const QVariantMap properties
        = KXImageUtils::imagePropertiesAtPath(folder.filePath("new/b.jpg"));
    EXPECT_EQ(properties["DPIWidth"].toDouble(), 72);
    EXPECT_EQ(properties["{Exif}"].toMap()["FNumber"].toDouble(), 8);
}

TEST_F(BatchRunTest, AFolderThatCannotBeMadeIsTold)
{
    run.order.options.outputFolderPath = photograph("file.jpg") + "/folder";
    process({{exposure("a.jpg", 0, 0)}});
    ASSERT_TRUE(waitForEnd());
    EXPECT_EQ(failed, QStringList("a.jpg"));
}

TEST_F(BatchRunTest, CancelEndsItAtOnceAndLeavesOnlyWholeFiles)
{
    std::vector<QList<QUrl>> items;
    for (int i = 0; i < 12; ++i)
        items.push_back({exposure(QString("%1.jpg").arg(i), 0, 10 * i, {900, 600})});
    process(items);
    ASSERT_TRUE(processEventsUntil([&] { return !made.isEmpty(); }));
    run.cancelProcessing();
    ASSERT_TRUE(unprocessed.has_value());
    EXPECT_EQ(size_t(made.size()) + *unprocessed, 12u);

    const qsizetype reported = made.size();
    waitForBackgroundBlocks();
    QCoreApplication::processEvents();
    EXPECT_EQ(made.size(), reported) << "nobody hears of a cancelled run";
    for (const QString& name : newFiles())
        EXPECT_TRUE(readPictureFile(folder.filePath("new/" + name))) << name.toStdString();
}

TEST_F(BatchRunTest, StopFinishesWhatHasBegun)
{
    std::vector<QList<QUrl>> items;
    for (int i = 0; i < 20; ++i)
        items.push_back({exposure(QString("%1.jpg").arg(i), 0, 10 * i)});
    run.imageStartProcessBlock = [&](const BatchItem&) { run.stopProcessing(); };
    process(items);
    ASSERT_TRUE(waitForEnd());
    EXPECT_EQ(made.size(), 1);
    EXPECT_EQ(unprocessed, 19u);
    EXPECT_EQ(newFiles().size(), 1);
}
