#include "canvas/PreviewRoad.h"

#include "canvas/KXOverlayPixelsManager.h"
#include "canvas/KXPreviewLayer.h"
#include "document/KXDocument.h"
#include "document/KXMode.h"
#include "layers/PictureChange.h"
#include "pictures/KXImage.h"
#include "sheets/KXProgress.h"
#include "time/KXTestClock.h"

#include "notifications/KXNotification.h"
#include "notifications/names.h"
#include "wait.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <deque>

namespace {

struct Asked {
    enum What { Region, Cropped, Whole } what;
    bool isRough;
    QRectF rect;
    QSizeF size;
    KXImageProcessor::Done done;
    bool wantsOriginal = false;
};

// Holds a real picture, and leaves it to the test when a rendering is ready.
class PatientProcessor : public KXImageProcessor {
public:
    std::deque<Asked>* asked = nullptr;
    std::shared_ptr<PatientProcessor> copy; // null: this is one

    void obtainSyncronizedCopy(std::function<void(Processor)> completion, bool) override
    {
        callLater(0, [copy = copy, completion] { completion(copy); });
    }
    void processImageRect(
        QRectF rect, QSizeF size, bool obtainOriginalRoi, bool, Done done) override
    {
        asked->push_back({Asked::Region, !copy, rect, size, std::move(done), obtainOriginalRoi});
    }
    void processLowResAndClampResultWithCompletionHandler(Done done) override
    {
        asked->push_back({Asked::Cropped, !copy, {}, {}, std::move(done)});
    }
    void processOriginalLowResAndClampResultWithCompletionHandler(Done done) override
    {
        asked->push_back({Asked::Whole, !copy, {}, {}, std::move(done)});
    }
};

// Remembers what it was told to show.
class WatchedLayer : public KXPreviewLayer {
public:
    explicit WatchedLayer(std::vector<std::shared_ptr<KXImage>>* shown)
        : m_shown(shown)
    {
    }
    void updateWithImage(const std::shared_ptr<KXImage>& image, QRectF) override
    {
        if (image)
            m_shown->push_back(image);
    }

private:
    std::vector<std::shared_ptr<KXImage>>* m_shown;
};

class PreviewRoadTest : public testing::Test {
protected:
    PreviewRoadTest()
    {
        QImage photograph(1200, 800, QImage::Format_RGB32);
        photograph.fill(Qt::gray);
        photograph.save(folder.filePath("photograph.png"));
        processor = loaded();
        processor->copy = loaded();
        clock = std::make_unique<KXTestClock>();

        road.processingDidChange = [](bool) {};
        view.delegate = &region;
        view.setSize({680, 480});
        document->setImageProcessor(processor);
        road.setMainModel(document);
        road.setWorkingProcessor(processor);
        change(); // makes the copy for rough renderings
        settle();
    }
    ~PreviewRoadTest() override { road.reset(); }

    std::shared_ptr<PatientProcessor> loaded()
    {
        const auto result = std::make_shared<PatientProcessor>();
        result->asked = &asked;
        bool isDone = false;
        result->loadImageFromURLs({QUrl::fromLocalFile(folder.filePath("photograph.png"))}, false,
            [&](const auto&, const auto&) { isDone = true; });
        EXPECT_TRUE(processEventsUntil([&] { return isDone; }));
        return result;
    }

    void change(const StateChange& change = {.kind = kKXParameterStateInfoType})
    {
        postNotificationName(kKXImageProcessorStateDidChange, processor, change);
    }

    // The engine is ready with the oldest rendering.
    std::shared_ptr<KXImage> answer(bool hasImage = true)
    {
        const Asked one = asked.front();
        asked.pop_front();
        const auto image = hasImage
            ? KXImage::fromImage(QImage(one.size.toSize().expandedTo({1, 1}), QImage::Format_RGB32))
            : nullptr;
        const bool hasOriginal = one.what != Asked::Region || one.wantsOriginal;
        one.done(image, nullptr, hasOriginal ? image : nullptr, one.rect, one.size,
            hasImage ? "" : "broken");
        return image;
    }
    void settle()
    {
        for (int step = 0; step < 30; ++step) {
            clock->advance(0.1);
            while (!asked.empty())
                answer();
        }
        shown.clear();
    }

