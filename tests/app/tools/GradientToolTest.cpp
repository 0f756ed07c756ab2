#include "KeptReports.h"
#include "ToolTest.h"
#include "commands/notifications.h"
#include "layers/KXMask.h"
#include "notifications/KXNotification.h"
#include "tools/masks/KXGradientModeController.h"
#include "turnedCrop.h"

namespace {

class GradientToolTest : public ToolTest {
protected:
    // A photograph of 1200 x 800 pixels. What is seen of it begins at (40, 40) and is 600 points
    // long and 400 wide.
    void open(KXMode mode, int orientation = 1, const std::optional<HWNCropDescription>& crop = {})
    {
        canvas.setMainModel(nullptr);
        const QSize view(680, 480);
        canvas.contentView()->resize(orientation < 5 ? view : view.transposed());

        const auto picture = loadedPicture({1200, 800});
        picture->setOrientationSilent(orientation);
        picture->setCropDescription(crop);
        layer = picture->createLayer();
        picture->setActiveLayer(layer);
        show(picture);
        enter(mode);
    }

    void drag(QPoint from, QPoint to) { dragMouse(*canvas.imageView, from, to); }

    double maskAt(QPointF pixel) const // from the bottom left
    {
        const auto pixels = layer->mask()->state()->pixels;
        if (!pixels.exist())
            return -1;
        const QPoint place(int(pixel.x()), int(800 - pixel.y()));
        return pixels.read({place, QSize(1, 1)}).at<quint16>(0, 0) / 65535.;
    }
    bool showsHint() const
    {
        return canvas.contentView()->findChild<QWidget*>("messageTextField")->isVisible();
    }

    std::shared_ptr<KXLayer> layer;
};

} // namespace

// Always from the upper left of what is seen to the left of its middle.
TEST_F(GradientToolTest, DrawsUnderThePointer)
{
    const struct {
        const char* what;
        int orientation;
        std::optional<HWNCropDescription> crop;
        QPointF from, to; // in fractions of the stored photograph
    } cases[] = {
        {"upright", 1, {}, {0.2, 0.8}, {0.4, 0.5}},
        {"mirrored", 2, {}, {0.8, 0.8}, {0.6, 0.5}},
        {"on its head", 3, {}, {0.8, 0.2}, {0.6, 0.5}},
        {"on its head and mirrored", 4, {}, {0.2, 0.2}, {0.4, 0.5}},
        {"standing and mirrored", 5, {}, {0.2, 0.8}, {0.5, 0.6}},
        {"standing", 6, {}, {0.2, 0.2}, {0.5, 0.4}},
        {"standing the other way and mirrored", 7, {}, {0.8, 0.2}, {0.5, 0.4}},
        {"standing the other way", 8, {}, {0.8, 0.8}, {0.5, 0.6}},
        {"cropped and turned", 1, turnedCrop(), {0.33313, 0.60231}, {0.45100, 0.48510}},
    };
    for (const auto& [what, orientation, crop, from, to] : cases) {
        const QPointF press(from.x() * 1200, from.y() * 800), release(to.x() * 1200, to.y() * 800);
        const QPointF way = release - press, pixel = way / std::hypot(way.x(), way.y());
        const bool isStanding = orientation >= 5;
        const QPoint seenFrom = isStanding ? QPoint(120, 160) : QPoint(160, 120);
        const QPoint seenTo = isStanding ? QPoint(200, 340) : QPoint(280, 240);

        open(KXModeGradient, orientation, crop);
        drag(seenFrom, seenTo);
        const QPointF middle = press + way / 2;
        EXPECT_GT(maskAt(middle - pixel), 0.5) << what;
        EXPECT_LT(maskAt(middle + pixel), 0.5) << what;
        EXPECT_GT(maskAt(press - pixel), 0.9999) << what;
        EXPECT_LT(maskAt(release + pixel), 0.0001) << what;

        open(KXModeRadial, orientation, crop);
        drag(seenFrom, seenTo);
        const QPointF between = press + 1.5 * way;
        EXPECT_GT(maskAt(between - pixel), 0.5) << what;
        EXPECT_LT(maskAt(between + pixel), 0.5) << what;
    }
}

