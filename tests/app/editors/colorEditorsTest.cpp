#include "EffectEditorTest.h"
#include "KXScriptedDialogs.h"
#include "editors/KXBWHeaderViewController.h"
#include "editors/KXSplitToningEffectViewController.h"
#include "history/KXHistoryManager.h"
#include "time/KXTestClock.h"
#include "tools/bands/KXBiColorToningViewController.h"
#include "tools/pipette/KXColorTemperatureEffectViewController.h"

#include <QCheckBox>

TEST_F(EffectEditorTest, ChoosesTwoColorsTogetherOrEachAlone)
{
    KXScriptedDialogs& dialogs = KXScriptedDialogs::install();
    const auto editor
        = std::dynamic_pointer_cast<KXBiColorToningViewController>(editorOf("BiColorToning"));
    const auto history = document->historyManager();
    const qint64 before = history->currentLevelOfHistory();
    for (int time = 0; time < 2; ++time) { // the second one changes nothing
        editor->presetButton->click();
        KXSuperMenu& menu = *editor->presetButton->menu();
        menu.choose(menu.itemWithTag(5));
    }
    EXPECT_EQ(parameter("Preset")->value(), 50);
    EXPECT_NEAR(parameter("HueTop")->value(), 212, 0.5);
    EXPECT_NEAR(parameter("LightnessBottom")->value(), 95, 0.5);
    EXPECT_TRUE(editor->topColorCheckbox->isChecked());
    EXPECT_EQ(editor->presetButton->text(), "Cool/Warm") << "the name of its group";
    EXPECT_EQ(history->currentLevelOfHistory(), before + 1);

    editor->bottomColorCheckbox->click();
    EXPECT_EQ(parameter("BottomColorEnabled")->value(), 0);
    EXPECT_EQ(history->currentLevelOfHistory(), before + 2);
    editor->bottomColorButton->click();
    dialogs.colorDidChange(Qt::green);
    EXPECT_EQ(parameter("HueBottom")->value(), 120);
    EXPECT_TRUE(editor->bottomColorCheckbox->isChecked()) << "else nothing would happen";
    EXPECT_EQ(editor->presetButton->text(), "Custom");

    const auto first = filter->effects().front();
    const auto other = processor->effectsProvider()->makeAdjustmentLayerWithIdentifier(
        "BiColorToningAdjustmentLayer", processor->activeLayer());
    editor->setViewModel(
        std::make_shared<KXEffectViewModel>(document, other, other->effects().front()));
    EXPECT_FALSE(dialogs.colorDidChange) << "the panel was for the former filter";
    EXPECT_FALSE(editor->bottomColorCheckbox->isChecked());
}

TEST_F(EffectEditorTest, ShowsTheColorsOfHighlightsAndShadows)
{
    const auto editor
        = std::dynamic_pointer_cast<KXSplitToningEffectViewController>(editorOf("SplitToning"));
    const auto color = [&] { return editor->shadowsColorView->backgroundColor(); };
    EXPECT_EQ(color().value(), 26) << "dark without saturation";
    slider(*editor, "Shadows Saturation").dragTo(100);
    slider(*editor, "Shadows Hue").dragTo(120);
    EXPECT_EQ(color(), QColor::fromHsvF(1.f / 3, 1, 1));
    document->historyManager()->undo();
    EXPECT_NEAR(color().hue(), 230, 1);
}

TEST_F(EffectEditorTest, FoldsTheSlidersOfBlackAndWhite)
{
    const auto editor = std::dynamic_pointer_cast<KXBWHeaderViewController>(editorOf("BlackWhite"));
    KXTestClock clock;
    for (const bool isOpen : {false, true}) {
        editor->advancedButton->click();
        clock.advance(1);
        EXPECT_EQ(editor->content->isVisible(), isOpen);
    }
}

TEST_F(EffectEditorTest, NamesTheLightThatTheWhiteBalanceIsFor)
{
    const auto editor = std::dynamic_pointer_cast<KXColorTemperatureEffectViewController>(
        editorOf("WhiteBalance"));
    const auto choose = [&](const char* name) {
        editor->collectionButton->click();
        KXSuperMenu& menu = *editor->collectionButton->menu();
        for (KXSuperMenuItem* item : menu.itemArray())
            if (item->text() == name)
                return menu.choose(item);
    };
    const auto name = [&] { return editor->collectionButton->text(); };
    EXPECT_EQ(name(), "As Shot");
    choose("Fluorescent");
    EXPECT_EQ(name(), "Fluorescent");
    EXPECT_EQ(parameter("Tint")->value(), 14);
    EXPECT_EQ(document->historyManager()->undoActionName(), "White Balance: Fluorescent");
    slider(*editor, "Tint").dragTo(20);
    EXPECT_EQ(name(), "Custom");
    document->historyManager()->undo();
    EXPECT_EQ(name(), "Fluorescent");
    choose("As Shot");
    EXPECT_FALSE(filter->hasChanges());
}
