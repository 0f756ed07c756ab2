#include "ToolTest.h"
#include "editors/KXFiltersVCFactory.h"
#include "editors/KXSegmentModeEffectViewController.h"
#include "layers/KXIPEffectsProvider.h"
#include "pictures/KXImage.h"
#include "tools/ValueView.h"
#include "tools/bands/KXTopBottomTuningModeViewController.h"
#include "turnedCrop.h"

namespace {

// A filter that is set on the picture, by the button of its editor. What is seen of the photograph
// of 1200 x 800 pixels begins at (40, 40) and is 600 points long and 400 wide.
class PlacedFiltersTest : public ToolTest {
protected:
    ~PlacedFiltersTest() override
    {
        if (editor)
            editor->setViewModel(nullptr);
    }

    void open(const char* filterName, int orientation = 1,
        const std::optional<HWNCropDescription>& crop = {},
        const std::shared_ptr<KXImageProcessor>& photograph = loadedPicture({1200, 800}))
    {
        canvas.setMainModel(nullptr);
        const QSize view(680, 480);
        canvas.contentView()->resize(orientation < 5 ? view : view.transposed());
        photograph->setOrientationSilent(orientation);
        photograph->setCropDescription(crop);
        show(photograph);
        filter = photograph->effectsProvider()->makeAdjustmentLayerWithIdentifier(
            QString(filterName) + "AdjustmentLayer", photograph->activeLayer());
        photograph->activeLayer()->addLayer(filter);
        edit(effect());
    }
    void edit(const std::shared_ptr<KXImageEffect>& edited)
    {
        editor = std::dynamic_pointer_cast<KXSegmentModeEffectViewController>(
            KXFiltersVCFactory::filterVCForIdentifier(edited->identifier()));
        editor->view();
        editor->setViewModel(std::make_shared<KXEffectViewModel>(document, filter, edited));
    }
    void begin(KXMode mode)
    {
        editor->operationButton->click();
        wait(mode);
    }

    std::shared_ptr<KXImageEffect> effect() const { return filter->effects().front(); }
    double value(const char* name) const
    {
        return effect()->parameterWithIdentifier(name)->value();
    }
    void drag(QPoint from, QPoint to) // on a way with a bend
    {
        QTest::mousePress(canvas.imageView, Qt::LeftButton, {}, from);
        for (const QPoint place : {QPoint(from.x(), to.y()), (from + to) / 2, to}) {
            moveMouse(*canvas.imageView, place);
            QCoreApplication::processEvents(); // each step in a turn of its own
        }
        QTest::mouseRelease(canvas.imageView, Qt::LeftButton, {}, to);
    }
    qint64 steps() const { return document->historyManager()->currentLevelOfHistory(); }

    cv::Mat picture() const // cropped, in stored orientation
    {
        cv::Mat pixels;
        processor->render({}, [&](const RenderAnswer& answer) { pixels = answer.image->pixels(); });
        EXPECT_TRUE(processEventsUntil([&] { return !pixels.empty(); }));
        return pixels;
    }
    cv::Vec3f colorAt(const cv::Mat& pixels, QPointF place) const // of the canvas
    {
        const QPointF pixel = canvas.imageView->transformPointToCroppedImageCoordinateSystem(
            {place.x(), canvas.imageView->height() - place.y()});
        return pixels.at<cv::Vec3f>(int(pixels.rows - pixel.y()), int(pixel.x()));
    }

    std::shared_ptr<KXLayer> filter;
    std::shared_ptr<KXSegmentModeEffectViewController> editor;
};

} // namespace

TEST_F(PlacedFiltersTest, MeetUnderTheLineOfTheirBand)
{
    const std::pair<int, std::optional<HWNCropDescription>> cases[] = {{1, {}}, {2, {}}, {3, {}},
        {4, {}}, {5, {}}, {6, {}}, {7, {}}, {8, {}}, {1, turnedCrop()}, {6, turnedCrop()}};
    for (const auto& [orientation, crop] : cases) {
        open("TopBottomLighting", orientation, crop);
        effect()->setValues({{"TopLighting", -100}, {"Blend", 0}}, "Dark");
        begin(KXModeAdjGradient);
        const QPoint middle = canvas.imageView->rect().center(), place = middle + QPoint(30, -60);
        drag(middle, place);
        const cv::Mat pixels = picture();
        for (const int x : {-20, 0, 90}) {
            EXPECT_LT(colorAt(pixels, place + QPointF(x, -1))[1], 0.4) << orientation;
            EXPECT_GT(colorAt(pixels, place + QPointF(x, 2))[1], 0.45) << orientation;
        }
    }
}