TEST_F(GradientToolTest, MakesOneStepOfAGradient)
{
    for (const auto& [mode, name] : {std::pair(KXModeGradient, "Gradient Mask: Apply"),
             std::pair(KXModeRadial, "Radial Mask: Apply")}) {
        const KeptReports kept;
        open(mode);
        const auto history = document->historyManager();
        const qint64 steps = history->levelsOfHistory();
        EXPECT_TRUE(showsHint());
        state->transitStartWithRelease(KXModeHand);
        EXPECT_EQ(history->levelsOfHistory(), steps) << "left without a gradient";
        EXPECT_FALSE(document->hasChanges() || showsHint());

        state->transitStartWithRelease(mode);
        drag({160, 120}, {280, 240});
        EXPECT_FALSE(showsHint());
        EXPECT_TRUE(document->hasChanges());
        drag({340, 300}, {360, 300}); // on
        KXUIReaction(*document).reactionMark(KXUIIdUndo);
        EXPECT_EQ(maskAt({240, 640}), -1);
        EXPECT_TRUE(showsHint());
        EXPECT_FALSE(document->hasChanges());
        KXUIReaction(*document).reactionMark(KXUIIdRedo);
        EXPECT_GT(maskAt({240, 640}), 0.9);

        KXUIReaction(*document).reactionMark(KXUIIdUndo);
        drag({160, 120}, {280, 240});
        state->transitStartWithRelease(KXModeHand);
        EXPECT_EQ(history->levelsOfHistory(), steps + 1);
        EXPECT_EQ(history->undoActionName(), name);
        EXPECT_GT(maskAt({240, 640}), 0.9);
        EXPECT_EQ(kept.names().filter("Gradient Mask").size(), 1)
            << "what was undone doesn't count";
    }
}

TEST_F(GradientToolTest, FollowsTheHistoryWithItsHandles)
{
    for (const auto& [mode, middle] :
        {std::pair(KXModeGradient, QPoint(220, 180)), std::pair(KXModeRadial, QPoint(160, 120))}) {
        open(mode);
        const auto look = [this] { // of the mask along a line, the layer and the handles
            QStringList values{showsHint() ? "hint" : "handles", QString::number(layer->amount())};
            for (const double x : {240., 360., 480., 600.})
                values << QString::number(maskAt({x, 880 - x}), 'f', 2);
            return values.join(' ');
        };
        const auto move = [&, from = middle] { drag(from, from + QPoint(60, 60)); };
        const std::function<void()> changes[] = {
            [&] {
                drag({160, 120}, {280, 240});
            },
            [&] { layer->setAmount(0.5); },
            move,
            [&] { layer->mask()->invertMask(); },
            [&] { layer->setAmount(0.7); },
        };
        QStringList looks{look()};
        for (const auto& change : changes) {
            change();
            looks << look();
        }
        const auto history = document->historyManager();
        for (const int step : {4, 3, 2, 1, 0}) {
            history->undo();
            EXPECT_EQ(look(), looks[step]) << mode;
        }
        for (const int step : {1, 2}) {
            history->redo();
            EXPECT_EQ(look(), looks[step]) << mode;
        }
        move();
        EXPECT_EQ(look(), looks[3]) << "taken where they were " << mode;
    }
}

TEST_F(GradientToolTest, FollowsTheHistoryWithItsMode)
{
    open(KXModeGradient);
    KXGradientModeController strip;
    strip.setMainModel(document);
    strip.view();
    drag({160, 120}, {280, 240});
    layer->setAmount(0.5);
    strip.subtractModeButton->click();
    EXPECT_EQ(maskAt({240, 640}), 0);

    const auto history = document->historyManager();
    history->undo();
    EXPECT_TRUE(strip.addModeButton->isChecked());
    history->redo();
    EXPECT_TRUE(strip.subtractModeButton->isChecked());
    history->undo();
    postNotificationName(kKXChangeGradientSize, {}, 0.0); // as by a touch of the handles
    EXPECT_GT(maskAt({240, 640}), 0.9);
}

