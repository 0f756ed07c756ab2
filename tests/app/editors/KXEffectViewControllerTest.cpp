#include "EffectEditorTest.h"

#include "KXScriptedDialogs.h"
#include "canvas/KXGridView.h"
#include "canvas/KXOverlayPixelsManager.h"
#include "commands/notifications.h"
#include "editors/KXCustomEffectViewController.h"
#include "notifications/names.h"

#include <QCheckBox>
#include <QLabel>
#include <QLineEdit>
#include <QTemporaryDir>
#include <QTest>

TEST_F(EffectEditorTest, ShowsTheGroupOfTheSelectedTab)
{
    const auto editor = editorOf("ColorRanges");
    auto& tabs = *find<KXSSegmentedControl>(*editor, "segmentedControl");
    EXPECT_EQ(tabs.selectedSegment(), 1) << "the one that the effect selects";
    slider(*editor, "Red").dragTo(20);
    EXPECT_EQ(parameter("SaturationRed")->value(), 20);

    const auto request = [&](const char* name) {
        postNotificationName(kKXChangeEffectTabGroup, filter->effects().front(), name);
        return tabs.selectedSegment();
    };
    EXPECT_EQ(request("Lightness"), 2);
    EXPECT_EQ(slider(*editor, "Red").value(), 0);
    slider(*editor, "Red").dragTo(30);
    EXPECT_EQ(parameter("LightnessRed")->value(), 30);
    EXPECT_EQ(request("unknown"), 0);
}

TEST_F(EffectEditorTest, KeepsTheSelectedGroupInTheEffect)
{
    const auto editor = editorOf("ColorBalance");
    auto& groups = *find<PopUpRow>(*editor, "groupSelection");
    const qint64 level = document->historyManager()->currentLevelOfHistory();
    groups.didChoose(2);
    EXPECT_EQ(parameter("SelectedGroup")->value(), 2);
    EXPECT_FALSE(filter->hasChanges());
    EXPECT_EQ(document->historyManager()->currentLevelOfHistory(), level);
    slider(*editor, "Cyan–Red").dragTo(15);
    EXPECT_EQ(parameter("HighlightsRed")->value(), 15);

    filter->resetAll();
    EXPECT_EQ(groups.selectedIndex(), 0);
    slider(*editor, "Cyan–Red").dragTo(10);
    EXPECT_EQ(parameter("MidtonesRed")->value(), 10);
}

TEST_F(EffectEditorTest, MarksThePresetWhoseValuesTheEffectHas)
{
    const auto editor = editorOf("BlackWhite");
    const auto cells = editor->view()->findChildren<QAbstractButton*>("presetCell");
    const auto marked = [&] {
        QList<int> indexes;
        for (int i = 0; i < cells.size(); ++i)
            if (cells[i]->isChecked())
                indexes << i;
        return indexes;
    };
    ASSERT_EQ(cells.size(), 6);
    EXPECT_EQ(marked(), QList<int>{0});
    cells[2]->click();
    EXPECT_EQ(marked(), QList<int>{2});
    EXPECT_EQ(slider(*editor, "Red").value(), 30);
    cells[2]->click();
    EXPECT_EQ(marked(), QList<int>{2}) << "stays";
    slider(*editor, "Red").dragTo(31);
    EXPECT_EQ(marked(), QList<int>());
    document->historyManager()->undo();
    EXPECT_EQ(marked(), QList<int>{2});
}

TEST_F(EffectEditorTest, ListsGroupsWithTheirNames)
{
    const auto develop = processor->activeLayer()->developLayer();
    filter = develop;
    const auto editor = editorOf(develop->effects().front());
    QStringList names;
    for (const QLabel* label : editor->view()->findChildren<QLabel*>())
        names << label->text();
    EXPECT_EQ(names, QStringList({"Lens Correction", "Transform"}));
    EXPECT_EQ(sliderTitles(*editor).first(), "Distortion");
    EXPECT_EQ(sliderTitles(*editor).last(), "Offset Y");
}

TEST_F(EffectEditorTest, DisablesWhatAValueOfAListForbids)
{
    const auto editor = editorOf("Grain");
    auto& kind = *find<PopUpRow>(*editor, "popUp");
    EXPECT_FALSE(slider(*editor, "Color Amount").isEnabled()) << "one color has no amount";
    kind.didChoose(1);
    EXPECT_TRUE(slider(*editor, "Color Amount").isEnabled());
    filter->setEnabled(false);
    EXPECT_FALSE(slider(*editor, "Amount").isEnabled());
    filter->setEnabled(true);
    EXPECT_TRUE(slider(*editor, "Amount").isEnabled());
}

