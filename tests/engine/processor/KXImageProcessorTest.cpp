#include "processor/KXImageProcessor.h"

#include "PostedNotifications.h"
#include "TooLargePicture.h"
#include "layers/KXMask.h"
#include "layers/luminosityMask.h"
#include "layers/partialPictures.h"
#include "processor/merging.h"
#include "retouch/KXCloneAndStampProcessor.h"
#include "retouch/resultLayer.h"
#include "wait.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

// A picture of 600 x 400 in a file, red at the left and blue at the right.
class PictureFixture : public testing::Test {
protected:
    PictureFixture()
    {
        QImage image(600, 400, QImage::Format_RGB32);
        for (int x = 0; x < 600; ++x)
            for (int y = 0; y < 400; ++y)
                image.setPixelColor(x, y, QColor(200 - x / 4, 90, x / 4));
        path = folder.filePath("picture.png");
        image.save(path);
    }

    std::shared_ptr<KXImageProcessor> load(std::shared_ptr<KXHistoryManager> history = {})
    {
        const auto processor = std::make_shared<KXImageProcessor>();
        processor->setHistoryManager(std::move(history));
        bool isDone = false;
        processor->loadImageFromURLs({QUrl::fromLocalFile(path)}, false,
            [&](const auto& original, const auto&) { isDone = original != nullptr; });
        EXPECT_TRUE(processEventsUntil([&] { return isDone; }));
        return processor;
    }

    static KXLayer::Ref addFilter(KXImageProcessor& processor, const char* identifier)
    {
        const auto layer = processor.activeLayer();
        const auto filter
            = processor.effectsProvider()->makeAdjustmentLayerWithIdentifier(identifier, layer);
        layer->addLayer(filter);
        return filter;
    }

    static void setValue(const KXLayer::Ref& filter, const char* parameter, double value)
    {
        filter->effects().front()->parameterWithIdentifier(parameter)->setValue(value);
    }

    static RenderAnswer render(KXImageProcessor& processor, RenderRequest request)
    {
        std::optional<RenderAnswer> answer;
        processor.render(std::move(request), [&](const RenderAnswer& given) { answer = given; });
        EXPECT_TRUE(processEventsUntil([&] { return answer.has_value(); }));
        return *answer;
    }
    static RenderAnswer render(KXImageProcessor& processor)
    {
        return render(
            processor, {.size = {300, 200}, .wantsThumbnail = true, .wantsOriginal = true});
    }
    static double brightnessOf(const std::shared_ptr<KXImage>& image)
    {
        return cv::mean(cv::Mat(int(image->imageHeight()), int(image->imageWidth()), CV_32FC3,
            image->floatImageData()))[1];
    }

    QTemporaryDir folder;
    QString path;
};
using KXImageProcessorTest = PictureFixture;

TEST_F(KXImageProcessorTest, LoadsAPictureOrSaysWhyNot)
{
    const auto processor = load();
    EXPECT_EQ(processor->canvasSize(), QSizeF(600, 400));
    EXPECT_EQ(processor->loadedImageState(), LoadState::Final);
    EXPECT_EQ(processor->layers().size(), 1);
    EXPECT_EQ(processor->activeLayer(), processor->initialLayer());
    EXPECT_EQ(processor->originalLowResImage(), processor->originalLowResImage());
    ASSERT_TRUE(processor->exifInfo());
    EXPECT_EQ(processor->exifInfo()->extension, "png");

    const auto broken = std::make_shared<KXImageProcessor>();
    int answers = 0;
    std::shared_ptr<KXImage> picture;
    const auto answer = [&](const auto& original, const auto&) {
        ++answers;
        picture = original;
    };
    broken->loadImageFromURLs({QUrl::fromLocalFile(folder.filePath("none.jpg"))}, true, answer);
    EXPECT_EQ(answers, 0) << "never within the call";
    EXPECT_TRUE(processEventsUntil([&] { return answers > 0; }));
    EXPECT_FALSE(picture);
    EXPECT_FALSE(broken->isLoaded());
    EXPECT_FALSE(broken->loadFailure().isEmpty());

    broken->loadImageFromURLs({QUrl::fromLocalFile(path)}, true, answer);
    broken->cancelImageReader();
    EXPECT_TRUE(broken->isInvalid());
    EXPECT_TRUE(processEventsUntil([&] { return answers > 1; }));
    EXPECT_FALSE(picture);
}

