#include "reports/events.h"

#include "KeptReports.h"

#include <gtest/gtest.h>

using namespace KXAppLaunchAction;
using namespace KXEditImageScreenAction;
using namespace KXGenericAction;

TEST(Events, AreAllDescribed)
{
    for (const UserEvent& made : {standaloneExecution, executedAsPluginNamed, openSampleImage,
             startEditing, exportToImage, exportTo, presetSelected, presetCategorySelectied,
             cropToolApply, cropToolCanceled, freeTransformToolApply, freeTransformToolCanceled,
             cloneAndStampToolApply, cloneAndStampToolCanceled, eraseToolApply, eraseToolCanceled,
             usedPlugin, singleViewMode, addCustomPresetPack, presetCreation, filterAdded,
             filterRemoved, filterBlendSelection, filterReset, filterResetAll, layerAdded,
             layerRemoved, layerBlendSelection, luminosityMaskCreation, gradientMaskApplied,
             gradientMaskCancelled, radialMaskApplied, radialMaskCancelled, maskingBrushApplied,
             maskingBrushCancelled, transformApplied, transformCancelled, lensCorrectionApplied,
             lensCorrectionCancelled, openImageInRAWUndefined, openImageAddingLabel,
             batchProcessingProcessed, batchProcessingCanceled, batchProcessingWithLabel}) {
        const KXTrackUserAction event = made();
        EXPECT_EQ(event.displayName(), made.key);
        for (const QString& text :
            {event.screen(), event.category(), event.action(), event.label()})
            EXPECT_FALSE(text.isEmpty()) << made.key;
    }
}

TEST(Events, TakeTheirLabelFromTheNearest)
{
    EXPECT_EQ(layerRemoved().label(), "Layer Removed") << "from the list of events";
    EXPECT_EQ(cropToolCanceled().label(), "Cancel") << "from the event";
    EXPECT_EQ(layerAdded(KXTrackedLayerName::imageLayer).label(), "New Image Layer");
    EXPECT_EQ(openImageInRAW(true).label(), "RAW");
    EXPECT_EQ(openImageInRAW(false).label(), "non-RAW");
    EXPECT_EQ(batchProcessingCanceled().label(), "Cancel");

    KXTrackUserAction* appearance = KXTrackUserAction::appearanceForEventKeyed(filterRemoved.key);
    appearance->setLabel("One less");
    EXPECT_EQ(filterRemoved().label(), "One less");
    EXPECT_EQ(filterRemoved("Glow").label(), "Glow");
    appearance->setLabel({});
}

TEST(Events, FollowTheAppearanceOfTheirKey)
{
    KXTrackUserAction* appearance = KXTrackUserAction::appearanceForEventKeyed("Open Image");
    EXPECT_EQ(KXTrackUserAction::appearanceForEventKeyed("Open Image"), appearance);
    EXPECT_EQ(KXTrackUserAction::appearanceForEventKeyed(""), nullptr);

    const KXTrackUserAction before = openImageInRAWUndefined();
    appearance->setScreen("Start");
    const KXTrackUserAction after = openImageInRAWUndefined();
    EXPECT_EQ(after.screen(), "Start");
    EXPECT_EQ(after.category(), before.category());
    appearance->setScreen({});
}

TEST(Events, AreSentWhenTheyAreKnown)
{
    const KeptReports kept;
    filterAdded("Glow").fire();
    KXTrackUserAction::eventKeyed("Nobody described this").fire();
    EXPECT_EQ(kept.names(), QStringList{filterAdded.key});
}