TEST_F(EffectEditorTest, ShowsEachParameterInItsWay)
{
    const auto photoFilter = editorOf("PhotoFilter");
    auto& luminosity = *find<QCheckBox>(*photoFilter, "ALCCheck");
    EXPECT_TRUE(luminosity.isChecked());
    luminosity.click();
    EXPECT_EQ(parameter("PreserveLuminosity")->value(), 0);
    parameter("PreserveLuminosity")->setValue(1);
    EXPECT_TRUE(luminosity.isChecked());

    const auto vignette = editorOf("Vignette");
    auto& style = *find<PopUpRow>(*vignette, "popUp");
    const std::pair<double, int> positions[]{{0, 0}, {4, 0}, {5, 1}, {10, 1}};
    for (const auto& [value, index] : positions) {
        parameter("DarkMode")->setValue(value);
        EXPECT_EQ(style.selectedIndex(), index) << value;
    }

    // Stored from 0 to 1, shown from 0 to 100: the default, too.
    const auto color = editorOf("SolidColor");
    slider(*color, "Red").dragTo(25);
    EXPECT_DOUBLE_EQ(parameter("R")->value(), 0.25);
    parameter("R")->setValue(0.5);
    EXPECT_DOUBLE_EQ(slider(*color, "Red").value(), 50);
}

TEST_F(EffectEditorTest, HidesDefaultsAfterAReset)
{
    const struct {
        const char *filter, *title;
    } cases[] = {
        {"TextureOverlay", "Zoom"},
        {"LUTMapping", "Zoom"},
        {"BiColorToning", "Blend"},
        {"PhotoFilter", "Saturation"},
    };
    for (const auto& [name, title] : cases) {
        const auto editor = editorOf(name);
        KXSSliderView& slider = this->slider(*editor, title);
        const double standard = slider.value();
        EXPECT_NE(slider.shownText(), "") << name;
        slider.dragTo(standard + 10);
        processTurns(); // the reset is a step of its own
        filter->resetAll();
        EXPECT_EQ(slider.value(), standard) << name;
        EXPECT_EQ(slider.shownText(), "") << name;
        document->historyManager()->undo();
        EXPECT_NE(slider.shownText(), "") << name;

        document->historyManager()->redo();
        editorOf(name);
        editor->setViewModel(
            std::make_shared<KXEffectViewModel>(document, filter, filter->effects().front()));
        EXPECT_NE(slider.shownText(), "") << name << " is another one";
    }
}

TEST_F(EffectEditorTest, KeepsWhatTheHandHoldsFromOtherFiltersAndSteps)
{
    const auto editor = editorOf("HDRBasic");
    KXSSliderView& exposure = slider(*editor, "Exposure");
    parameter("Exposure")->setValue(33.3);
    QTest::mousePress(&exposure, Qt::LeftButton, {}, {20, exposure.height() - 8});
    document->historyManager()->undo();
    QTest::mouseRelease(&exposure, Qt::LeftButton, {}, {20, exposure.height() - 8});
    EXPECT_DOUBLE_EQ(exposure.value(), 33.3);
    EXPECT_EQ(document->historyManager()->redoActionName(), "Exposure");

    const auto former = parameter("Contrast");
    KXSSliderView& contrast = slider(*editor, "Contrast");
    contrast.editValue();
    contrast.findChild<QLineEdit*>()->setText("12");
    editorOf("HDRBasic");
    editor->setViewModel(
        std::make_shared<KXEffectViewModel>(document, filter, filter->effects().front()));
    EXPECT_EQ(former->value(), 12);
    EXPECT_EQ(parameter("Contrast")->value(), 0);
    EXPECT_EQ(contrast.value(), 0);
}

TEST_F(EffectEditorTest, MarksClippedPixelsWhileToneSlidersMove)
{
    editorOf("HDRBasic");
    const auto& overlay = *document->appState()->settings<KXOverlayPixelsManager>();
    postNotificationName(KXOptionKeyDidChangeStateNotification, {}, true);
    const struct {
        const char *effect, *title;
        int marks;
    } cases[] = {
        {"VQRLToneEffect", "Exposure", 0},
        {"VQRLBlackWhiteEffect", "Whites", 2},
        {"VQRLBlackWhiteEffect", "Blacks", 1},
    };
    for (const auto& [identifier, title, marks] : cases) {
        for (const auto& effect : filter->effects()) {
            if (effect->identifier() != identifier)
                continue;
            const auto editor = editorOf(effect);
            int seen = 0;
            KXObservers observers;
            observers.add(KXEffectParamDidChangeNotification, {},
                [&] { seen = overlay.overlayPixelsType(); });
            slider(*editor, title).dragTo(20);
            EXPECT_EQ(seen, marks) << title;
            EXPECT_EQ(overlay.overlayPixelsType(), 0);
        }
    }
}

namespace {

class TestEditor : public KXCustomEffectViewController {
public:
    using KXCustomEffectViewController::paramDict;
    using KXCustomEffectViewController::paramViewControllerForIdentifier;

protected:
    QWidget* makeView() override
    {
        auto* view = new QWidget;
        auto* rows = new QVBoxLayout(view);
        addContainer(rows, "Amount");
        addContainer(rows, "ColorAmount");
        return view;
    }
};

} // namespace

