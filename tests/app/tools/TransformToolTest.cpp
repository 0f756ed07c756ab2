#include "ToolTest.h"
#include "controls/KXButton.h"
#include "layers/KXLayer.h"
#include "tools/transform/KXTransformModeViewController.h"
#include "turnedCrop.h"

namespace {

// A photograph of 1200 x 800 pixels below a second one of 600 x 400, which covers it. Half as
// large, its middle is seen at (360, 260).
class TransformToolTest : public ToolTest {
protected:
    void open(int orientation = 1, const std::optional<HWNCropDescription>& crop = {})
    {
        const auto picture = loadedPicture({1200, 800});
        picture->setOrientationSilent(orientation);
        picture->setCropDescription(crop);
        const auto other = loadedPicture({600, 400});
        layer = std::make_shared<KXLayer>();
        picture->addLayer(layer, 1);
        layer->setSource(other->initialLayer()->source());
        layer->setTextureScaleMode(1);
        picture->setActiveLayer(layer);
        picture->addLayer(std::make_shared<KXLayer>(), 2);
        show(picture);
        start = layer->snapshot()->affineTransform;
        enter();
    }
    void enter()
    {
        state->transitStartWithRelease(KXModeTransform);
        EXPECT_TRUE(state->isCurrentMode({KXModeTransform})) << "nothing to wait for";
    }

    void drag(QPoint from, QPoint way) { dragMouse(*canvas.imageView, from, from + way); }
    KXTransformSettings& settings() const { return *state->settings<KXTransformSettings>(); }
    const TransformFrame& frame() const { return *settings().frame(); }
    KXTransformModeViewController& options() const
    {
        return optionsAs<KXTransformModeViewController>();
    }
    static void type(KXEditableTextField& field, const char* text)
    {
        field.setEditingEnabled(true);
        field.setText(text);
        QTest::keyClick(&field, Qt::Key_Return);
    }

    std::shared_ptr<KXLayer> layer;
    std::optional<QTransform> start;
};

} // namespace

TEST_F(TransformToolTest, FollowsThePointer)
{
    const struct {
        const char* what;
        bool isLocked;
        QPoint press, way;
        QSizeF size;
        double angle;
        QPointF center; // on the canvas
    } cases[] = {
        {"inside", false, {300, 200}, {30, -20}, {1200, 800}, 0, {660, 440}},
        {"the right side", false, {638, 240}, {-100, 50}, {1000, 800}, 0, {500, 400}},
        {"the upper left corner", false, {42, 42}, {150, 50}, {900, 700}, 0, {750, 350}},
        {"the same past its opposite", false, {42, 42}, {750, 50}, {300, 700}, 0, {1350, 350}},
        {"with the ratio", true, {42, 42}, {90, 60}, {1020, 680}, 0, {690, 340}},
        {"a side with the ratio", true, {638, 240}, {-300, 0}, {600, 400}, 0, {300, 400}},
        {"a side onto the other one", false, {638, 240}, {-600, 0}, {1, 800}, 0, {0.5, 400}},
        {"around", false, {340, 20}, {220, 220}, {1200, 800}, -90, {600, 400}},
    };
    for (const auto& [what, isLocked, press, way, size, angle, center] : cases) {
        open();
        settings().setLocked(isLocked);
        drag(press, way);
        EXPECT_NEAR(frame().size().width(), size.width(), 1e-6) << what;
        EXPECT_NEAR(frame().size().height(), size.height(), 1e-6) << what;
        EXPECT_NEAR(frame().angle(), angle, 1e-6) << what;
        const QPointF middle = layer->affineTransform().map(QPointF(300, 200));
        EXPECT_LT(QLineF(middle, center).length(), 1e-6) << what;
        leave(true);
    }
}

TEST_F(TransformToolTest, MeansThePictureAsItIsSeen)
{
    const struct {
        const char* what;
        int orientation;
        std::optional<HWNCropDescription> crop;
        QSizeF size;
    } cases[] = {{"lying", 1, {}, {1200, 800}}, {"standing", 6, {}, {800, 1200}},
        {"mirrored and standing", 5, {}, {800, 1200}}, {"cropped", 1, turnedCrop(), {600, 400}},
        {"cropped and standing", 8, turnedCrop(), {400, 600}}};
    for (const auto& [what, orientation, crop, size] : cases) {
        open(orientation, crop);
        const auto seen = [&](QPointF pixel) {
            return canvas.imageView->transformFromPhotograph().map(
                layer->affineTransform().map(pixel));
        };
        const QPointF corner(0, 0), before = seen(corner), middle = seen({300, 200});
        EXPECT_NEAR(frame().size().width(), size.width(), 1e-6) << what;
        EXPECT_NEAR(frame().size().height(), size.height(), 1e-6) << what;
        EXPECT_NEAR(frame().angle(), 0, 1e-6) << what;

        const auto expectCorner = [&](QPointF way, const char* after) {
            EXPECT_LT(QLineF(seen(corner), middle + way).length(), 1e-6) << what << after;
        };
        const QPointF way = before - middle;
        options().flipHorButton->click();
        expectCorner({-way.x(), way.y()}, ", mirrored left to right");
        options().flipVertButton->click();
        expectCorner(-way, ", and top to bottom");
        options().rotateButton->click();
        expectCorner({way.y(), -way.x()}, ", and turned left");
        options().flipHorButton->click();
        expectCorner({-way.y(), -way.x()}, ", and mirrored again");
        leave(false);
    }
}

