// What a photographer may count on, checked on the rules that the program comes with.

#include "commands/KXUIConst.h"
#include "commands/KXUserInterfaceService.h"
#include "resources/KXBundle.h"
#include "tables/KXMode.h"
#include "tables/commands.h"

#include <gtest/gtest.h>

using Marks = QList<KXUIMark>;
using Modes = QList<KXMode>;

static const Modes tools{KXModeClone, KXModeTransform, KXModeErase, KXModeDenoise, KXModeCrop,
    KXModeGradient, KXModeRadial};
static const Modes effects{KXModeVingette, KXModeBiColor, KXModeDodgeBurn, KXModeAdjGradient,
    KXModePipette, KXModeFilterLensCorrection, KXModeFilterTransform, KXModeSunLightRays};

TEST(Rules, SpeakOfEveryCommandAndOfKnownModes)
{
    const QVariantMap rules = appBundle().dictionaryFromPlistNamed("kxuiZq5");
    QStringList missing = KXUIConst::uiIdDict().values(), unknown;
    missing.removeOne("KXUIIdNotFound");
    for (const QString& identifier : rules.keys())
        if (!missing.removeOne(identifier))
            unknown << identifier;
    EXPECT_EQ(missing, QStringList()) << "tools/rules says nothing of them";
    EXPECT_EQ(unknown, QStringList());

    const QStringList modes = KXUIConst::modeDict().values();
    for (const QVariant& rulesOfCommand : rules) {
        for (const QString& mode : rulesOfCommand.toMap().keys())
            EXPECT_TRUE(modes.contains(mode)) << mode.toStdString();
    }
}

TEST(Commands, EachHasAMarkAndKeysOfItsOwn)
{
    QSet<qint64> marks;
    QSet<QPair<char16_t, quint64>> keys;
    for (const Command& command : commands()) { // the rooms don't know each other's
        EXPECT_FALSE(marks.contains(command.mark)) << command.identifier;
        marks << command.mark;
        for (const auto& [character, mask] : command.keys) {
            EXPECT_FALSE(keys.contains({character, mask})) << command.identifier;
            keys << qMakePair(character, mask);
        }
    }
}

TEST(Rules, OfferWithoutAPictureOnlyWhatNeedsNone)
{
    const Marks anywhere{KXUIIdPresetsFolder, KXUIIdWorkspacesFolder, KXUIIdQuickCompareKeyUp,
        KXUIIdToggleFullScreen, KXUIIdWindowOrderFront};
    const struct {
        KXMode mode;
        Marks others;
    } cases[] = {
        {KXModeUnknown, {KXUIIdOpenDocument, KXUIIdBatch, KXUIIdPluginCancel}},
        {KXModeOnboarding, {}},
        {KXModeLoad, {KXUIIdOpenDocument, KXUIIdBatch, KXUIIdPluginCancel}},
        {KXModeHDRMerge,
            {KXUIIdCreateHDR, KXUIIdCancelHDR, KXUIIdBatch, KXUIIdEnterReaction,
                KXUIIdEscReaction}},
        {KXModeDocumentSwitch, {KXUIIdOpenDocument, KXUIIdBatch, KXUIIdPluginCancel}},
        {KXModeTransit, {KXUIIdOpenDocument, KXUIIdBatch, KXUIIdPluginCancel}},
    };
    for (const auto& [mode, others] : cases) {
        Marks expected = anywhere + others, offered;
        std::sort(expected.begin(), expected.end());
        for (const KXUIMark mark : KXUIConst::uiIdDict().keys()) {
            if (KXUserInterfaceService::sharedInstance().enabled(mark, mode))
                offered << mark;
        }
        EXPECT_EQ(offered, expected) << mode;
    }
}

TEST(Rules, FitTheModes)
{
    enum Answer { Works, Refused, LeavesFirst };
    const struct {
        const char* what;
        Marks marks;
        Modes modes;
        Answer answer;
    } cases[] = {
        {"every tool is ended and reset by key and button",
            {KXUIIdEnterReaction, KXUIIdEscReaction, KXUIIdDoneReaction, KXUIIdResetReaction},
            tools + effects + Modes{KXModeBrush}, Works},
        {"another tool is chosen at once", {KXUIIdSelectBrush, KXUIIdSelectClone, KXUIIdCrop},
            tools + effects, Works},
        {"a lens editor's button also closes it",
            {KXUIIdSpecialFilterLensCorrection, KXUIIdSpecialFilterTransform},
            {KXModeFilterLensCorrection, KXModeFilterTransform}, Works},
        {"looks, layers and exports are for the whole picture",
            {KXUIIdPresetSelect, KXUIIdLayersChangeSelect, KXUIIdLayersMergeAll,
                KXUIIdHistorySelectLevel, KXUIIdExportToImage, KXUIIdChangeModeReaction},
            effects, LeavesFirst},
        {"layers rest while a tool works on one of them",
            {KXUIIdLayerDelete, KXUIIdLayersMergeAll, KXUIIdPresetSelect, KXUIIdMaskClear},
            {KXModeClone, KXModeTransform, KXModeErase, KXModeDenoise, KXModeCrop}, Refused},
        {"nothing half done is exported", {KXUIIdExportToImage, KXUIIdShare, KXUIIdPluginApply},
            tools, Refused},
        {"steps are undone where they are made", {KXUIIdUndo, KXUIIdRedo, KXUIIdHistory},
            effects
                + Modes{KXModeHand, KXModeBrush, KXModeClone, KXModeTransform, KXModeErase,
                    KXModeDenoise},
            Works},
        {"no undo below the frame of a crop", {KXUIIdUndo, KXUIIdRedo}, {KXModeCrop}, Refused},
        {"zoom for fine work", {KXUIIdZoomIn, KXUIIdZoomFit, KXUIIdZoom100},
            {KXModeHand, KXModeBrush, KXModeClone, KXModeErase, KXModeDodgeBurn, KXModePipette},
            Works},
        {"no zoom where the picture can't be moved", {KXUIIdZoomIn, KXUIIdZoom100},
            {KXModeCrop, KXModeGradient, KXModeRadial, KXModeSunLightRays}, Refused},
        {"both comparisons", {KXUIIdQuickCompare, KXUIIdToggleCompare}, {KXModeHand, KXModeDenoise},
            Works},
        {"what was dodged is no mask to clear", {KXUIIdMaskClear, KXUIIdMaskInvert},
            {KXModeDodgeBurn}, Refused},
        {"the frame moves in its own tool alone", {KXUIIdCropLeft, KXUIIdCropApply},
            {KXModeHand, KXModeTransform}, Refused},
    };
    for (const auto& [what, marks, modes, answer] : cases) {
        for (const KXUIMark mark : marks) {
            for (const KXMode mode : modes) {
                const auto behavior
                    = KXUserInterfaceService::sharedInstance().behaviorForMark(mark, mode);
                EXPECT_EQ(behavior->enable, answer != Refused)
                    << what << ": " << mark << ' ' << mode;
                EXPECT_EQ(behavior->changeMode, answer == LeavesFirst)
                    << what << ": " << mark << ' ' << mode;
            }
        }
    }
}