    // What has been asked for and not been answered: R and r for a full and a rough rendering of
    // the part that is seen, C for the cropped picture, W for the whole one.
    std::string waiting() const
    {
        std::string all;
        for (const Asked& one : asked)
            all += one.what == Asked::Region ? (one.isRough ? 'r' : 'R')
                : one.what == Asked::Cropped ? 'C'
                                             : 'W';
        return all;
    }

    QTemporaryDir folder;
    std::deque<Asked> asked;
    std::vector<std::shared_ptr<KXImage>> shown;
    std::shared_ptr<KXDocument> document = std::make_shared<KXDocument>();
    std::shared_ptr<PatientProcessor> processor;
    std::unique_ptr<KXTestClock> clock;
    PictureScene view{std::make_unique<WatchedLayer>(&shown), std::make_unique<KXPreviewLayer>()};
    PictureScene compareView{
        std::make_unique<KXPreviewLayer>(), std::make_unique<KXPreviewLayer>()};
    PreviewRoad road{view, compareView};
    struct Region : KXImageViewDelegate {
        PreviewRoad* road;
        explicit Region(PreviewRoad* r)
            : road(r)
        {
        }
        void didUpdateRegion() override { road->didUpdateRegion(); }
    } region{&road};
};

TEST_F(PreviewRoadTest, FollowsADragAndEndsWithItsLastValueInFull)
{
    for (int step = 0; step < 5; ++step)
        change();
    EXPECT_EQ(waiting(), "r") << "one at a time";
    const auto first = answer();
    EXPECT_EQ(shown.back(), first);
    EXPECT_EQ(waiting(), "r") << "the newest of the four that came meanwhile";
    const auto last = answer();
    EXPECT_EQ(shown.back(), last);
    EXPECT_EQ(waiting(), "");

    clock->advance(0.2);
    EXPECT_EQ(waiting(), "R");
    EXPECT_EQ(asked.front().size, QSizeF(600, 400));
    const auto full = answer();
    EXPECT_EQ(shown.back(), full);
    clock->advance(0.3);
    EXPECT_EQ(waiting(), "C");
    answer();
    clock->advance(0.5);
    EXPECT_EQ(waiting(), "W");
    answer();
    clock->advance(5);
    EXPECT_EQ(waiting(), "");
    EXPECT_EQ(shown.size(), 3);
}

TEST_F(PreviewRoadTest, KnowsWhatHasARoughForm)
{
    const struct {
        const char* what;
        StateChange changed;
        double percent; // of the zoom
        const char* asks;
    } cases[] = {
        {"a slider", {.kind = kKXParameterStateInfoType}, 50, "r"},
        {"a value that needs all pixels",
            {.kind = kKXParameterStateInfoType, .showsOnlyAtFullSize = true}, 50, "R"},
        {"a filter switched off", {.kind = kKXImageLayerEnableStateDidChange}, 50, "R"},
        {"anything, as after undo", {}, 50, "R"},
        {"a slider beside large pixels", {.kind = kKXParameterStateInfoType}, 400, "R"},
    };
    for (const auto& [what, changed, percent, asks] : cases) {
        view.zoomToPercentage(percent);
        settle();
        change(changed);
        EXPECT_EQ(waiting(), asks) << what;
        settle();
    }
}

TEST_F(PreviewRoadTest, CatchesUpWhenTheViewMovesMeanwhile)
{
    change();
    view.zoomToPercentage(100);
    answer();
    EXPECT_TRUE(shown.empty()) << "it shows another part";
    clock->advance(0.2);
    EXPECT_EQ(waiting(), "R");
    EXPECT_EQ(asked.front().rect, view.croppedImageRegion());
    const auto full = answer();
    EXPECT_EQ(shown.back(), full);
    clock->advance(0.3);
    EXPECT_EQ(waiting(), "C");
    answer();
    clock->advance(0.5);
    EXPECT_EQ(waiting(), "W");
}

TEST_F(PreviewRoadTest, ShowsNothingOldAfterTheFullRendering)
{
    change();
    road.updatePreview();
    EXPECT_EQ(waiting(), "rR");
    answer();
    EXPECT_TRUE(shown.empty());
    answer();
    EXPECT_EQ(shown.size(), 1);

    change();
    change();
    const auto other = loaded();
    other->copy = processor->copy;
    road.setWorkingProcessor(other); // as a tool does
    clock->advance(0);
    shown.clear();
    answer();
    EXPECT_TRUE(shown.empty()) << "of the earlier processor";
    EXPECT_EQ(waiting(), "R") << "the second change was the earlier processor's, too";
}

TEST_F(PreviewRoadTest, RendersWhatIsBeforeAllChangesOnlyWhenThatIsNew)
{
    const struct {
        const char* kind;
        bool wantsOriginal;
    } cases[] = {{kKXParameterStateInfoType, false},
        {kKXImageProcessorLoadStateDidChangeNotification, true}}; // a file is developed in steps
    for (const auto& [kind, wantsOriginal] : cases) {
        change({.kind = kind});
        answer();
        clock->advance(0.2);
        ASSERT_EQ(waiting(), "R");
        EXPECT_EQ(asked.front().wantsOriginal, wantsOriginal) << kind;
        settle();
    }
}

TEST_F(PreviewRoadTest, CopesWithHardlyAnyRoom)
{
    view.setSize({680, 0}); // a panel covers all of it
    settle();
    change();
    clock->advance(0.5);
    EXPECT_EQ(waiting(), "C") << "it is there when the panel goes";
    settle();

    view.setSize({680, 480});
    view.configureForImage(KXImage::fromImage(QImage(8, 8, QImage::Format_RGB32)), {1200, 2}, {});
    EXPECT_EQ(road.obtainPreviewRequestParametersForScale(0.5).size,
        road.obtainPreviewRequestParametersForScale(1).size)
        << "a rough rendering of a strip is not larger than the full one";
}

TEST_F(PreviewRoadTest, LeavesNothingOfAnEarlierPictureToBeDone)
{
    bool isProcessing = true;
    road.processingDidChange = [&](bool now) { isProcessing = now; };
    road.updatePreview();
    road.updatePreview();
    road.setWorkingProcessor(std::make_shared<KXImageProcessor>()); // still loading
    answer();
    EXPECT_EQ(waiting(), "");
    isProcessing = true;
    road.setWorkingProcessor(nullptr);
    EXPECT_FALSE(isProcessing);
}

TEST_F(PreviewRoadTest, RendersTheSmallOnesAlsoWhileTheViewHasNoRoom)
{
    view.setSize({0, 480});
    settle();
    change();
    EXPECT_EQ(waiting(), "");
    clock->advance(0.5);
    EXPECT_EQ(waiting(), "C");
    clock->advance(0.5);
    EXPECT_EQ(waiting(), "CW");
}

TEST_F(PreviewRoadTest, MarksWhatASliderClipsAlsoWhileItIsHeldStill)
{
    KXOverlayPixelsManager& marks = *document->appState()->settings<KXOverlayPixelsManager>();
    postNotificationName(KXOptionKeyDidChangeStateNotification, {}, true);
    marks.setWhiteOverlaySliderIsDragging(true);
    road.overlayPixelsTypeDidChange();
    change();
    settle();
    EXPECT_EQ(processor->overlayPixelsType(), 2);
    EXPECT_EQ(processor->copy->overlayPixelsType(), 2);
    marks.setWhiteOverlaySliderIsDragging(false);
    road.overlayPixelsTypeDidChange();
    settle();
    EXPECT_EQ(processor->overlayPixelsType(), 0);
}

TEST_F(PreviewRoadTest, EndsAChangeOfCropAlsoWithoutAnImage)
{
    road.reset(); // no small rendering of the whole photograph is left
    road.setWorkingProcessor(processor);
    asked.clear();
    const auto state = document->appState();
    ASSERT_TRUE(state->transitStart(KXModeBrush));

    HWNCropDescription crop = HWNCropDescription::descriptionForImageSize({1200, 800});
    crop.setCropRect({100, 100, 300, 600});
    processor->setCropDescription(crop);
    state->transitRelease(); // the caller is ready, the canvas isn't
    clock->advance(0);
    EXPECT_EQ(state->currentMode(), KXModeTransit);
    while (!asked.empty())
        answer(false);
    EXPECT_EQ(state->currentMode(), KXModeBrush);
    EXPECT_EQ(view.croppedImageRegion(), QRectF(0, 0, 300, 600));
}

// Tells when the first copy for rough renderings has ended.
class CopiedProcessor : public KXImageProcessor {
public:
    std::optional<std::weak_ptr<KXImageProcessor>> firstCopy;