TEST_F(TransformToolTest, TakesTheChosenLayer)
{
    const struct {
        const char* what;
        std::function<KXLayer::Ref()> choose;
        bool isTopmost;
    } cases[] = {
        {"the photograph", [&] { return processor->initialLayer(); }, false},
        {"one without a picture", [&] { return processor->layers().back(); }, true},
        {"a hidden one",
            [&] {
                processor->initialLayer()->setEnabled(false);
                return processor->initialLayer();
            },
            true},
    };
    open();
    leave(false);
    layer->setName("Sky");
    processor->initialLayer()->setName("House");
    for (const auto& [what, choose, isTopmost] : cases) {
        processor->setActiveLayer(choose());
        enter();
        EXPECT_EQ(options().layerLabel->text(), isTopmost ? "Sky" : "House") << what;
        options().flipHorButton->click();
        EXPECT_EQ(layer->snapshot()->affineTransform != start, isTopmost) << what;
        leave(false);
    }
}

TEST_F(TransformToolTest, ShowsAllHandles)
{
    open();
    leave(false);
    canvas.imageView->zoomToPercentage(100);
    enter();
    EXPECT_TRUE(canvas.imageView->isFit());

    KXImageView& view = *canvas.imageView;
    const QPointF corner
        = (frame().toCanvas() * view.transformFromPhotograph()).map(QPointF(-1, 1));
    const QPoint handle(qRound(corner.x()) + 8, view.height() - qRound(corner.y()) + 2);
    EXPECT_EQ(view.grab().toImage().pixelColor(handle), QColor(Qt::white)) << "where it is";
    const double scale = view.imageScale();
    settings().change(
        "Resize", [](TransformFrame& frame) { frame.setSide(Qt::Vertical, 1600, true); });
    view.fitToScreen(false);
    const QRectF shown
        = (frame().toCanvas() * view.transformFromPhotograph()).mapRect(QRectF(-1, -1, 2, 2));
    EXPECT_TRUE(view.viewBounds().contains(shown));
    leave(true);
    EXPECT_DOUBLE_EQ(view.imageScale(), scale) << "it is the picture again that is fitted";
}

TEST_F(TransformToolTest, IsOneStepOrNone)
{
    const struct {
        const char* what;
        bool isDragged, apply, isStep;
    } cases[] = {{"applied", true, true, true}, {"given up", true, false, false},
        {"applied without a change", false, true, false}};
    for (const auto& [what, isDragged, apply, isStep] : cases) {
        open();
        const PictureState::Ref before = processor->snapshot();
        if (isDragged)
            drag({300, 200}, {30, 0});
        EXPECT_EQ(document->hasChanges(), isDragged) << what;
        leave(apply);
        EXPECT_EQ(layer->snapshot()->affineTransform != start, isStep) << what;
        EXPECT_EQ(document->historyManager()->canUndo(), isStep) << what;
        EXPECT_EQ(document->hasChanges(), isStep) << what;
        if (isStep) {
            EXPECT_EQ(document->historyManager()->undoActionName(), "Free Transform: Apply");
            undo();
        }
        EXPECT_EQ(layer->snapshot()->affineTransform, start) << what;
    }
}

TEST_F(TransformToolTest, HasItsOwnSteps)
{
    open();
    drag({300, 200}, {30, 0});
    const auto moved = layer->affineTransform();
    for (int i = 0; i < 4; ++i)
        options().rotateButton->click();
    EXPECT_EQ(layer->affineTransform(), moved) << "a whole turn";
    options().flipVertButton->click();
    options().flipVertButton->click();
    EXPECT_EQ(layer->affineTransform(), moved) << "mirrored twice";
    for (int i = 0; i < 6; ++i)
        undo();
    EXPECT_EQ(document->historyManager()->undoActionName(), "Move");
    undo();
    EXPECT_EQ(layer->snapshot()->affineTransform, start);
    EXPECT_EQ(options().widthTextField->text(), "1200");
    EXPECT_FALSE(document->historyManager()->canUndo()) << "what was before the tool";

    drag({638, 240}, {-100, 50});
    options().resetButton->click();
    EXPECT_EQ(layer->affineTransform(), *start);
    leave(true);
}

