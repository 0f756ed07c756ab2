#include "../filters/FilterPanelTest.h"

#include "canvas/KXGridView.h"
#include "controls/KXButton.h"
#include "history/KXHistoryManager.h"
#include "layers/KXIPEffectsProvider.h"

namespace {

class LensPanelTest : public FilterPanelTest {
protected:
    bool isPanelShown() const { return isShown("adjustersContainer"); }
    KXSSliderView& sliderOfPanel(const QString& title) const
    {
        for (QWidget* view :
            find<QWidget>("adjustersContainer")->findChildren<QWidget*>("sliderView"))
            if (auto* slider = dynamic_cast<KXSSliderView*>(view); slider->titleString() == title)
                return *slider;
        throw std::runtime_error("no slider " + title.toStdString());
    }
    QAbstractButton* inHead(const char* button) const // tools of the canvas bear these names, too
    {
        return find("addFiltersButton")->parent()->findChild<QAbstractButton*>(button);
    }
    void click(const char* button, KXMode modeAfter)
    {
        inHead(button)->click();
        EXPECT_TRUE(processEventsUntil([&] { return state->isCurrentMode({modeAfter}); }));
    }
    double value(const char* parameter) const
    {
        const auto development = document->imageProcessor()->activeLayer()->developLayer();
        return development->effects().front()->parameterWithIdentifier(parameter)->value();
    }
    qint64 steps() const { return document->historyManager()->currentLevelOfHistory(); }
};

}

TEST_F(LensPanelTest, PutsLinesStraight)
{
    EXPECT_FALSE(isPanelShown());
    click("lensButton", KXModeFilterLensCorrection);
    EXPECT_TRUE(isPanelShown());
    EXPECT_FALSE(list()->isEnabled());
    sliderOfPanel("Distortion").dragTo(40);

    click("transformButton", KXModeFilterTransform);
    const qint64 before = steps();
    bool showedGrid = false;
    KXObservers observers;
    observers.add(kKXSliderViewHighlightedNotification, document,
        [&](bool isHighlighted) { showedGrid |= isHighlighted; });
    sliderOfPanel("Vertical").dragTo(-30);
    sliderOfPanel("Rotate").dragTo(2);
    EXPECT_TRUE(showedGrid);
    EXPECT_EQ(steps(), before + 2);
    find("resetButton")->click();
    find("resetButton")->click(); // finds nothing to do
    EXPECT_EQ(steps(), before + 3);
    EXPECT_EQ(value("Vertical"), 0);
    EXPECT_EQ(value("Rotate"), 0);
    EXPECT_EQ(value("Distortion"), 40) << "not of this panel";
    document->historyManager()->undo();
    EXPECT_EQ(sliderOfPanel("Vertical").value(), -30);

    find("doneButton")->click();
    EXPECT_TRUE(processEventsUntil([&] { return !isPanelShown(); }));
    EXPECT_TRUE(list()->isEnabled());
    EXPECT_EQ(value("Vertical"), -30);
}

TEST_F(LensPanelTest, EndsByKeysAndASecondClick)
{
    for (const int key : {int(Qt::Key_Return), int(Qt::Key_Escape), 0}) {
        click("lensButton", KXModeFilterLensCorrection);
        sliderOfPanel("Distortion").dragTo(20 + key % 10);
        if (key)
            press(key);
        else
            inHead("lensButton")->click();
        EXPECT_TRUE(processEventsUntil([&] { return state->isCurrentMode({KXModeHand}); })) << key;
        EXPECT_EQ(value("Distortion"), 20 + key % 10);
    }
}

TEST_F(LensPanelTest, FollowsTheActiveLayer)
{
    const auto picture = document->imageProcessor();
    const auto above = picture->createOriginalImageLayerAtIndex(1, "Above");
    click("transformButton", KXModeFilterTransform);
    sliderOfPanel("Vertical").dragTo(10);
    picture->setActiveLayer(above);
    EXPECT_EQ(sliderOfPanel("Vertical").value(), 0);
    sliderOfPanel("Vertical").dragTo(50);
    EXPECT_EQ(value("Vertical"), 50);
    picture->setActiveLayer(layer);
    EXPECT_EQ(sliderOfPanel("Vertical").value(), 10);

    // The photograph stays straight under a look that has a development, too.
    const auto development
        = KXIPEffectsProvider::sharedEffectsProvider()->makeAdjustmentLayerWithIdentifier(
            "DevelopAdjustmentLayer", layer);
    layer->applyLook({development}, "look");
    EXPECT_EQ(sliderOfPanel("Vertical").value(), 10);
    sliderOfPanel("Vertical").dragTo(30);
    EXPECT_EQ(value("Vertical"), 30);
    document->historyManager()->undo();
    EXPECT_EQ(sliderOfPanel("Vertical").value(), 10);

    const QPoint placeToAdd = inHead("addFiltersButton")->pos();
    picture->setActiveLayer(picture->createLayer()); // has no picture
    EXPECT_TRUE(processEventsUntil([&] { return state->isCurrentMode({KXModeHand}); }));
    EXPECT_FALSE(inHead("transformButton")->isVisible());
    QCoreApplication::processEvents();
    EXPECT_EQ(inHead("addFiltersButton")->pos(), placeToAdd);
}
