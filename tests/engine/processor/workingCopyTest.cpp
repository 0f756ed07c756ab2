#include "PostedNotifications.h"
#include "layers/KXMask.h"
#include "picturefiles/KXImageUtils.h"
#include "processor/KXImageProcessor.h"
#include "retouch/erasing.h"
#include "wait.h"

#include <QTemporaryDir>

#include <opencv2/imgproc.hpp>

// The copy on which the tools for erasing and noise reduction work, and the way back of its result.

using Processor = std::shared_ptr<KXImageProcessor>;

static constexpr QSize pictureSize(240, 160);

// Stripes with noise and a red disc at (120, 80).
static void writePicture(const QString& path)
{
    cv::Mat pixels(pictureSize.height(), pictureSize.width(), CV_8UC3);
    cv::RNG noise(3);
    for (int y = 0; y < pixels.rows; ++y)
        for (int x = 0; x < pixels.cols; ++x) {
            const double value = (x % 12 < 5 ? 150 : 90) + noise.gaussian(6);
            pixels.at<cv::Vec3b>(y, x) = cv::Vec3b(cv::Vec3d(value, value, value));
        }
    cv::circle(pixels, {120, 80}, 12, {230, 20, 20}, cv::FILLED);
    const QImage image(
        pixels.data, pixels.cols, pixels.rows, int(pixels.step), QImage::Format_RGB888);
    EXPECT_TRUE(image.save(path));
}

static Processor load()
{
    const QTemporaryDir folder;
    writePicture(folder.filePath("a.png"));
    const auto processor = std::make_shared<KXImageProcessor>();
    processor->setHistoryManager(std::make_shared<KXHistoryManager>());
    bool isDone = false;
    processor->loadImageFromURLs({QUrl::fromLocalFile(folder.filePath("a.png"))}, false,
        [&](const auto& original, const auto&) { isDone = original != nullptr; });
    EXPECT_TRUE(processEventsUntil([&] { return isDone; }));
    return processor;
}

static void crop(KXImageProcessor& processor, QRectF rect, double rotation)
{
    auto description = HWNCropDescription::descriptionForImageSize(processor.canvasSize());
    description.setCropRect(rect);
    description.setRotation(rotation);
    processor.setCropDescription(description);
}

static Processor workingCopyOf(KXImageProcessor& processor)
{
    Processor copy;
    bool isAnswered = false;
    processor.obtainProcessorWithRasterizedImage([&](const Result<Processor>& made) {
        copy = made.value_or(nullptr);
        isAnswered = true;
    });
    EXPECT_FALSE(isAnswered) << "never within the call";
    EXPECT_TRUE(processEventsUntil([&] { return isAnswered; }));
    return copy;
}

static KXImage::Ref fullSize(KXImageProcessor& processor, bool appliesCrop = true)
{
    KXImage::Ref picture;
    processor.render({.appliesCrop = appliesCrop, .depth = 16},
        [&](const RenderAnswer& answer) { picture = answer.image; });
    EXPECT_TRUE(processEventsUntil([&] { return picture != nullptr; }));
    return picture;
}

static double largestDifference(const KXImage::Ref& a, const KXImage::Ref& b)
{
    return cv::norm(a->pixels(), b->pixels(), cv::NORM_INF) / 65535;
}

static void addResult(KXImageProcessor& document, const QString& textureName)
{
    document.createLayerAtIndex(1)->setHistoryTextureName(textureName);
}