TEST_F(PlacedFiltersTest, MakeOneStepOfADrag)
{
    open("TopBottomLighting");
    begin(KXModeAdjGradient);
    const QPoint middle = canvas.imageView->rect().center();
    const qint64 before = steps();
    drag(middle, middle + QPoint(30, 60));
    drag(middle + QPoint(200, 60), middle + QPoint(200, 230)); // turns it
    EXPECT_EQ(steps(), before + 2);
    EXPECT_NEAR(value("VerticalShift"), 65, 0.5);
    EXPECT_NEAR(value("Rotation"), 45, 0.5);

    auto& rotation = *optionsAs<KXTopBottomTuningModeViewController>().values.front();
    EXPECT_EQ(rotation.button->text(), "45°");
    rotation.label->dragBy(-15);
    EXPECT_NEAR(value("Rotation"), 30, 0.5);
    undo();
    undo();
    EXPECT_EQ(rotation.button->text(), "0°");
    undo();
    drag(middle, middle + QPoint(0, -60)); // the handle is there again
    EXPECT_NEAR(value("VerticalShift"), 35, 0.5);

    processor->activeLayer()->removeLayer(filter);
    wait(KXModeHand);
}

TEST_F(PlacedFiltersTest, KeepTheLinesWhereTheBandEnds)
{
    open("TopBottomLighting");
    effect()->setValues({{"Blend", 100}}, "Blend");
    begin(KXModeAdjGradient);
    // The upper line. The middle stops at the edge of the picture.
    QTest::mousePress(canvas.imageView, Qt::LeftButton, {}, {440, 40});
    for (const int y : {-800, -900})
        moveMouse(*canvas.imageView, {440, y});
    QTest::mouseRelease(canvas.imageView, Qt::LeftButton, {}, {440, -900});
    EXPECT_EQ(value("VerticalShift"), 0);
    EXPECT_EQ(value("Blend"), 200);
    drag({440, 438}, {440, 238}); // the lower one is as far away as the band reaches
    EXPECT_NEAR(value("Blend"), 100, 2);
}

TEST_F(PlacedFiltersTest, KeepTheSunWithinReach)
{
    open("SunRays", 6);
    begin(KXModeSunLightRays); // at half of the width, a fifth of the height
    drag({240, 300}, {100, 300}); // not at the sun
    EXPECT_EQ(value("X"), 50);
    drag({240, 160}, {140, 340});
    EXPECT_NEAR(value("X"), 25, 0.5);
    EXPECT_NEAR(value("Y"), 50, 0.5);

    drag({140, 340}, {-900, 340}); // its mark stays at the edge of the view
    EXPECT_EQ(value("X"), -50);
    drag({8, 340}, {140, 340});
    EXPECT_NEAR(value("X"), 25, 1);
}

TEST_F(PlacedFiltersTest, BringTheVignetteToAClick)
{
    HWNCropDescription crop = HWNCropDescription::descriptionForImageSize({1200, 800});
    crop.setCropRect({0, 0, 600, 400});
    const struct {
        int orientation;
        double cropMode, x, y; // of a click in the middle of the right half
    } cases[] = {{1, 0, 50, 0}, {1, 10, -25, 50}, {6, 0, 50, 0}, {6, 10, -25, -50}};
    for (const auto& [orientation, cropMode, x, y] : cases) {
        open("Vignette", orientation, crop);
        effect()->setValues({{"CropMode", cropMode}}, "Crop Mode");
        begin(KXModeVingette);
        const qint64 before = steps();
        const QRectF seen = canvas.imageView->frameForImageVisiblePart();
        QTest::mouseClick(canvas.imageView, Qt::LeftButton, {},
            QPointF(seen.x() + 0.75 * seen.width(), canvas.imageView->height() - seen.center().y())
                .toPoint());
        wait(KXModeHand);
        EXPECT_NEAR(value("Offset X"), x, 0.5) << orientation << " " << cropMode;
        EXPECT_NEAR(value("Offset Y"), y, 0.5) << orientation << " " << cropMode;
        EXPECT_EQ(steps(), before + 1);
    }
}

