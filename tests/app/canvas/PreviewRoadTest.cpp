#include "canvas/PreviewRoad.h"

#include "canvas/KXOverlayPixelsManager.h"
#include "canvas/KXPreviewLayer.h"
#include "document/KXDocument.h"
#include "layers/KXMask.h"
#include "layers/PictureChange.h"
#include "pictures/KXImage.h"
#include "tables/KXMode.h"
#include "time/KXTestClock.h"

#include "notifications/KXNotification.h"
#include "notifications/names.h"
#include "wait.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <deque>

namespace {

struct Asked {
    RenderRequest request;
    RenderQueue::Receiver answer;
};

// Holds a real picture, and leaves it to the test when a rendering is ready.
class PatientProcessor : public KXImageProcessor {
public:
    std::deque<Asked>* asked = nullptr;

    void render(RenderRequest request, RenderQueue::Receiver receiver) override
    {
        asked->push_back({std::move(request), std::move(receiver)});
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
        clock = std::make_unique<KXTestClock>();

        road.processingDidChange = [](bool) {};
        view.delegate = &region;
        view.setSize({680, 480});
        document->setImageProcessor(processor);
        road.setMainModel(document);
        road.setWorkingProcessor(processor);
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
        QImage black(one.request.size.expandedTo({1, 1}), QImage::Format_RGB32);
        black.fill(Qt::black);
        const auto image = hasImage ? KXImage::fromImage(black) : nullptr;
        one.answer({.image = image,
            .original = one.request.wantsOriginal ? image : nullptr,
            .reason = hasImage ? "" : "broken"});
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
            all += one.request.lane == RenderLane::Shown ? 'R'
                : one.request.lane == RenderLane::Rough  ? 'r'
                : one.request.appliesCrop                ? 'C'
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
    EXPECT_EQ(asked.front().request.size, QSize(600, 400));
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

TEST_F(PreviewRoadTest, KeepsUpWithTheHandWhereRenderingsAreSlow)
{
    view.setSize({1300, 900}); // large enough for rougher ones
    settle();
    const auto widthAfter = [this](double seconds, int renderings) {
        for (int i = 0; i < renderings; ++i) {
            change();
            clock->advance(seconds);
            answer();
        }
        change();
        return asked.front().request.size.width();
    };
    const int width = widthAfter(0.02, 9);
    answer();
    EXPECT_EQ(widthAfter(0.05, 2), width) << "the first ones may be slow";
    answer();
    EXPECT_NEAR(widthAfter(0.05, 3), 0.75 * width, 1);
    answer();
    EXPECT_NEAR(widthAfter(0.05, 20), 0.5 * width, 1) << "never rougher";
    settle();
    EXPECT_EQ(widthAfter(0.02, 1), width) << "after a rest";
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
        {"a gradient in a mask", {.kind = kKXLayerMaskDidChangeNotification}, 50, "r"},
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
    EXPECT_EQ(asked.front().request.region, view.croppedImageRegion());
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
        EXPECT_EQ(asked.front().request.wantsOriginal, wantsOriginal) << kind;
        settle();
    }
}

TEST_F(PreviewRoadTest, ComparesBeforeAnythingIsRendered)
{
    road.setWorkingProcessor(nullptr);
    road.setWorkingProcessor(processor); // edited until it is black
    const auto seen = [this] {
        QImage screen(680, 480, QImage::Format_RGB32);
        QPainter painter(&screen);
        view.paint(painter);
        return screen.pixelColor(340, 240);
    };
    EXPECT_TRUE(processEventsUntil([&] { return seen() == QColor(Qt::black); }));
    view.setCompareVisible(true);
    EXPECT_EQ(seen(), QColor(Qt::gray));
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
    const auto marked = [&] {
        change();
        const OverlayPixelsType rough = asked.front().request.overlayPixelsType;
        answer();
        clock->advance(0.2);
        EXPECT_EQ(asked.front().request.overlayPixelsType, rough) << "the full one";
        settle();
        return rough;
    };
    KXOverlayPixelsManager& marks = *document->appState()->settings<KXOverlayPixelsManager>();
    postNotificationName(KXOptionKeyDidChangeStateNotification, {}, true);
    marks.setWhiteOverlaySliderIsDragging(true);
    road.overlayPixelsTypeDidChange();
    EXPECT_EQ(waiting(), "r");
    settle();
    EXPECT_EQ(marked(), WhitePixels);
    marks.setWhiteOverlaySliderIsDragging(false);
    EXPECT_EQ(marked(), NoPixels);
}

TEST_F(PreviewRoadTest, MarksClippedPixelsOfTheDocumentAndNotOfATool)
{
    const auto state = document->appState();
    state->setClippedPixelsModeAvailable(true);
    state->setHotPixelsShown(true);
    road.clippedPixelsModeDidChange();
    ASSERT_EQ(waiting(), "R");
    EXPECT_TRUE(asked.front().request.marksHighlights);
    EXPECT_FALSE(asked.front().request.marksShadows);
    settle();

    road.setWorkingProcessor(loaded());
    clock->advance(0);
    ASSERT_EQ(waiting(), "R");
    EXPECT_FALSE(asked.front().request.marksHighlights);
    settle();
    road.clippedPixelsModeDidChange();
    EXPECT_EQ(waiting(), "");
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

TEST_F(PreviewRoadTest, EndsAChangeOfCropAlsoWhenALayerComesWithIt)
{
    road.reset(); // no small rendering of the whole photograph is left
    road.setWorkingProcessor(processor);
    const auto state = document->appState();
    ASSERT_TRUE(state->transitStart(KXModeBrush));
    HWNCropDescription crop = HWNCropDescription::descriptionForImageSize({1200, 800});
    crop.setCropRect({100, 100, 300, 600});
    processor->setCropDescription(crop);
    processor->createLayer(); // takes back what the crop waits for
    state->transitRelease();
    settle();
    EXPECT_EQ(state->currentMode(), KXModeBrush);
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