TEST(workingCopy, HoldsThePictureAsItIsSeen)
{
    const Processor document = load();
    const auto filter = document->effectsProvider()->makeAdjustmentLayerWithIdentifier(
        "HDRBasicAdjustmentLayer", document->activeLayer());
    document->activeLayer()->addLayer(filter);
    filter->effects().front()->parameterWithIdentifier("Exposure")->setValue(40);
    document->setOrientationSilent(6);
    crop(*document, {30, 20, 150, 100}, 0.1);

    const Processor copy = workingCopyOf(*document);
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->canvasSize(), QSizeF(pictureSize));
    EXPECT_EQ(copy->imageSize(), QSizeF(150, 100));
    EXPECT_EQ(copy->orientation(), 6);
    EXPECT_EQ(copy->exifInfo(), document->exifInfo());
    EXPECT_EQ(copy->layers().size(), 1);
    EXPECT_EQ(copy->activeLayer(), copy->initialLayer());
    EXPECT_TRUE(copy->isLoaded());
    EXPECT_FALSE(copy->historyManager());
    EXPECT_LT(largestDifference(fullSize(*copy), fullSize(*document)), 0.0005);

    PostedNotifications posted(copy.get(), {kKXImageProcessorLayersListDidChange});
    copy->createLayer();
    EXPECT_EQ(posted.take().size(), 1) << "it tells news like a document's processor";
    EXPECT_FALSE(workingCopyOf(*std::make_shared<KXImageProcessor>())) << "nothing is loaded";
}

TEST(workingCopy, GivesItsNoiseReductionBackAsALayer)
{
    const struct {
        const char* what;
        QRectF rect;
        double rotation;
    } cases[] = {
        {"the whole picture", {0, 0, 240, 160}, 0},
        {"a part", {31, 20, 150, 101}, 0},
        {"a turned part", {40, 30, 150, 100}, 0.1},
    };
    for (const auto& [what, rect, rotation] : cases) {
        const Processor document = load();
        if (rect.width() < pictureSize.width())
            crop(*document, rect, rotation);
        const Processor copy = workingCopyOf(*document);
        copy->setHistoryManager(std::make_shared<KXHistoryManager>());
        const auto layer = copy->createLayerAtIndex(1);
        const auto filter = copy->effectsProvider()->makeAdjustmentLayerWithIdentifier(
            "StilmereEffectAdjustmentLayer");
        layer->addLayer(filter);
        const auto strength = filter->effects().front()->parameterWithIdentifier("DullParameter");
        strength->setValue(30);
        strength->setOptionalData(QVariantList{65, 85, 4}, DataType::Markers);

        const KXImage::Ref result = fullSize(*copy);
        EXPECT_GT(largestDifference(result, fullSize(*document)), 0.02) << what;
        const QString path = document->historyManager()->newTexturePathWithExtension("tif");
        const KXImage::Ref whole = fullSize(*copy, false);
        ASSERT_EQ(KXImageUtils::writeImage(whole, path, "public.tiff", {{"Depth", 16}}, {}), "");
        addResult(*document, QFileInfo(path).fileName());
        EXPECT_LT(largestDifference(fullSize(*document), result), 0.0005) << what;
    }
}

// ---- erasing

// As the tool does it: the marks are the mask of a layer without a filter, which doesn't show.
static KXLayer::Ref beginErasing(KXImageProcessor& copy)
{
    const KXLayer::Ref marks = copy.createLayer();
    copy.setEditedLayer(marks);
    return marks;
}

static Result<KXLayer::Ref> erase(KXImageProcessor& copy, std::stop_token stop = {})
{
    const auto history = copy.historyManager();
    const auto layer = erasingLayer(copy.snapshot(), copy.editedLayer()->mask()->state()->pixels,
        history ? history->newTexturePathWithExtension("tif") : QString(), stop);
    if (layer)
        copy.addLayer(*layer, int(copy.layers().size()) - 1); // below the marks
    return layer;
}

static void mark(KXImageProcessor& processor, QPointF center, double radius)
{
    const QSizeF size = processor.canvasSize();
    const auto mask = processor.editedLayer()->mask();
    mask->beginStrokeUpdatePreview(false);
    mask->updateAtRelativePoint({center.x() / size.width(), 1 - center.y() / size.height()},
        radius / size.height(), 100, 0);
    mask->endStroke();
}

static double redness(const KXImage::Ref& picture, QPoint center)
{
    const cv::Scalar mean
        = cv::mean(picture->pixels()(cv::Rect(center.x() - 8, center.y() - 8, 16, 16)));
    return (mean[0] - mean[1]) / 65535;
}

