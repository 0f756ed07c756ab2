#include "document/RWCommon.h"
#include "document/KXImageProcessorViewModel.h"
#include "layers/filters.h"
#include "popovers/KXSuperPopoverController.h"
#include "sliders/KXSingleSliderPopoverController.h"
#include "wait.h"

#include "controls/KXAbstractButton.h"

#include <QTemporaryDir>
#include <QTest>

namespace {

std::shared_ptr<KXLayer> makeFilter(const char* identifier, const KXLayer::Refs& steps = {})
{
    return std::make_shared<KXLayer>(*filterKind(identifier), steps, PictureInfo());
}

// Has a small picture.
class RWCommonTest : public testing::Test {
protected:
    RWCommonTest()
    {
        QImage image(60, 50, QImage::Format_RGB888);
        image.fill(Qt::red);
        const QString path = folder.filePath("picture.png");
        EXPECT_TRUE(image.save(path));
        bool isLoaded = false;
        processor->loadImageFromURLs({QUrl::fromLocalFile(path)}, false,
            [&](const auto& original, const auto&) { isLoaded = original != nullptr; });
        EXPECT_TRUE(processEventsUntil([&] { return isLoaded && processor->isLoaded(); }));
    }

    QTemporaryDir folder;
    std::shared_ptr<KXImageProcessor> processor = std::make_shared<KXImageProcessor>();
};

struct ObservingPanel : KXImageProcessorObserver {
    QStringList news;
    void didChangeActiveLayer(KXImageProcessorViewModel*) override { news << "layer"; }
    void didChangeFiltersCount(KXImageProcessorViewModel*) override { news << "count"; }
    void didChangeExifInfo(KXImageProcessorViewModel*) override { news << "exif"; }
};

} // namespace

TEST_F(RWCommonTest, FindsTheNearestFilterFirst)
{
    const auto inner = makeFilter("ColorAdjustmentLayer"),
               other = makeFilter("ColorAdjustmentLayer");
    const auto first = makeFilter("CurvesAdjustmentLayer", {inner});
    const auto layer = makeFilter("HazeAdjustmentLayer", {first, other});
    const auto find
        = [&](const char* name) { return RWCommon::effectWithEffectIdentifier(name, layer); };
    EXPECT_EQ(find("VQRLHazeEffect"), layer->effects().front());
    EXPECT_EQ(find("VQRLColorEffect"), inner->effects().front()) << "its depth before the next one";
    EXPECT_EQ(find("VQRLGlowEffect"), nullptr);

    const auto parameter = inner->effects().front()->parameters().front();
    EXPECT_EQ(
        RWCommon::effectParameterWithIdentifier(parameter->identifier(), "VQRLColorEffect", layer),
        parameter);
    EXPECT_EQ(RWCommon::mappedValue(150, 0, 100, 0, 1), 1.5);
}

TEST_F(RWCommonTest, SwitchesTheLensCorrectionOfAPicture)
{
    const struct {
        bool (*isOn)(const RWCommon::Layer&);
        void (*setOn)(bool, const RWCommon::Layer&);
    } switches[] = {
        {RWCommon::fixLensDistortionEnabledForLayer, RWCommon::setFixLensDistortionEnabled},
        {RWCommon::removeChromaticAberrationEnabledForLayer,
            RWCommon::setRemoveChromaticAberrationEnabled},
        {RWCommon::defringeEnabledForLayer, RWCommon::setDefringeEnabled},
    };
    const auto photograph = processor->initialLayer(), adjustments = processor->createLayer();
    for (const auto& [isOn, setOn] : switches) {
        int others = 0;
        for (const auto& each : switches)
            others += each.isOn(photograph);
        setOn(true, photograph);
        setOn(true, adjustments);
        EXPECT_TRUE(isOn(photograph));
        EXPECT_FALSE(isOn(adjustments));
        for (const auto& each : switches)
            others -= each.isOn(photograph);
        EXPECT_EQ(others, -1) << "each is a switch of its own";
    }
    RWCommon::setDefringeEnabled(false, photograph);
    EXPECT_FALSE(RWCommon::defringeEnabledForLayer(photograph));
}

TEST_F(RWCommonTest, TellsPanelsOfTheActiveLayer)
{
    const auto photograph = processor->activeLayer();
    KXImageProcessorViewModel model(processor);
    ObservingPanel panel;
    model.addObserver(&panel);
    EXPECT_EQ(model.activeLayer(), photograph);
    EXPECT_EQ(model.exifInfo(), processor->exifInfo());
    EXPECT_EQ(model.filtersCount(), photograph->visibleLayers().size());

    const auto layer = processor->createLayer();
    processor->setActiveLayer(layer);
    EXPECT_EQ(model.activeLayer(), layer);
    EXPECT_EQ(panel.news.count("layer"), 1);
    panel.news.clear();
    const size_t count = model.filtersCount();

    const auto filter = makeFilter("GlowAdjustmentLayer");
    layer->addLayer(filter);
    EXPECT_EQ(model.filtersCount(), count + 1);
    filter->setHidden(true);
    EXPECT_EQ(model.filtersCount(), count);
    photograph->addLayer(makeFilter("GlowAdjustmentLayer"));
    EXPECT_EQ(panel.news, QStringList({"count", "count"})) << "nothing of the former layer";
}

TEST(KXImageProcessorViewModel, CanBeEmpty)
{
    const KXImageProcessorViewModel model(nullptr);
    EXPECT_EQ(model.activeLayer(), nullptr);
    EXPECT_EQ(model.exifInfo(), nullptr);
    EXPECT_EQ(model.filtersCount(), 0);
}

TEST(SliderPopover, LivesWhileItIsOpen)
{
    QWidget window;
    window.resize(400, 300);
    KXAbstractButton button(&window);
    button.setCheckable(true);
    button.setGeometry(100, 50, 60, 24);
    window.show();
    for (const bool closes : {true, false}) { // else its button goes
        button.setChecked(true);
        QStringList news;
        std::weak_ptr<KXSingleSliderPopoverController> slider
            = RWCommon::createAndPresentSingleSliderPopover(&button,
                {.values = {5, 200, 50},
                    .initialValue = 80,
                    .valueDidChangeBlock = [&](double value) { news << QString::number(value); },
                    .popoverDidCloseBlock = [&] { news << "closed"; }});
        ASSERT_FALSE(slider.expired());
        slider.lock()->valueDidChangeBlock(90);
        EXPECT_TRUE(button.isChecked());
        if (closes)
            QTest::keyClick(window.windowHandle(), Qt::Key_Escape);
        else
            button.hide();
        EXPECT_EQ(news, QStringList({"90", "closed"}));
        EXPECT_FALSE(button.isChecked());
        EXPECT_TRUE(processEventsUntil([&] { return slider.expired(); }));
    }
}