TEST_F(GradientToolTest, ShowsTheMaskInRedAfterAZoom)
{
    const auto isRed = [this] { // in the upper left, where the gradient begins
        const QColor color
            = canvas.imageView->grab({60, 60, 1, 1}).toImage().pixelColor(0, 0).toRgb();
        return color.red() > color.green() + 20;
    };
    for (const KXMode mode : {KXModeGradient, KXModeRadial}) {
        open(mode);
        drag({160, 120}, {280, 240});
        enter(KXModeHand);
        canvas.imageView->zoomToPercentage(100);
        EXPECT_FALSE(isRed()) << mode;
        processor->setShowMask(true);
        enter(mode); // fits the picture to the view
        EXPECT_TRUE(processEventsUntil(isRed)) << mode;
    }
}

TEST_F(GradientToolTest, AnswersWhatStripAndCommandsTell)
{
    const QPointF press(240, 640), release(480, 400);
    const auto undo = [&](KXUIMark mark) {
        KXUIReaction(*document).reactionMark(mark);
        QCoreApplication::processEvents(); // steps last for a turn of the event loop
        KXUIReaction(*document).reactionMark(KXUIIdUndo);
        EXPECT_EQ(processor->layers().size(), 2) << mark;
    };
    const struct {
        const char* what;
        KXMode mode;
        std::function<void()> change;
        double atPress, atRelease;
    } cases[] = {
        {"subtracts", KXModeGradient, [&] { state->gradientToolSubtractModeButtonClicked(); }, 0,
            1},
        {"adds again", KXModeGradient,
            [&] {
                state->gradientToolSubtractModeButtonClicked();
                state->gradientToolAddModeButtonClicked();
            },
            1, 0},
        {"turns", KXModeGradient, [&] { postNotificationName(kKXChangeGradientRotate, {}, M_PI); },
            0, 1},
        {"goes on with an inverted mask", KXModeGradient,
            [&] {
                layer->mask()->invertMask();
                postNotificationName(kKXChangeGradientSize, {}, 0.0);
            },
            0, 1},
        {"inverts", KXModeRadial, [&] { state->radialGradientToolInvertButtonClicked(); }, 0, 0},
        {"goes on with an inverted mask", KXModeRadial,
            [&] {
                layer->mask()->invertMask();
                postNotificationName(kKXChangeRadialGradientSize, {}, 0.0);
            },
            0, 0},
        {"is reset", KXModeRadial,
            [&] { KXUIReaction(*document).reactionMark(KXUIIdResetReaction); }, -1, -1},
        {"comes back after a reset", KXModeRadial, [&] { undo(KXUIIdResetReaction); }, 1, 1},
        {"outlives a new layer", KXModeRadial, [&] { undo(KXUIIdAddAdjustmentLayer); }, 1, 1},
        {"outlives a copy", KXModeRadial, [&] { undo(KXUIIdLayerDuplicate); }, 1, 1},
    };
    for (const auto& [what, mode, change, atPress, atRelease] : cases) {
        open(mode);
        drag({160, 120}, {280, 240});
        change();
        EXPECT_NEAR(maskAt(press), atPress, 0.001) << what;
        EXPECT_NEAR(maskAt(release), atRelease, 0.001) << what;
    }
}

TEST_F(GradientToolTest, BeginsAnewOnAnotherLayer)
{
    open(KXModeGradient);
    const auto other = processor->createLayer();
    processor->setEditedLayer(layer);
    QTest::mousePress(canvas.imageView, Qt::LeftButton, {}, {160, 120});
    moveMouse(*canvas.imageView, {280, 240});
    processor->setEditedLayer(other);
    moveMouse(*canvas.imageView, {300, 260});
    QTest::mouseRelease(canvas.imageView, Qt::LeftButton, {}, {300, 260});
    EXPECT_FALSE(other->hasMask()) << "the drag ended with the layer where it began";
    EXPECT_TRUE(layer->hasMask() && !layer->mask()->hasOpenGradient());
    EXPECT_TRUE(showsHint());
}
