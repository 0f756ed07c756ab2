#include "ToolTest.h"
#include "tools/masks/KXBrushSettings.h"

namespace {

// A photograph of 1200 x 800 with a layer above it, half as large on the canvas.
class BrushToolTest : public ToolTest {
protected:
    BrushToolTest()
        : layer(showLayer())
        , brush(*state->settings<KXBrushSettings>())
    {
        brush.setBrushRadius(10);
        brush.setSoftness(0);
        enter(KXModeBrush);
    }
    KXLayer::Ref showLayer()
    {
        const auto picture = loadedPicture({1200, 800});
        const auto added = picture->createLayer();
        added->setName("Sky");
        picture->setActiveLayer(added);
        show(picture);
        return added;
    }

    void press(QPoint place, Qt::KeyboardModifiers keys = {})
    {
        QTest::mousePress(canvas.imageView, Qt::LeftButton, keys, place);
    }
    void move(QPoint place) { moveMouse(*canvas.imageView, place); }
    void release(QPoint place)
    {
        QTest::mouseRelease(canvas.imageView, Qt::LeftButton, {}, place);
        QCoreApplication::processEvents(); // what was registered owns the changes of one turn
    }
    void click(QPoint place, Qt::KeyboardModifiers keys = {})
    {
        press(place, keys);
        release(place);
    }
    double maskAt(QPoint place) const { return ToolTest::maskAt(place, *layer->mask()); }

    const KXLayer::Ref layer;
    KXBrushSettings& brush;
};

} // namespace

TEST_F(BrushToolTest, PaintsUnderThePointer)
{
    const struct {
        int orientation;
        double angle; // of the crop
    } cases[] = {{1, 0}, {2, 0.2}, {3, 0}, {5, 0}, {6, 0}, {6, 0.3}, {8, -0.2}};
    for (const auto& [orientation, angle] : cases) {
        processor->setOrientationSilent(orientation);
        auto crop = HWNCropDescription::descriptionForImageSize({1200, 800});
        crop.setCropRect({250, 150, 600, 450});
        crop.setRotation(angle);
        processor->setCropDescription(crop);
        canvas.road().configureWithProcessor(processor);

        const QPoint place(300, 190);
        click(place);
        for (const QPoint way : {QPoint(8, 0), QPoint(-8, 0), QPoint(0, 8), QPoint(0, -8)})
            EXPECT_EQ(maskAt(place + way), 1) << orientation << ' ' << angle;
        for (const QPoint way : {QPoint(12, 0), QPoint(-12, 0), QPoint(0, 12), QPoint(0, -12)})
            EXPECT_EQ(maskAt(place + way), 0) << orientation << ' ' << angle;
        layer->applyMask(nullptr);
    }
}

TEST_F(BrushToolTest, MakesEachStrokeOneStep)
{
    const auto history = document->historyManager();
    const auto before = history->currentLevelOfHistory();
    press({200, 200});
    move({220, 200});
    move({240, 200});
    release({240, 200});
    EXPECT_EQ(history->currentLevelOfHistory(), before + 1);
    EXPECT_EQ(history->undoActionName(), "Sky: Brush Stroke");

    click({400, 300}, Qt::ShiftModifier);
    EXPECT_EQ(maskAt({320, 250}), 1) << "Shift leads on in a straight line";
    EXPECT_EQ(history->currentLevelOfHistory(), before + 2);

    brush.setDrawState(KXBrushSettings::Erase);
    click({320, 250}, Qt::ShiftModifier);
    EXPECT_EQ(maskAt({320, 250}), 0);
    EXPECT_EQ(maskAt({360, 275}), 1) << "an eraser begins anew";

    history->undo();
    EXPECT_EQ(maskAt({320, 250}), 1);
    history->undo();
    EXPECT_EQ(maskAt({320, 250}), 0);
    EXPECT_EQ(maskAt({220, 200}), 1);
    KXUIReaction(*document).reactionMark(KXUIIdResetReaction);
    EXPECT_FALSE(layer->hasMask()) << "as it was on entering";
    KXUIReaction(*document).reactionMark(KXUIIdResetReaction);
    EXPECT_EQ(history->currentLevelOfHistory(), before + 2) << "nothing was left to reset";
}

TEST_F(BrushToolTest, ErasesWhileControlIsHeld)
{
    press({200, 200});
    move({300, 200});
    release({300, 200});
    press({220, 200}, Qt::ControlModifier);
    move({260, 200});
    EXPECT_EQ(maskAt({240, 200}), 0);
    brush.flagsChanged({}); // in the middle of the stroke
    move({260, 240});
    release({260, 240});
    EXPECT_EQ(maskAt({260, 235}), 1);
    document->historyManager()->undo();
    EXPECT_EQ(maskAt({260, 235}), 0) << "only what was drawn after the key was let go";
    EXPECT_EQ(maskAt({240, 200}), 0);
}

TEST_F(BrushToolTest, KeepsTheMarksOfClippedPlaces)
{
    const auto rendersDuringStroke = [this] {
        EXPECT_TRUE(processEventsUntil([this] { return canvas.road().showsSharpPreview(); }));
        press({200, 200});
        const auto renders = canvas.road().tool->renders();
        release({200, 200});
        return renders;
    };
    EXPECT_EQ(rendersDuringStroke(), CanvasTool::Nothing);
    state->setHotPixelsShown(true);
    EXPECT_EQ(rendersDuringStroke(), CanvasTool::OnlySharp);
}

TEST_F(BrushToolTest, EndsWithItsLayer)
{
    const auto inHand = [this] { return state->isCurrentMode({KXModeHand}); };
    EXPECT_EQ(processor->editedLayer(), layer);
    press({200, 200});
    processor->removeLayer(layer); // in the middle of a stroke
    move({240, 200});
    release({240, 200});
    EXPECT_TRUE(processEventsUntil(inHand));
    EXPECT_FALSE(processor->editedLayer());

    document->historyManager()->undo();
    EXPECT_EQ(processor->activeLayer()->name(), "Sky");
    EXPECT_TRUE(state->transitStartWithRelease(KXModeBrush));
    EXPECT_EQ(processor->editedLayer(), processor->activeLayer());
    KXUIReaction(*document).reactionMark(KXUIIdDoneReaction);
    EXPECT_TRUE(processEventsUntil(inHand));
    EXPECT_FALSE(processor->editedLayer());
}