TEST(workingCopy, ErasesWhatIsMarked)
{
    const Processor document = load();
    crop(*document, {20, 10, 200, 140}, 0);
    const Processor copy = workingCopyOf(*document);
    const KXLayer::Ref marks = beginErasing(*copy);
    const auto history = std::make_shared<KXHistoryManager>();
    copy->setHistoryManager(history);
    const KXImage::Ref before = fullSize(*copy);
    const QPoint disc(100, 70); // in the cropped picture
    ASSERT_GT(redness(before, disc), 0.3);
    mark(*copy, {120, 80}, 14);
    EXPECT_EQ(largestDifference(fullSize(*copy), before), 0) << "marks are not part of the picture";
    const auto first = erase(*copy);
    ASSERT_TRUE(first) << first.error().text.toStdString();
    EXPECT_LT(redness(fullSize(*copy), disc), 0.02);
    cv::Mat around(before->pixels().size(), CV_8UC1, cv::Scalar(255));
    cv::circle(around, {disc.x(), disc.y()}, 20, cv::Scalar(0), cv::FILLED);
    EXPECT_LE(cv::norm(fullSize(*copy)->pixels(), before->pixels(), cv::NORM_INF, around), 1);

    marks->mask()->clearMask();
    mark(*copy, {180, 40}, 6);
    const auto second = erase(*copy);
    ASSERT_TRUE(second);
    const KXImage::Ref both = fullSize(*copy);
    copy->removeLayer(*first);
    EXPECT_LE(largestDifference(fullSize(*copy), both), 1.5 / 65535) << "it holds the first too";

    const QString name = (*second)->historyTextureName();
    ASSERT_TRUE(QFile::rename(history->resourcesPath() + '/' + name,
        document->historyManager()->resourcesPath() + '/' + name));
    addResult(*document, name);
    EXPECT_LT(largestDifference(fullSize(*document), both), 0.0005);

    while (history->canUndo())
        history->undo();
    EXPECT_EQ(copy->layers(), (KXLayer::Refs{copy->initialLayer(), marks}));
    EXPECT_EQ(largestDifference(fullSize(*copy), before), 0);
}

// As the tool does it: with all that belongs to it in one step.
TEST(workingCopy, TakesAnErasureBackInOneStep)
{
    const Processor document = load(), copy = workingCopyOf(*document);
    const KXLayer::Ref marks = beginErasing(*copy);
    const auto history = std::make_shared<KXHistoryManager>();
    copy->setHistoryManager(history);
    mark(*copy, {120, 80}, 14);
    const qint64 level = history->currentLevelOfHistory();

    history->startTemporaryHistoryMode();
    history->registerHistoryWithActionName("Erase: Apply");
    history->setDisableHistoryRegistration(true);
    const KXLayer::Ref result = *erase(*copy);
    marks->mask()->clearMask();
    history->setDisableHistoryRegistration(false);
    history->applyTemporaryHistory();
    ASSERT_EQ(history->currentLevelOfHistory(), level + 1);
    EXPECT_EQ(history->undoActionName(), "Erase: Apply");
    EXPECT_TRUE(marks->isMaskEmpty());

    history->undo();
    EXPECT_EQ(copy->layers(), (KXLayer::Refs{copy->initialLayer(), marks}));
    EXPECT_FALSE(marks->isMaskEmpty());
    history->redo();
    ASSERT_EQ(copy->layers().size(), 3);
    EXPECT_EQ(copy->layers()[1]->historyTextureName(), result->historyTextureName());
}

TEST(workingCopy, TellsWhyNothingCouldBeErased)
{
    const Processor copy = workingCopyOf(*load());
    const KXLayer::Ref marks = beginErasing(*copy);
    marks->createMaskAndFillWith(1, true);
    const auto all = erase(*copy);
    ASSERT_FALSE(all);
    EXPECT_FALSE(all.error().text.isEmpty());

    marks->mask()->clearMask();
    mark(*copy, {120, 80}, 14);
    std::stop_source stop;
    stop.request_stop();
    const auto cancelled = erase(*copy, stop.get_token());
    ASSERT_FALSE(cancelled);
    EXPECT_EQ(cancelled.error().text, renderWasCancelled);
}