TEST_F(EffectEditorTest, PlacesParametersWhereAnEditorWantsThem)
{
    editorOf("Glow");
    const auto first = filter;
    TestEditor editor;
    const auto show = [&](const std::shared_ptr<KXLayer>& layer) {
        editor.setViewModel(
            std::make_shared<KXEffectViewModel>(document, layer, layer->effects().front()));
    };
    show(first);
    editor.view()->show();
    const auto controller = editor.paramViewControllerForIdentifier("Amount");
    slider(editor, "Amount").dragTo(40);
    EXPECT_EQ(parameter("Amount")->value(), 40);
    EXPECT_EQ(sliderTitles(editor), QStringList("Amount")) << "glow has no other";

    editorOf("Glow");
    show(filter);
    EXPECT_EQ(editor.paramViewControllerForIdentifier("Amount"), controller);
    EXPECT_EQ(sliderTitles(editor), QStringList("Amount"));
    EXPECT_EQ(slider(editor, "Amount").value(), 0);
    EXPECT_EQ(editor.paramDict()["Amount"], parameter("Amount"));

    EXPECT_FALSE(editor.isSelected());
    processor->setEditedLayer(filter);
    EXPECT_TRUE(editor.isSelected());
    processor->setEditedLayer(first);
    EXPECT_FALSE(editor.isSelected());
    show(first);
    EXPECT_TRUE(editor.isSelected()) << "also when it comes to that layer later";

    editorOf("Grain");
    show(filter);
    EXPECT_FALSE(editor.isSelected());
    EXPECT_FALSE(slider(editor, "Color Amount").isEnabled()) << "one color has no amount";
}

TEST_F(EffectEditorTest, AnEditorThatNobodyShowsHearsNothing)
{
    const struct {
        const char *filter, *parameter, *title;
    } cases[] = {
        {"HDRBasic", "Exposure", "Exposure"},
        {"ColorRanges", "SaturationRed", "Red"},
        {"ColorBalance", "MidtonesRed", "Cyan–Red"},
    };
    for (const auto& [name, identifier, title] : cases) {
        const auto editor = editorOf(name);
        const auto model = editor->viewModel;
        editor->setViewModel(nullptr);
        parameter(identifier)->setValue(20);
        EXPECT_EQ(slider(*editor, title).value(), 0) << name;
        editor->setViewModel(model);
        EXPECT_EQ(slider(*editor, title).value(), 20) << name;
    }
}

TEST_F(EffectEditorTest, TakesTheGridAwayWhenTheFilterEndsDuringADrag)
{
    auto development = processor->effectsProvider()->makeAdjustmentLayerWithIdentifier(
        "DevelopAdjustmentLayer", processor->activeLayer());
    KXContinuousParamViewController editor;
    editor.setMainModel(document);
    editor.setParameter(development->effects().front()->parameterWithIdentifier("Vertical"));
    editor.view()->show();
    bool isGridShown = false;
    KXObservers observers;
    observers.add(kKXSliderViewHighlightedNotification, document,
        [&](bool isHighlighted) { isGridShown = isHighlighted; });
    QTest::mousePress(
        editor.sliderView, Qt::LeftButton, {}, editor.sliderView->knobRect().center());
    EXPECT_TRUE(isGridShown);
    development.reset();
    editor.setParameter(nullptr);
    EXPECT_FALSE(isGridShown);
}

TEST_F(EffectEditorTest, TellsTheHistoryWhichValueWasSet)
{
    const struct {
        const char *filter, *slider;
        double value;
        const char *step, *info;
    } cases[] = {
        {"HDRBasic", "Exposure", 15, "Exposure", "+0.60"},
        {"HDRBasic", "Exposure", -15, "Exposure", "-0.60"},
        {"Glow", "Amount", 30, "Glow: Amount", "30"},
        {"SolidColor", "Red", 25, "Red", "25"},
    };
    const auto history = document->historyManager();
    for (const auto& [filterName, title, value, step, info] : cases) {
        const auto editor = editorOf(filterName);
        const qint64 before = history->currentLevelOfHistory();
        for (const double end : {value / 2, value})
            slider(*editor, title).dragTo(end);
        EXPECT_EQ(history->currentLevelOfHistory(), before + 2) << step << info;
        EXPECT_EQ(history->actionNameOfLevel(before + 2), step);
        EXPECT_EQ(history->additionalInfoOfLevel(before + 2), info);
        EXPECT_NE(history->additionalInfoOfLevel(before + 1), info);
    }

    // Two filters of one kind, by keys in quick succession.
    const auto one = editorOf("Glow"), other = editorOf("Glow");
    const qint64 before = history->currentLevelOfHistory();
    for (const auto& editor : {one, other, one})
        slider(*editor, "Amount").changeValue(slider(*editor, "Amount").value() + 1);
    EXPECT_EQ(history->currentLevelOfHistory(), before + 3);
}