TEST_F(PlacedFiltersTest, KeepTheOvalInFocusWhereItIsPlaced)
{
    open("FocusBlur");
    const auto& toolbar = *canvas.previewAdditionalToolbar.view();
    const auto isOpen = [&] {
        EXPECT_EQ(editor->operationButton->isChecked(), toolbar.isVisible());
        return toolbar.isVisible();
    };
    const auto clickButton = [&] { editor->operationButton->click(); };
    clickButton();
    EXPECT_TRUE(isOpen());
    EXPECT_GT(value("Amount"), 0) << "there is something to see";
    const QRectF seen = canvas.imageView->frameForImageVisiblePart();
    const QPoint middle(
        int(seen.center().x()), int(canvas.imageView->height() - seen.center().y()));
    const qint64 before = steps();
    drag(middle, middle - QPoint(int(seen.width() / 4), 0));
    EXPECT_NEAR(value("RelativeOriginX"), 0.25, 0.01);
    EXPECT_EQ(steps(), before + 1);
    undo();
    EXPECT_EQ(value("RelativeOriginX"), 0.5);
    EXPECT_TRUE(isOpen());

    const std::pair<const char*, std::function<void()>> ways[] = {
        {"a second click", clickButton},
        {"Escape", [&] { KXUIReaction(*document).reactionMark(KXUIIdEscReaction); }},
        {"Apply", [&] { toolbar.findChild<QAbstractButton*>("applyButton")->click(); }},
        {"another tool", [&] { enter(KXModeBrush); }},
        {"the end of the filter", [&] { processor->activeLayer()->removeLayer(filter); }},
    };
    for (const auto& [way, leave] : ways) {
        if (!isOpen())
            clickButton(); // from the brush, too
        EXPECT_TRUE(processEventsUntil(isOpen)) << way;
        leave();
        EXPECT_TRUE(processEventsUntil([&] { return !isOpen(); })) << way;
    }
}

// ---- the pipette

TEST_F(PlacedFiltersTest, TakeTheWhiteBalanceFromWhatTheyGet)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("wall.png");
    QImage wall(1200, 800, QImage::Format_RGB32);
    wall.fill(QColor(150, 125, 95)); // grey in the light of a lamp
    wall.save(path);
    open("WhiteBalance", 1, {}, loadedPicture({QUrl::fromLocalFile(path)}));
    const auto later = processor->effectsProvider()->makeAdjustmentLayerWithIdentifier(
        "BlackWhiteAdjustmentLayer", processor->activeLayer());
    processor->activeLayer()->addLayer(later);
    later->setEnabled(true);

    const auto press = [&] {
        KXUIReaction(*document).reactionMark(KXUIIdWhiteBalancePipette); // w
    };
    press();
    wait(KXModePipette);
    EXPECT_TRUE(editor->operationButton->isChecked());
    press();
    wait(KXModeHand);

    press();
    wait(KXModePipette);
    const qint64 before = steps();
    QTest::mouseClick(canvas.imageView, Qt::LeftButton, {}, {200, 200});
    press(); // gives it up while it is measured
    wait(KXModeHand);
    picture(); // is rendered after that
    EXPECT_EQ(steps(), before);

    press();
    wait(KXModePipette);
    QTest::mouseClick(canvas.imageView, Qt::LeftButton, {}, {200, 200});
    wait(KXModeHand);
    EXPECT_EQ(steps(), before + 1);
    later->setEnabled(false);
    const cv::Vec3f color = colorAt(picture(), {200, 200});
    EXPECT_NEAR(color[0], color[1], 0.01);
    EXPECT_NEAR(color[2], color[1], 0.01);
}

TEST_F(PlacedFiltersTest, PutAwayThePipetteOfTheDevelopment)
{
    open("SkinSoftener"); // the only filter of the list
    filter = processor->activeLayer()->developLayer();
    edit(filter->subLayers().back()->effects().front());
    begin(KXModePipette);
    KXUIReaction(*document).reactionMark(KXUIIdWhiteBalancePipette);
    wait(KXModeHand);
}

TEST_F(PlacedFiltersTest, PickSkinInTheWholePhotograph)
{
    HWNCropDescription crop = HWNCropDescription::descriptionForImageSize({1200, 800});
    crop.setCropRect({300, 400, 600, 400});
    open("SkinSoftener", 1, crop);
    const auto pick = [&](const char* button) {
        editor->view()->findChild<QAbstractButton*>(button)->click();
        wait(KXModePipette);
        QTest::mouseClick(canvas.imageView, Qt::LeftButton, {}, {40, 439}); // the lower left corner
        wait(KXModeHand);
        return effect()->parameterWithIdentifier("Additional colors")->optionalData().toList();
    };
    QVariantList colors = pick("excludedColorsPipette");
    ASSERT_EQ(colors.size(), 2);
    EXPECT_EQ(colors[0], "excluded_color");
    EXPECT_NEAR(colors[1].toMap()["X"].toDouble(), 300, 2);
    EXPECT_NEAR(colors[1].toMap()["Y"].toDouble(), 400, 2);
    EXPECT_EQ(pick("includedColorsPipette").size(), 4);
    EXPECT_EQ(pick("operationButton").size(), 2) << "a new list";
}