    void obtainSyncronizedCopy(std::function<void(Processor)> completion, bool background) override
    {
        KXImageProcessor::obtainSyncronizedCopy(
            [=, this](const Processor& copy) {
                if (!background && !firstCopy)
                    firstCopy = copy;
                completion(copy);
            },
            background);
    }
};

TEST_F(PreviewRoadTest, EndsAChangeOfCropAlsoWhenALayerComesWithIt)
{
    const auto picture = std::make_shared<CopiedProcessor>();
    bool isLoaded = false;
    picture->loadImageFromURLs({QUrl::fromLocalFile(folder.filePath("photograph.png"))}, false,
        [&](const auto&, const auto&) { isLoaded = true; });
    ASSERT_TRUE(processEventsUntil([&] { return isLoaded; }));
    QWidget window;
    document->appState()->currentWindow = &window;
    road.reset(); // no small rendering of the whole photograph is left
    road.setWorkingProcessor(picture);

    const StateChange slider{.kind = kKXParameterStateInfoType};
    postNotificationName(kKXImageProcessorStateDidChange, picture, slider);
    clock->advance(0); // the first copy is at work
    postNotificationName(kKXImageProcessorStateDidChange, picture, slider); // and has more to do

    HWNCropDescription crop = HWNCropDescription::descriptionForImageSize({1200, 800});
    crop.setCropRect({100, 100, 300, 600});
    picture->setCropDescription(crop);
    EXPECT_TRUE(KXProgress::isProgressActive(&window));
    picture->addLayer(picture->createLayer(), 1); // makes the copy invalid
    ASSERT_TRUE(processEventsUntil([&] { return picture->firstCopy->expired(); }));
    EXPECT_TRUE(processEventsUntil([&] {
        clock->advance(0.1);
        return !KXProgress::isProgressActive(&window);
    }));
}

TEST_F(PreviewRoadTest, EndsAChangeOfModeAlsoAfterTwoCrops)
{
    road.reset();
    road.setWorkingProcessor(processor);
    asked.clear();
    const auto state = document->appState();
    ASSERT_TRUE(state->transitStart(KXModeBrush));
    for (double x : {100., 200.}) {
        HWNCropDescription crop = HWNCropDescription::descriptionForImageSize({1200, 800});
        crop.setCropRect({x, 100, 300, 600});
        processor->setCropDescription(crop);
    }
    state->transitRelease();
    clock->advance(0);
    while (!asked.empty())
        answer(false);
    clock->advance(5);
    while (!asked.empty())
        answer(false);
    EXPECT_EQ(state->currentMode(), KXModeBrush) << "stays on its way for ever";
}

} // namespace
