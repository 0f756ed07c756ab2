#include "keptPicture.h"
#include "layers/KXMask.h"

#include <QTemporaryDir>

static void writePicture(const QString& path, QColor left, QColor right)
{
    QImage image(200, 150, QImage::Format_RGB32);
    for (int x = 0; x < image.width(); ++x)
        for (int y = 0; y < image.height(); ++y)
            image.setPixelColor(x, y, x + y < 170 ? left : right);
    EXPECT_TRUE(image.save(path));
}

// Everything that a picture can consist of looks the same when its document is opened again, at
// each of its steps.
TEST(openedDocument, LooksAsItDid)
{
    const QTemporaryDir folder;
    const QString original = folder.filePath("a.png"), clouds = folder.filePath("clouds.png");
    writePicture(original, {200, 90, 30}, {20, 60, 180});
    writePicture(clouds, {250, 250, 250}, {90, 120, 160});

    const KeptPicture kept(original);
    const auto& history = kept.history;
    const auto& processor = kept.processor;
    const KXLayer::Ref picture = processor->activeLayer();
    const auto filter = processor->effectsProvider()->makeAdjustmentLayerWithIdentifier(
        "HDRBasicAdjustmentLayer", picture);
    ASSERT_TRUE(filter);
    picture->addLayer(filter);
    filter->effects().front()->parameterWithIdentifier("Exposure")->setValue(60);
    filter->createMaskAndFillWith(0.5, true);

    const auto layer = processor->createImageLayerAtIndex(1);
    bool isSet = false;
    layer->setTextureFromURL(QUrl::fromLocalFile(clouds), [&](bool ok, int) { isSet = ok; });
    ASSERT_TRUE(processEventsUntil([&] { return isSet; }));
    layer->setAmount(0.4);
    QFile::remove(clouds);

    HWNCropDescription crop = HWNCropDescription::descriptionForImageSize({200, 150});
    crop.setCropRect({40, 30, 100, 80});
    crop.setRotation(0.1);
    processor->setCropDescription(crop);

    const KeptPicture reopened(original, kept);
    const auto& opened = reopened.history;
    EXPECT_EQ(reopened.processor->initialLayer(), reopened.photograph);
    ASSERT_EQ(opened->levelsOfHistory(), history->levelsOfHistory());
    for (qint64 level = history->levelsOfHistory() - 1; level >= 0; --level) {
        history->setCurrentLevelOfHistory(level);
        opened->setCurrentLevelOfHistory(level);
        const cv::Mat before = kept.render(), after = reopened.render();
        ASSERT_EQ(before.size(), after.size());
        EXPECT_LT(cv::norm(before, after, cv::NORM_INF), 1e-3)
            << history->actionNameOfLevel(level).toStdString();
    }
}