// A small export, too, would look another way than the full picture.
TEST_F(KXImageProcessorTest, MakesNothingToKeepOfAPictureThatIsOnlyThereInSmall)
{
    const QString photograph = folder.filePath("photograph.jpg");
    QImage(path).save(photograph);
    const auto processor = std::make_shared<TooLargePicture>();
    processor->loadImageFromURLs(
        {QUrl::fromLocalFile(photograph)}, true, [](const auto&, const auto&) {});
    EXPECT_TRUE(
        processEventsUntil([&] { return processor->loadedImageState() == LoadState::Final; }));
    EXPECT_TRUE(processor->loadFailure().contains("not enough memory"));
    EXPECT_TRUE(render(*processor).image) << "the canvas goes on";

    addFilter(*processor, "HDRBasicAdjustmentLayer");
    setValue(processor->activeLayer()->subLayers().back(), "Exposure", 50);
    std::vector<Result<>> kept;
    const auto take
        = [&](const auto& made) { kept.push_back(made ? Result<>() : Result<>(made.error())); };
    take(finishedPicture(processor->snapshot()));
    processor->obtainProcessorWithRasterizedImage(take);
    processor->mergeLayersWithIndexes({0}, LeaveState::Rasterized, take);
    KXCloneAndStampProcessor::make(processor->snapshot(), take);
    EXPECT_TRUE(processEventsUntil([&] { return kept.size() == 4; }));
    for (const Result<>& result : kept)
        EXPECT_TRUE(!result && result.error().text.contains("not enough memory"));
    EXPECT_FALSE(render(*processor, {.size = {60, 40}, .needsFullPictures = true}).image);
}

TEST_F(KXImageProcessorTest, ShowsEveryChangeInItsRendersAndNotInThoseOfCopies)
{
    const auto processor = load();
    const auto copy = processor->makeCopy();
    const RenderAnswer before = render(*processor);
    EXPECT_EQ(render(*processor).thumbnail, before.thumbnail) << "the same while nothing changed";
    setValue(addFilter(*processor, "HDRBasicAdjustmentLayer"), "Exposure", 50);
    const RenderAnswer after = render(*processor);
    EXPECT_GT(brightnessOf(after.image), brightnessOf(before.image) + 0.1);
    EXPECT_NEAR(brightnessOf(after.original), brightnessOf(before.image), 1e-4);
    EXPECT_NE(after.thumbnail, before.thumbnail);
    EXPECT_NEAR(brightnessOf(render(*copy).image), brightnessOf(before.image), 1e-5);
    EXPECT_NEAR(brightnessOf(render(*copy, {.picture = processor->snapshot()}).image),
        brightnessOf(after.image), 1e-3);
}

TEST_F(KXImageProcessorTest, RendersInTheSizeThatIsAskedFor)
{
    const auto processor = load();
    HWNCropDescription crop = HWNCropDescription::descriptionForImageSize({600, 400});
    crop.setCropRect({10, 20, 100, 50});
    processor->setCropDescription(crop);
    const struct {
        const char* what;
        RenderRequest request;
        QSizeF size;
    } cases[] = {
        {"all of it", {}, {100, 50}},
        {"small", {.longestSide = 60}, {60, 30}},
        {"never enlarged", {.longestSide = smallSide}, {100, 50}},
        {"the whole photograph", {.longestSide = 60, .appliesCrop = false}, {60, 40}},
        {"a part", {.region = {10, 10, 30, 20}}, {30, 20}},
        {"a part, enlarged", {.region = {10, 10, 30, 20}, .size = {90, 60}}, {90, 60}},
    };
    for (const auto& [what, request, size] : cases)
        EXPECT_EQ(render(*processor, request).image->size(), size) << what;
}

