#include "ToolTest.h"
#include "children.h"
#include "controls/KXButton.h"
#include "layers/KXLayer.h"
#include "text/KXEditableTextField.h"
#include "tools/crop/KXCropModeSettings.h"

namespace {

class CropToolTest : public ToolTest {
protected:
    CropToolTest()
        : ToolTest({720, 520})
    {
    }

    void open(int orientation)
    {
        const auto picture = loadedPicture({1200, 800});
        picture->setOrientationSilent(orientation);
        show(picture);
        enter(KXModeCrop);
    }
    void drag(QPoint from, QPoint way) { dragMouse(*canvas.imageView, from, from + way); }
    KXCropModeSettings& settings() const { return *state->settings<KXCropModeSettings>(); }
    QRectF frame() const { return settings().frame()->crop().cropRect(); }
    template <class W> W& control(const char* name) const
    {
        return *childOf<W>(strip.view(), name);
    }
    KXEditableTextField& beginTyping(const char* name, const char* text)
    {
        auto& field = control<KXEditableTextField>(name);
        field.setEditingEnabled(true);
        field.setText(text);
        return field;
    }
    void type(const char* name, const char* text)
    {
        QTest::keyClick(&beginTyping(name, text), Qt::Key_Return);
    }
    QRectF crop() const
    {
        return processor->cropDescription() ? processor->cropDescription()->cropRect() : QRectF();
    }
};

} // namespace

// Seen at half its size from (60, 60), or standing with 1/3 of it from (227, 60).
TEST_F(CropToolTest, FollowsThePointerInEveryOrientation)
{
    const struct {
        const char* what;
        int orientation;
        QPoint press, way;
        QRectF frame;
    } cases[] = {
        {"the right edge", 1, {658, 260}, {-50, 30}, {0, 67, 1000, 666}},
        {"the upper right corner", 1, {658, 62}, {-60, 40}, {0, 0, 960, 640}},
        {"the right edge of a photograph on its head", 3, {658, 260}, {-50, 0},
            {200, 67, 1000, 666}},
        {"the upper edge of a standing photograph", 6, {360, 62}, {0, 50}, {300, 100, 900, 600}},
    };
    for (const auto& [what, orientation, press, way, expected] : cases) {
        open(orientation);
        EXPECT_DOUBLE_EQ(state->imageScale, orientation > 4 ? 1 / 3. : 0.5) << what;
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
            drag({658, 260}, {-50, 0});
        leave(apply);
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
        EXPECT_EQ(control<KXEditableTextField>("widthTextField").text(), "1200")
            << qPrintable(step);

        drag({658, 260}, {-50, 0});
        EXPECT_EQ(frame().width(), 1000)
            << qPrintable(step) << ": the frame still takes the pointer";
        KXUIReaction(*document).reactionMark(KXUIIdResetReaction);
        EXPECT_EQ(frame(), QRectF(0, 0, 1200, 800)) << qPrintable(step);
    }
}

TEST_F(CropToolTest, TurnsThePhotographByADragBesideTheFrame)
{
    for (const int orientation : {1, 2, 5, 6}) {
        open(orientation);
        const QPoint aboveItsMiddle(360, 30);
        drag(aboveItsMiddle, {40, 0});
        const double way = std::atan2(40, 230);
        EXPECT_NEAR(settings().frame()->angle(), way / 2, 1e-9) << orientation;
        EXPECT_FALSE(settings().frame()->isTurning()) << "the guides are back";
        drag(aboveItsMiddle, {-900, 0});
        EXPECT_LT(settings().frame()->angle(), 0) << orientation;
    }
}

TEST_F(CropToolTest, EntersAtOnceWithThePhotographThatTheCanvasHas)
{
    open(1);
    leave(false);
    state->transitStartWithRelease(KXModeCrop);
    EXPECT_TRUE(state->isCurrentMode({KXModeCrop}));
    leave(false);
    processor->activeLayer()->setAmount(0.5);
    state->transitStartWithRelease(KXModeCrop);
    EXPECT_FALSE(state->isCurrentMode({KXModeCrop})) << "an old one would mislead";
    EXPECT_TRUE(processEventsUntil([&] { return state->isCurrentMode({KXModeCrop}); }));
}

// The photograph stands: 800 x 1200 are seen.
TEST_F(CropToolTest, MeansThePictureAsItIsSeenInTheStrip)
{
    open(6);
    settings().change([](CropFrame& frame) { frame.setAspectRatio(KXAspectRatio16x9); });
    EXPECT_EQ(control<KXButton>("btnRatio").text(), "16:9");
    EXPECT_EQ(control<KXEditableTextField>("widthTextField").text(), "800");
    EXPECT_EQ(control<KXEditableTextField>("heightTextField").text(), "450");

    type("widthTextField", "400");
    EXPECT_TRUE(state->isCurrentMode({KXModeCrop})) << "Return only ends the typing";
    EXPECT_EQ(control<KXEditableTextField>("heightTextField").text(), "225");
    control<KXButton>("lockButton").click();
    type("heightTextField", "");
    EXPECT_EQ(settings().frame()->size(), QSizeF(400, 50)) << "missing";
    type("heightTextField", "99999");
    EXPECT_EQ(settings().frame()->size(), QSizeF(400, 1200)) << "too high";

    control<KXButton>("rotateButton").click();
    EXPECT_EQ(control<KXEditableTextField>("widthTextField").text(), "1200");
    leave(true);
    EXPECT_EQ(processor->uprightImageSize(), QSizeF(1200, 400));
}

TEST_F(CropToolTest, EndsWhileASizeIsTyped)
{
    open(1);
    beginTyping("widthTextField", "400");
    state->transitStartWithRelease(KXModeHand);
    EXPECT_TRUE(processEventsUntil([&] { return state->isCurrentMode({KXModeHand}); }));
    EXPECT_EQ(crop().width(), 400) << "by another tool";

    open(1);
    beginTyping("widthTextField", "400");
    const std::weak_ptr closed = document;
    canvas.setMainModel(nullptr);
    processor = nullptr;
    state = nullptr;
    document = nullptr;
    strip.setMainModel(nullptr);
    EXPECT_TRUE(closed.expired()) << "with its document";
}

TEST_F(CropToolTest, KeepsTurnsAndGuidesWhenTheFrameIsGivenUp)
{
    open(1);
    const QPoint corner(658, 62);
    QTest::mousePress(canvas.imageView, Qt::LeftButton, {}, corner);
    control<KXButton>("rotateButton").click();
    moveMouse(*canvas.imageView, corner - QPoint(50, 0));
    QTest::mouseRelease(canvas.imageView, Qt::LeftButton, {}, corner);
    EXPECT_EQ(settings().frame()->size(), QSizeF(800, 1200)) << "a drag ends with the turn";
    control<KXButton>("goldenRationButton").click();
    drag({360, 260}, {0, 50});
    leave(false);
    EXPECT_EQ(processor->orientation(), 8);
    EXPECT_EQ(document->historyManager()->undoActionName(), "Rotate Left");
    EXPECT_TRUE(crop().isNull());
    state->transitStartWithRelease(KXModeCrop);
    EXPECT_TRUE(processEventsUntil([&] { return state->isCurrentMode({KXModeCrop}); }));
    EXPECT_TRUE(control<KXButton>("goldenRationButton").isChecked());
    leave(true);
    EXPECT_TRUE(crop().isNull()) << "guides alone are no crop";
}
