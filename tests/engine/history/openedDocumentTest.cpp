#include "keptPicture.h"
#include "layers/KXMask.h"
#include "retouch/exchangedPicture.h"
#include "retouch/resultLayer.h"

#include <QTemporaryDir>

#include <exiv2/exiv2.hpp>

static void writePicture(const QString& path, QColor left, QColor right)
{
    QImage image(200, 150, QImage::Format_RGB32);
    for (int x = 0; x < image.width(); ++x)
        for (int y = 0; y < image.height(); ++y)
            image.setPixelColor(x, y, x + y < 170 ? left : right);
    EXPECT_TRUE(image.save(path));
}

// The present state as a document would keep it.
static QVariantMap storedState(const KeptPicture& kept)
{
    const QVariantMap steps = *kept.history->storingOfHistory(false)();
    const QString file = steps["levels"].toList().front().toMap()["state"].toString();
    return KXPropertyList::read(kept.history->storedHistoryPath() + "/levels/" + file)->toMap();
}

static QVariantMap storedFilter(const QVariantMap& state)
{
    const QVariantMap layer = state["Layers"].toList().front().toMap();
    return layer["Sublayers"].toMap()["AdjustmentLayers"].toList().back().toMap();
}

TEST(openedDocument, KeepsWhatOnlyALaterVersionKnows)
{
    const QTemporaryDir folder;
    const QString original = folder.filePath("a.png");
    writePicture(original, {200, 90, 30}, {20, 60, 180});
    const KeptPicture kept(original);
    kept.processor->activeLayer()->addLayer(
        kept.processor->effectsProvider()->makeAdjustmentLayerWithIdentifier(
            "GlowAdjustmentLayer", kept.processor->activeLayer()));

    const QString mask = "newer.tiff", effect = "NewerEffect";
    const auto writeAsLaterVersion = [&](const QString& history) {
        const QString levels = history + "/levels/", masks = history + "/masks/";
        for (const QString& level : QDir(levels).entryList(QDir::Files)) {
            QByteArray list = KXPropertyList::toData(*KXPropertyList::read(levels + level));
            list.replace("<key>Effects</key>",
                "<key>NewerMask</key><string>newer.tiff</string><key>Effects</key>");
            list.replace("<string>VQRLGlowEffect</string>", "<string>NewerEffect</string>");
            ASSERT_TRUE(KXFileWrapper::regularFile(list).writeToPath(levels + level));
        }
        ASSERT_TRUE(
            QDir().mkpath(masks) && KXFileWrapper::regularFile("depth").writeToPath(masks + mask));
    };
    const KeptPicture opened(original, kept, true, writeAsLaterVersion);
    const auto filter = opened.processor->activeLayer()->subLayers().back();
    const auto hasAll = [&](const QVariantMap& state) {
        const QVariantMap stored = storedFilter(state);
        return stored["NewerMask"] == mask
            && stored["Effects"].toList().front().toMap()["Identifier"] == effect
            && QFile::exists(opened.history->storedHistoryPath() + "/masks/" + mask);
    };
    filter->setAmount(0.5);
    EXPECT_TRUE(hasAll(storedState(opened)));
    opened.history->closeStep();
    ASSERT_TRUE(filter->canReset());
    filter->resetAll();
    EXPECT_FALSE(hasAll(storedState(opened))) << "it is a new filter";
    opened.history->undo();
    EXPECT_TRUE(hasAll(storedState(opened)));
    EXPECT_TRUE(hasAll(storedState(KeptPicture(original, opened))));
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

static void setLens(const KXLayer::Ref& layer, const QMap<QString, double>& values)
{
    for (const auto& effect : layer->developLayer()->effects())
        if (effect->parameterWithIdentifier("Vertical"))
            effect->setValues(values, {});
}

static double difference(const cv::Mat& a, const cv::Mat& b)
{
    return a.size() == b.size() ? cv::norm(a, b, cv::NORM_INF) : 1;
}

// Lens and perspective work on what tools and other programs made as on the photograph, also when
// it is turned later and opened again.
TEST(openedDocument, KeepsPerspectiveOfTurnedPictures)
{
    const QTemporaryDir folder;
    const QString original = folder.filePath("a.jpg"), exchanged = folder.filePath("a.tif");
    using Keep = std::function<Result<KXLayer::Ref>(
        const PictureState::Ref& picture, const QString& texture)>;
    const Keep ways[] = {
        [](const auto& picture, const QString& texture) {
            return layerWithPicture(*finishedPicture(picture), texture);
        },
        [&](const auto& picture, const QString& texture) {
            EXPECT_TRUE(writeFinishedPicture(picture, exchanged));
            return layerWithChangedPicture(exchanged, *picture, texture);
        },
    };
    for (int orientation = 1; orientation <= 8; ++orientation) {
        writePicture(original, {200, 90, 30}, {20, 60, 180});
        const auto file = Exiv2::ImageFactory::open(original.toStdString());
        file->exifData()["Exif.Image.Orientation"] = uint16_t(orientation);
        file->writeMetadata();
        for (const Keep& keep : ways) {
            const KeptPicture kept(original);
            const auto& processor = kept.processor;
            ASSERT_EQ(processor->orientation(), orientation);
            const auto layer
                = *keep(processor->snapshot(), kept.history->newTexturePathWithExtension("tif"));

            setLens(kept.photograph, {{"Vertical", 50}, {"Rotate", 5}, {"Scale", 150}});
            const cv::Mat photograph = kept.render();
            setLens(kept.photograph, {{"Vertical", 0}, {"Rotate", 0}, {"Scale", 100}});
            processor->addLayer(layer, 1);
            setLens(layer, {{"Vertical", 50}, {"Rotate", 5}, {"Scale", 150}});
            EXPECT_LT(difference(kept.render(), photograph), 0.01) << orientation;

            setLens(layer, {{"Horizontal", -40}, {"OffsetX", 10}});
            const cv::Mat before = kept.render();
            EXPECT_LT(difference(KeptPicture(original, kept).render(), before), 1e-3)
                << orientation;
            for (const Turn turn : {Turn::Left, Turn::FlipHorizontal}) {
                processor->rotateFlip(turn);
                EXPECT_LT(difference(kept.render(), before), 1e-3) << orientation;
            }
            EXPECT_LT(difference(KeptPicture(original, kept).render(), before), 1e-3)
                << orientation << ", turned";
        }
    }
}

// They left the values of Transform alone when the picture was turned.
static void writeAsEarlierVersion(const QVariantList& levels, const QString& history)
{
    QVariantMap filters; // by the picture of their layer
    for (const QVariant& level : levels) {
        const QString path = history + "/levels/" + level.toMap()["state"].toString();
        QVariantMap state = KXPropertyList::read(path)->toMap();
        QVariantList layers;
        for (const QVariant& entry : state["Layers"].toList()) {
            QVariantMap layer = entry.toMap();
            const QString texture = layer["Texture"].toString();
            if (!filters.contains(texture))
                filters[texture] = layer["Sublayers"];
            layer["Sublayers"] = filters[texture];
            layers << layer;
        }
        state["Layers"] = layers;
        state.remove("TransformedAsSeen");
        ASSERT_TRUE(KXPropertyList::write(state, path));
    }
}

TEST(openedDocument, KeepsPerspectiveOfPicturesThatEarlierVersionsTurned)
{
    const QTemporaryDir folder;
    const QString original = folder.filePath("a.png");
    writePicture(original, {200, 90, 30}, {20, 60, 180});
    const KeptPicture kept(original);
    for (const Turn turn : {Turn::Left, Turn::FlipHorizontal}) {
        const auto layer = *layerWithPicture(*finishedPicture(kept.processor->snapshot()),
            kept.history->newTexturePathWithExtension("tif"));
        setLens(layer, {{"Vertical", 50}, {"Rotate", 5}, {"OffsetX", 10}, {"Scale", 150}});
        layer->setAmount(0.6);
        kept.processor->addLayer(layer, int(kept.processor->layers().size()));
        kept.history->closeStep();
        kept.processor->rotateFlip(turn);
    }
    const QVariantList levels = (*kept.history->storingOfHistory(true)())["levels"].toList();
    ASSERT_EQ(levels.size(), 5);
    const cv::Mat last = kept.render();

    const KeptPicture opened(original, kept, true,
        [&](const QString& history) { writeAsEarlierVersion(levels, history); });
    const KeptPicture onlyLast(original, opened, false);
    EXPECT_LT(difference(onlyLast.render(), last), 1e-3) << "kept without its history";
    opened.history->setCurrentLevelOfHistory(3);
    const KeptPicture again(original, opened);
    for (const qint64 level : {2, 4, 3, 1, 0}) {
        kept.history->setCurrentLevelOfHistory(level);
        for (const KeptPicture* each : {&opened, &again}) {
            each->history->setCurrentLevelOfHistory(level);
            EXPECT_LT(difference(each->render(), kept.render()), 1e-3)
                << level << (each == &again ? ", kept again" : "");
        }
    }
}
