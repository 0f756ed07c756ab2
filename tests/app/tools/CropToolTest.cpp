#include "canvas/KXPreviewViewController.h"
#include "commands/KXUIReaction.h"
#include "document/KXMode.h"
#include "dragging.h"
#include "loadedPicture.h"
#include "tools/KXOptionSegmentViewController.h"
#include "tools/crop/KXCropModeSettings.h"

#include <gtest/gtest.h>

namespace {

class CropToolTest : public testing::Test {
protected:
    CropToolTest()
    {
        canvas.contentView()->resize(680, 480);
        canvas.contentView()->show();
    }

    void open(int orientation)
    {
        processor = loadedPicture({1200, 800});
        processor->setOrientationSilent(orientation);
        document = std::make_shared<KXDocument>();
        document->setImageProcessor(processor);
        processor->setHistoryManager(document->historyManager());
        state = document->appState();
        state->transitStartWithRelease(KXModeHand);
        canvas.setMainModel(document);
        strip.setMainModel(document);
        state->transitStartWithRelease(KXModeCrop);
    }
    void drag(QPoint from, QPoint way) { dragMouse(*canvas.imageView, from, from + way); }
    QRectF frame() const
    {
        return state->settings<KXCropModeSettings>()->cropDescription->cropRect();
    }
    QRectF crop() const
    {
        return processor->cropDescription() ? processor->cropDescription()->cropRect() : QRectF();
    }

    std::shared_ptr<KXImageProcessor> processor;
    std::shared_ptr<KXDocument> document;
    std::shared_ptr<KXAppStateService> state;
    mutable KXPreviewViewController canvas;
    KXOptionSegmentViewController strip;
};

} // namespace

// Seen at half its size from (40, 40), or standing with 1/3 of it from (207, 40).
TEST_F(CropToolTest, FollowsThePointerInEveryOrientation)
{
    const struct {
        const char* what;
        int orientation;
        QPoint press, way;
        QRectF frame;
    } cases[] = {
        {"the right edge", 1, {638, 240}, {-50, 30}, {0, 67, 1000, 666}},
        {"the upper right corner", 1, {638, 42}, {-60, 40}, {0, 0, 960, 640}},
        {"the right edge of a photograph on its head", 3, {638, 240}, {-50, 0},
            {200, 67, 1000, 666}},
        {"the upper edge of a standing photograph", 6, {340, 42}, {0, 50}, {300, 100, 900, 600}},
        {"beside the frame", 1, {10, 10}, {50, 50}, {0, 0, 1200, 800}},
    };
    for (const auto& [what, orientation, press, way, expected] : cases) {
        open(orientation);
        drag(press, way);
        EXPECT_EQ(frame(), expected) << what;
    }
}

TEST_F(CropToolTest, KeepsOrGivesUpTheFrame)
{
    const struct {
        const char* what;
        bool isDragged, apply;
        QRectF crop;
        bool isStep;
    } cases[] = {
        {"applied", true, true, {0, 67, 1000, 666}, true},
        {"given up", true, false, {}, false},
        {"applied without a change", false, true, {}, false},
    };
    for (const auto& [what, isDragged, apply, expected, isStep] : cases) {
        open(1);
        if (isDragged)
            drag({638, 240}, {-50, 0});
        state->onSubbarApplyOrCancel(apply);
        EXPECT_TRUE(processEventsUntil([&] { return state->isCurrentMode({KXModeHand}); })) << what;
        EXPECT_EQ(crop(), expected) << what;
        EXPECT_EQ(document->historyManager()->canUndo(), isStep) << what;
    }
}

TEST_F(CropToolTest, GoesOnWhenAChangeOfModeIsCalledOff)
{
    for (const QString& step :
        QStringList{kKXTransitChangeCheckNotification, kKXTransitPreEscapeNotification}) {
        open(1);
        const auto options = strip.currentContainer;
        EXPECT_TRUE(options);
        {
            KXObservers observers;
            observers.add(step, state, [this] { state->transitCancel(); });
            state->transitStartWithRelease(KXModeHand);
        }
        EXPECT_TRUE(state->isCurrentMode({KXModeCrop})) << qPrintable(step);
        EXPECT_TRUE(strip.currentContainer && strip.currentContainer != options)
            << qPrintable(step);

        drag({638, 240}, {-50, 0});
        EXPECT_EQ(frame().width(), 1000)
            << qPrintable(step) << ": the frame still takes the pointer";
        document->reaction()->reactionMark(KXUIIdResetReaction);
        EXPECT_EQ(frame(), QRectF(0, 0, 1200, 800)) << qPrintable(step);
    }
}