TEST_F(KXImageProcessorTest, ShowsWhatAFilterWorksOn)
{
    const auto processor = load();
    const auto tone = addFilter(*processor, "HDRBasicAdjustmentLayer");
    const auto curves = addFilter(*processor, "CurvesAdjustmentLayer");
    const auto input = [&](const KXLayer::Ref& filter) {
        return render(*processor,
            {.picture = pictureBefore(*processor->snapshot(), filter->id()),
                .wantsImage = false,
                .wantsThumbnail = true,
                .lane = RenderLane::Background})
            .thumbnail;
    };
    const auto before = input(curves);
    EXPECT_NEAR(brightnessOf(before), brightnessOf(render(*processor).thumbnail), 1e-5);
    curves->effects().front()->parameterWithIdentifier("RGB")->setOptionalData(
        QVariantList{0.5, 0, 0.5, 1, 1}, DataType::ToneCurve);
    addFilter(*processor, "BlackWhiteAdjustmentLayer");
    processor->createLayer();
    EXPECT_EQ(input(curves), before) << "the same object, whatever comes later";

    setValue(tone, "Exposure", 50);
    EXPECT_GT(brightnessOf(input(curves)), brightnessOf(before) + 0.1);
    EXPECT_EQ(input(tone), before);
    EXPECT_FALSE(pictureBefore(*processor->snapshot(), processor->initialLayer()->id()));
}

TEST_F(KXImageProcessorTest, GivesTheNewCropToAllAtOnce)
{
    const auto processor = load(std::make_shared<KXHistoryManager>());
    EXPECT_EQ(processor->originalCroppedLowResImage()->size(), QSizeF(600, 400));
    render(*processor);

    QSizeF original;
    KXObservers news;
    news.add(kKXImageProcessorCropDescriptionDidChange, processor,
        [&] { original = processor->originalCroppedLowResImage()->size(); });
    HWNCropDescription crop = HWNCropDescription::descriptionForImageSize({600, 400});
    crop.setCropRect({10, 20, 100, 50});
    processor->setCropDescription(crop);
    EXPECT_EQ(original, QSizeF(100, 50));

    crop.setCropRect({0, 350, 100, 50}); // begins where the photograph does
    processor->setCropDescription(crop);
    EXPECT_EQ(render(*processor).thumbnail->size(), QSizeF(100, 50));
}

TEST_F(KXImageProcessorTest, KeepsThePlacesOfFiltersInACrop)
{
    const auto history = std::make_shared<KXHistoryManager>();
    const auto processor = load(history);
    const auto blur = addFilter(*processor, "FocusBlurAdjustmentLayer");
    setValue(blur, "Amount", 50);
    QCoreApplication::processEvents();
    const auto origin = blur->effects().front()->parameterWithIdentifier("RelativeOriginX");

    HWNCropDescription crop = HWNCropDescription::descriptionForImageSize({600, 400});
    crop.setCropRect({200, 0, 400, 400});
    processor->setCropDescription(crop);
    EXPECT_DOUBLE_EQ(origin->value(), 0.25);
    QCoreApplication::processEvents();
    processor->rotateFlip(Turn::FlipHorizontal);
    EXPECT_DOUBLE_EQ(origin->value(), 0.75);
    history->undo();
    EXPECT_DOUBLE_EQ(origin->value(), 0.25);
    history->undo();
    EXPECT_DOUBLE_EQ(origin->value(), 0.5);
}

TEST_F(KXImageProcessorTest, AnswersEveryRenderOnceAndInOrder)
{
    auto processor = load();
    QStringList answers;
    const auto ask = [&](const QString& name, std::stop_token stop = {}) {
        processor->render({.stop = stop}, [&answers, name](const RenderAnswer& answer) {
            answers << name + (answer.reason.isEmpty() ? "" : " " + answer.reason);
        });
    };
    std::stop_source stop;
    ask("first");
    stop.request_stop(); // a busy machine could finish it before a later stop
    ask("second", stop.get_token());
    ask("third");
    EXPECT_TRUE(answers.isEmpty());
    EXPECT_TRUE(processor->isProcessing());
    ASSERT_TRUE(processEventsUntil([&] { return answers.size() == 3; }));
    EXPECT_EQ(answers, QStringList({"first", "second cancelled", "third"}));
    EXPECT_FALSE(processor->isProcessing());

    ask("nobody hears of it");
    processor.reset();
    processor = load();
    ask("last");
    ASSERT_TRUE(processEventsUntil([&] { return answers.size() == 4; }));
    EXPECT_EQ(answers[3], "last");
}

TEST_F(KXImageProcessorTest, SurvivesAPictureThatTheMemoryCannotHold)
{
    const RenderAnswer answer = render(*load(), {.size = {3000000, 2000000}});
    EXPECT_FALSE(answer.image);
    EXPECT_FALSE(answer.reason.isEmpty());
}