TEST_F(TransformToolTest, GoesOnWithADragAfterAnythingElse)
{
    const struct {
        const char* what;
        std::function<void()> happens;
    } cases[] = {
        {"the picture was zoomed", [this] { canvas.imageView->zoomToPercentage(100); }},
        {"the step was taken back", [this] { undo(); }},
    };
    for (const auto& [what, happens] : cases) {
        open();
        const auto held = [this](QPoint place) { // the pixel under the pointer
            const QPointF point(place.x(), canvas.imageView->height() - place.y());
            return layer->affineTransform().inverted().map(
                canvas.imageView->transformPointToImageCoordinateSystem(point));
        };
        const QPointF pixel = held({300, 200});
        QTest::mousePress(canvas.imageView, Qt::LeftButton, {}, {300, 200});
        moveMouse(*canvas.imageView, {330, 200});
        happens();
        moveMouse(*canvas.imageView, {340, 210});
        EXPECT_LT(QLineF(held({340, 210}), pixel).length(), 1e-6) << what;
        EXPECT_EQ(document->historyManager()->undoActionName(), "Move") << what;

        leave(true); // with the button still held
        enter();
        drag({300, 200}, {0, 30});
        EXPECT_EQ(document->historyManager()->undoActionName(), "Move") << what << ", next time";
        leave(true);
    }
}

TEST_F(TransformToolTest, TakesTypedNumbers)
{
    const struct {
        const char* what;
        bool isLocked, isWidth;
        const char* text;
        QSizeF size;
    } cases[] = {{"free", false, true, "300", {300, 800}},
        {"with the ratio", true, true, "300", {300, 200}},
        {"the height with it", true, false, "1600", {2400, 1600}},
        {"none", false, true, "", {1, 800}}, {"none with the ratio", true, true, "0", {1.5, 1}},
        {"too large", true, false, "99999", {99999, 66666}}};
    for (const auto& [what, isLocked, isWidth, text, size] : cases) {
        open();
        settings().setLocked(isLocked);
        type(*(isWidth ? options().widthTextField : options().heightTextField), text);
        EXPECT_TRUE(state->isCurrentMode({KXModeTransform})) << "Return only ends the typing";
        EXPECT_NEAR(frame().size().width(), size.width(), 1e-6) << what;
        EXPECT_NEAR(frame().size().height(), size.height(), 1e-6) << what;
        EXPECT_TRUE(options().applyButton->isEnabled()) << what;
        leave(true);
    }
}

TEST_F(TransformToolTest, WorksOnTheTopmostPictureThatIsShown)
{
    open();
    leave(true);
    layer->setEnabled(false);
    enter();
    drag({300, 200}, {30, 0});
    EXPECT_EQ(layer->snapshot()->affineTransform, start);
    EXPECT_TRUE(processor->initialLayer()->snapshot()->affineTransform);
    options().resetButton->click();
    EXPECT_FALSE(processor->initialLayer()->snapshot()->affineTransform);
    leave(true);
}

TEST_F(TransformToolTest, GoesOnWhenAChangeOfModeIsCalledOff)
{
    for (const QString& step :
        QStringList{kKXTransitChangeCheckNotification, kKXTransitPreEscapeNotification}) {
        open();
        drag({300, 200}, {30, 0});
        {
            KXObservers observers;
            observers.add(step, state, [this] { state->transitCancel(); });
            state->transitStartWithRelease(KXModeHand);
        }
        EXPECT_TRUE(state->isCurrentMode({KXModeTransform})) << qPrintable(step);
        const QPointF side = (frame().toCanvas() * canvas.imageView->transformFromPhotograph())
                                 .map(QPointF(1, 0));
        drag({int(side.x()), canvas.imageView->height() - int(side.y())}, {-100, 0});
        EXPECT_LT(frame().size().width(), 1150) << qPrintable(step);
        leave(false);
        EXPECT_EQ(document->historyManager()->undoActionName(), "Free Transform: Apply")
            << qPrintable(step) << ": the first part had been applied";
    }
}

TEST_F(TransformToolTest, EndsWhileTheAngleIsDragged)
{
    for (const char* control : {"angleSlider", "angleFineTuneTextField"})
        for (const bool isClosed : {false, true}) {
            open();
            auto& view = *options().view()->findChild<QWidget*>(control);
            const QPoint middle = view.rect().center();
            QTest::mousePress(&view, Qt::LeftButton, {}, middle);
            moveMouse(view, middle + QPoint(10, 0));
            EXPECT_NE(frame().angle(), 0) << control;
            if (!isClosed) {
                leave(true);
                EXPECT_NE(layer->snapshot()->affineTransform, start) << control;
                continue;
            }
            canvas.setMainModel(nullptr);
            processor = nullptr;
            state = nullptr;
            document = nullptr;
            strip.setMainModel(nullptr);
        }
}
