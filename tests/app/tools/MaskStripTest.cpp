#include "../window/WindowTest.h"
#include "commands/KXUIReaction.h"
#include "layers/KXMask.h"
#include "popovers/KXSuperPopoverController.h"
#include "sliders/KXVeltrixSliderView.h"
#include "text/KXFineTuneTextField.h"
#include "tools/clone/KXCloneAndStampSettings.h"
#include "tools/masks/KXBrushControlController.h"
#include "tools/masks/KXBrushSettings.h"

#include <QClipboard>

namespace {

class MaskStripTest : public WindowTest {
protected:
    MaskStripTest()
    {
        showPicture();
        picture = document->imageProcessor();
        KXUIReaction(*document).reactionMark(KXUIIdAddAdjustmentLayer);
        otherLayer = picture->activeLayer();
        KXUIReaction(*document).reactionMark(KXUIIdAddAdjustmentLayer);
        enter(KXModeBrush);
    }

    void click(const char* name) { find(name)->click(); }
    KXVeltrixSliderView* slider(const char* name) // the latest, as looks have some, too
    {
        const auto sliders = window->findChildren<QWidget*>(name);
        return sliders.isEmpty() ? nullptr : dynamic_cast<KXVeltrixSliderView*>(sliders.last());
    }
    KXSuperPopoverController* popover()
    {
        return KXSuperPopoverController::popoverControllerIfAvailable(window);
    }

    std::shared_ptr<KXImageProcessor> picture;
    std::shared_ptr<KXLayer> otherLayer; // not the one that is edited at first
    KXBrushSettings& brush = *state->settings<KXBrushSettings>();
};

} // namespace

TEST_F(MaskStripTest, FitsBesideTheSidePanelOfASmallWindow)
{
    for (const KXMode mode : {KXModeRadial, KXModeGradient, KXModeBrush}) {
        enter(mode);
        const QWidget* strip = find<QWidget>("options")->parentWidget();
        EXPECT_LE(strip->sizeHint().width(), 678)
            << mode << ": wider than beside it in 1024 points";
        EXPECT_LE(strip->height(), 40) << mode;
        EXPECT_EQ(find("cancelButton"), nullptr) << "what is drawn is kept";
    }
}

TEST_F(MaskStripTest, ShowsAndChangesTheBrush)
{
    brush.setBrushRadius(37.5);
    brush.setSoftness(62.4);
    EXPECT_EQ(find("btnSize")->text(), "75");
    EXPECT_EQ(find("btnSoftness")->text(), "62%");

    find<KXFineTuneTextField>("sizeLabel")->dragBy(3);
    EXPECT_EQ(brush.brushRadius(), 40.5);

    click("btnSize");
    slider("sliderView")->dragTo(151);
    EXPECT_EQ(brush.brushRadius(), 76) << "whole points";
    brush.changeBrushRadiusWithStep(1);
    EXPECT_EQ(slider("sliderView")->value(), 164) << "follows the keys";
    popover()->closePopover();

    click("eraseButton");
    EXPECT_TRUE(brush.isEraseBrush());
    click("eraseButton");
    EXPECT_TRUE(find("eraseButton")->isChecked()) << "one of both is always on";
    brush.flagsChanged(Qt::AltModifier);
    EXPECT_TRUE(find("drawButton")->isChecked());
    EXPECT_FALSE(find("eraseButton")->isChecked());
}

TEST_F(MaskStripTest, OffersPresetsForTheBrushInUse)
{
    const struct {
        int index;
        double radius, softness, opacity;
    } cases[] = {
        {12, 38, 0, 100}, // a radius of whole points
        {8, 75, 75, 100},
        {5, 135, 75, 50},
    };
    KXBaseSettings& stamp = *state->settings<KXCloneAndStampSettings>();
    for (const KXMode mode : {KXModeClone, KXModeBrush}) {
        enter(mode);
        KXBrushControlController panel;
        panel.setMainModel(document);
        panel.view();
        KXBaseSettings& used = mode == KXModeClone ? stamp : brush;
        KXBaseSettings& other = mode == KXModeClone ? brush : stamp;
        other.resetSettings();
        for (const auto& [index, radius, softness, opacity] : cases) {
            panel.buttons[size_t(index)]->click();
            panel.buttons[size_t(index)]->click();
            EXPECT_TRUE(panel.buttons[size_t(index)]->isChecked()) << index;
            EXPECT_EQ(used.brushRadius(), radius) << index;
            EXPECT_EQ(used.softness(), softness) << index;
            EXPECT_EQ(used.opacity(), opacity) << index;
            EXPECT_EQ(panel.brushRadiusSlider->value(), 2 * radius) << index;
        }
        EXPECT_EQ(other.brushRadius(), 50) << "of the other tool";
    }
}

TEST_F(MaskStripTest, ChangesDensityAndFeatherOfTheEditedMask)
{
    const auto first = picture->editedLayer(), second = otherLayer;
    second->mask()->setFeather(350);
    click("maskFunctionsButton");
    EXPECT_EQ(slider("sliderViewFeather")->value(), 0);

    slider("sliderViewDensity")->dragTo(20);
    slider("sliderViewDensity")->dragTo(40);
    EXPECT_EQ(first->mask()->density(), 40);
    document->historyManager()->undo();
    EXPECT_EQ(first->mask()->density(), 20) << "a drag is one step";
    EXPECT_EQ(slider("sliderViewDensity")->value(), 20);

    picture->setEditedLayer(second);
    EXPECT_EQ(slider("sliderViewFeather")->value(), 35);
    slider("sliderViewFeather")->dragTo(7);
    EXPECT_EQ(second->mask()->feather(), 70);
    EXPECT_EQ(first->mask()->feather(), 0);
}

TEST_F(MaskStripTest, PastesWhatIsAMask)
{
    QGuiApplication::clipboard()->clear();
    click("maskFunctionsButton");
    EXPECT_FALSE(find("btnCopy")->isEnabled()) << "nothing is drawn yet";
    EXPECT_FALSE(find("btnPaste")->isEnabled());

    click("btnInvert");
    click("btnCopy");
    EXPECT_TRUE(find("btnPaste")->isEnabled());
    picture->setEditedLayer(otherLayer);
    click("btnPaste");
    EXPECT_TRUE(otherLayer->hasMask());

    QGuiApplication::clipboard()->setText("from another program");
    EXPECT_FALSE(find("btnPaste")->isEnabled());
}

TEST_F(MaskStripTest, ClosesPopoversWithTheTool)
{
    for (const char* button : {"btnOpacity", "presetsButton", "maskFunctionsButton"}) {
        click(button);
        EXPECT_TRUE(popover()) << button;
        enter(KXModeHand);
        EXPECT_FALSE(popover()) << button;
        enter(KXModeBrush);
    }
}