TEST_F(KXImageProcessorTest, TellsAboutLayersAndPassesTheirPlaceOn)
{
    const auto processor = load();
    PostedNotifications posted(processor,
        {kKXImageProcessorActiveLayerDidChange, kKXImageProcessorEditedLayerDidChange,
            kKXImageProcessorLayersListDidChange, kKXImageProcessorLayersArrangementDidChange,
            kKXImageProcessorStateDidChange});

    const auto layer = processor->createLayerAtIndex(1);
    EXPECT_EQ(posted.take(),
        QStringList({kKXImageProcessorLayersListDidChange,
            kKXImageProcessorLayersArrangementDidChange, kKXImageProcessorStateDidChange}));
    const auto top = processor->createLayer();
    processor->setActiveLayer(top);
    processor->setEditedLayer(top);
    posted.take();

    processor->removeLayer(top);
    EXPECT_EQ(processor->activeLayer(), layer);
    EXPECT_EQ(processor->editedLayer(), layer) << "passed on to the new active layer";
    processor->removeLayer(processor->initialLayer());
    EXPECT_EQ(processor->layers().size(), 2) << "the picture itself stays";
    processor->moveLayer(layer, 0);
    EXPECT_EQ(processor->layers()[1], layer) << "nothing goes below the picture";

    processor->duplicateLayer(layer);
    EXPECT_EQ(processor->layers().size(), 3);
    EXPECT_NE(processor->activeLayer()->id(), layer->id());
    EXPECT_EQ(processor->editedLayer(), processor->activeLayer());

    // Named by their places in the very list that changes.
    const auto& layers = processor->layers();
    const auto copy = layers[2];
    processor->moveLayer(layers[1], 2);
    EXPECT_TRUE(layers[1] == copy && layers[2] == layer);
    processor->removeLayer(layers[1]);
    EXPECT_TRUE(layers.size() == 2 && layers[1] == layer);
    EXPECT_TRUE(layer->owner() && !copy->owner());

    const auto filter = std::make_shared<KXLayer>();
    layer->addLayer(filter);
    processor->setEditedLayer(filter);
    layer->applyLook({}, "look");
    EXPECT_FALSE(processor->editedLayer()) << "a look has replaced the filter";
}

TEST_F(KXImageProcessorTest, GoesBackThroughItsHistoryWithTheSameObjects)
{
    const auto history = std::make_shared<KXHistoryManager>();
    const auto processor = load(history);
    const auto filter = addFilter(*processor, "HDRBasicAdjustmentLayer");
    const auto turn = [] { QCoreApplication::processEvents(); };
    turn();
    setValue(filter, "Exposure", 30);
    turn();
    HWNCropDescription crop = HWNCropDescription::descriptionForImageSize({600, 400});
    crop.setCropRect({100, 100, 300, 200});
    processor->setCropDescription(crop);
    turn();
    processor->rotateFlip(Turn::Left);
    turn();
    const auto layer = processor->createLayer();
    turn();

    history->undo();
    EXPECT_EQ(processor->layers().size(), 1);
    history->undo();
    EXPECT_EQ(processor->orientation(), 1);
    history->undo();
    EXPECT_EQ(processor->imageSize(), QSizeF(600, 400));
    history->undo();
    EXPECT_EQ(filter->effects().front()->parameterWithIdentifier("Exposure")->value(), 0);
    EXPECT_EQ(processor->activeLayer()->subLayers().front(), filter);
    while (history->canRedo())
        history->redo();
    EXPECT_EQ(processor->imageSize(), QSizeF(300, 200));
    EXPECT_EQ(processor->orientation(), 8);
    ASSERT_EQ(processor->layers().size(), 2);
    EXPECT_EQ(processor->layers().back()->id(), layer->id());
}

TEST_F(KXImageProcessorTest, MakesAMaskOfTheLight)
{
    const auto mask = luminosityMask(*render(*load(), {.appliesCrop = false, .depth = 16}).image);
    EXPECT_EQ(mask->state()->pixels.size(), QSize(600, 400));
    const cv::Mat values = mask->state()->pixels.plane();
    const double left = values.at<quint16>(200, 5) / 65535.,
                 right = values.at<quint16>(200, 595) / 65535.;
    EXPECT_NEAR(left, 0.49, 0.03); // red 199, green 90
    EXPECT_GT(left, right);
}
