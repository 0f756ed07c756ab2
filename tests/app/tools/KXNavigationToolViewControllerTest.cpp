#include "tools/KXNavigationToolViewController.h"

#include "document/KXInjectorService.h"
#include "document/KXLyrDocument.h"
#include "layers/KXLayer.h"
#include "loadedPicture.h"
#include "resources/KXSLocalization.h"
#include "tables/KXMode.h"
#include "tools/masks/maskCommands.h"

#include <gtest/gtest.h>

TEST(KXNavigationToolViewController, FollowsTheMode)
{
    const auto document = std::make_shared<KXLyrDocument>();
    const auto state = document->appState();
    const auto strip = std::dynamic_pointer_cast<KXNavigationToolViewController>(
        KXInjectorService::makeInstanceByProtocol<KXViewController>(
            "KXNavigationToolProtocol", document));
    strip->contentView();
    EXPECT_FALSE(strip->buttonOfMode(KXModeHand)->isEnabled());

    const struct {
        KXMode mode;
        bool isHandEnabled, isHandPushed, isBrushPushed;
    } cases[] = {
        {KXModeHand, true, true, false},
        {KXModeBrush, true, false, true},
        {KXModeVingette, true, false, true},
        {KXModeLoad, false, false, false},
    };
    for (const auto& [mode, isHandEnabled, isHandPushed, isBrushPushed] : cases) {
        EXPECT_TRUE(state->transitStartWithRelease(mode));
        EXPECT_EQ(strip->buttonOfMode(KXModeHand)->isEnabled(), isHandEnabled) << mode;
        EXPECT_EQ(strip->buttonOfMode(KXModeHand)->isChecked(), isHandPushed) << mode;
        EXPECT_EQ(strip->buttonOfMode(KXModeBrush)->isChecked(), isBrushPushed) << mode;
    }

    EXPECT_TRUE(state->transitStartWithRelease(KXModeBrush));
    {
        const auto hold = state->transitStart(KXModeCrop);
        EXPECT_TRUE(hold);
        strip->buttonOfMode(KXModeHand)->click(); // while the mode changes
        EXPECT_TRUE(strip->buttonOfMode(KXModeBrush)->isChecked());
        state->transitRelease();
    }
    EXPECT_TRUE(state->isCurrentMode({KXModeCrop}));
    strip->buttonOfMode(KXModeHand)->click();
    EXPECT_TRUE(state->isCurrentMode({KXModeHand}));
    EXPECT_TRUE(strip->buttonOfMode(KXModeHand)->isChecked());
    strip->buttonOfMode(KXModeHand)->click(); // stays pushed
    EXPECT_TRUE(strip->buttonOfMode(KXModeHand)->isChecked());
}

TEST(KXNavigationToolViewController, OffersNoToolThatHasNothingToWorkOn)
{
    const auto document = std::make_shared<KXLyrDocument>();
    document->setImageProcessor(loadedPicture({60, 40}));
    const auto state = document->appState();
    state->transitStartWithRelease(KXModeHand);
    KXNavigationToolViewController strip;
    strip.setMainModel(document);
    strip.contentView();
    for (const bool isShown : {false, true}) {
        document->imageProcessor()->initialLayer()->setEnabled(isShown);
        EXPECT_EQ(strip.buttonOfMode(KXModeTransform)->isEnabled(), isShown);
        strip.buttonOfMode(KXModeTransform)->click();
        EXPECT_EQ(state->isCurrentMode({KXModeTransform}), isShown);
    }
}

TEST(KXNavigationToolViewController, FollowsTheLayers)
{
    const auto document = std::make_shared<KXLyrDocument>();
    const auto picture = loadedPicture({60, 40});
    document->setImageProcessor(picture);
    document->appState()->transitStartWithRelease(KXModeHand);
    KXNavigationToolViewController strip;
    strip.setMainModel(document);
    strip.contentView();
    const auto* brush = strip.buttonOfMode(KXModeBrush);
    const auto* clone = strip.buttonOfMode(KXModeClone);
    const QString keyHint = localized(addLayerFirst);
    EXPECT_FALSE(brush->isEnabled());
    EXPECT_TRUE(brush->toolTip().contains(keyHint));
    EXPECT_FALSE(clone->toolTip().contains(keyHint));
    picture->setActiveLayer(picture->createLayer());
    EXPECT_TRUE(brush->isEnabled());
    EXPECT_FALSE(brush->toolTip().contains(keyHint));

    while (picture->canAddNewLayers())
        picture->createLayer();
    EXPECT_FALSE(clone->isEnabled()) << "its result is a layer";
    picture->removeLayer(picture->layers().back());
    EXPECT_TRUE(clone->isEnabled());
    picture->createLayer();
    EXPECT_FALSE(clone->isEnabled());
    picture->removeLayer(picture->activeLayer());
    EXPECT_TRUE(clone->isEnabled());
}
