#include "commands/KXUIReaction.h"

#include "PostedNotifications.h"
#include "canvas/KXZoomSelectionController.h"
#include "commands/KXUIValidator.h"
#include "commands/notifications.h"
#include "console/EffectDial.h"
#include "document/KXDocument.h"
#include "document/KXLyrDocument.h"
#include "loadedPicture.h"
#include "looks/KXWorkspaceService.h"
#include "tables/KXMode.h"
#include "tools/clone/KXCloneAndStampSettings.h"
#include "tools/crop/KXCropModeSettings.h"
#include "tools/dodgeburn/KXDodgeBurnSettings.h"
#include "tools/erase/KXEraseSettings.h"
#include "tools/masks/KXBrushSettings.h"

#include <gtest/gtest.h>

#include <numbers>

namespace {

class KXUIReactionTest : public testing::Test {
protected:
    KXUIReactionTest()
    {
        enter(KXModeHand);
        observers.add(zoomRequested, state, [this](const ZoomRequest& zoom) {
            zooms << Zoom{zoom.type, zoom.percent};
        });
    }

    void enter(KXMode mode) { EXPECT_TRUE(state->transitStartWithRelease(mode)); }

    std::shared_ptr<KXLyrDocument> document = std::make_shared<KXLyrDocument>();
    std::shared_ptr<KXAppStateService> state = document->appState();
    const KXUIReaction reaction{*document};
    using Zoom = std::pair<ZoomType, double>; // and the percent, where these count
    QList<Zoom> zooms;
    KXObservers observers;
};

} // namespace

TEST_F(KXUIReactionTest, Zooms)
{
    state->isZoomInAvailable = state->isZoomOutAvailable = true;
    using enum ZoomType;
    const struct {
        const char* identifier;
        bool isFit;
        Zoom zoom;
    } cases[] = {
        {"KXUIIdZoomIn", false, {In, 0}},
        {"KXUIIdZoomOut", false, {Out, 0}},
        {"KXUIIdZoomOriginalSize", false, {OriginalSize, 0}},
        {"KXUIIdZoomFit", false, {Fit, 0}},
        {"KXUIIdZoom1200", false, {Percent, 1200}},
        {"KXUIIdZoomToggle", false, {Fit, 0}},
        {"KXUIIdZoomToggle", true, {Percent, 100}},
    };
    for (const auto& [identifier, isFit, zoom] : cases) {
        zooms.clear();
        state->isFitToScreen = isFit;
        EXPECT_TRUE(reaction.reactionIdentifier(identifier)) << identifier;
        EXPECT_EQ(zooms, QList{zoom}) << identifier;
    }
}

TEST_F(KXUIReactionTest, LeavesDisabledCommandsAlone)
{
    EXPECT_TRUE(reaction.reactionMark(KXUIIdZoomIn)); // at the largest zoom
    enter(KXModeCrop);
    EXPECT_TRUE(reaction.reactionMark(KXUIIdZoomFit));
    EXPECT_EQ(zooms.size(), 0);
    reaction.forceReactionMark(KXUIIdZoomFit);
    EXPECT_EQ(zooms.size(), 1);
    EXPECT_FALSE(reaction.reactionMark(KXUIIdNotFound));
}

TEST_F(KXUIReactionTest, Compares)
{
    reaction.reactionMark(KXUIIdToggleCompare);
    EXPECT_TRUE(state->isCompareEnabled());
    reaction.reactionMark(KXUIIdQuickCompareKeyDown);
    reaction.reactionMark(KXUIIdQuickCompareKeyDown);
    EXPECT_TRUE(state->isQuickCompareEnabled());
    enter(KXModeCrop); // the release of the key counts in any mode
    reaction.reactionMark(KXUIIdQuickCompareKeyUp);
    EXPECT_FALSE(state->isQuickCompareEnabled());
}

TEST_F(KXUIReactionTest, EndsAndResetsTools)
{
    PostedNotifications posted(state,
        {kKXResetToInitialMaskNotification, kKXCropResetNotification,
            kKXTransitChangeCheckNotification});
    const QString resetsMask = kKXResetToInitialMaskNotification;
    const struct {
        KXMode mode;
        KXUIMark mark;
        KXMode after;
        QStringList posted{};
    } cases[] = {
        {KXModeCrop, KXUIIdEscReaction, KXModeHand, {kKXTransitChangeCheckNotification}},
        {KXModeGradient, KXUIIdEnterReaction, KXModeHand, {kKXTransitChangeCheckNotification}},
        {KXModeGradient, KXUIIdDoneReaction, KXModeHand, {kKXTransitChangeCheckNotification}},
        {KXModeDenoise, KXUIIdEscReaction, KXModeDenoise},
        {KXModeClone, KXUIIdBackspaceReaction, KXModeClone},
        {KXModeRadial, KXUIIdBackspaceReaction, KXModeRadial, {resetsMask}},
        {KXModeBrush, KXUIIdResetReaction, KXModeBrush, {resetsMask}},
        {KXModeCrop, KXUIIdResetReaction, KXModeCrop, {kKXCropResetNotification}},
    };
    for (const auto& [mode, mark, after, expected] : cases) {
        enter(mode);
        posted.take();
        reaction.reactionMark(mark);
        EXPECT_EQ(state->currentMode(), after) << mode << ' ' << mark;
        EXPECT_EQ(posted.take(), expected) << mode << ' ' << mark;
        state->transitRevert();
    }
}

TEST_F(KXUIReactionTest, LeavesAnEffectForTheToolBefore)
{
    const struct {
        KXMode effect;
        KXUIMark mark;
        KXMode after;
    } cases[] = {
        {KXModeVingette, KXUIIdHistorySelectLevel, KXModeClone},
        {KXModeFilterTransform, KXUIIdHistorySelectLevel, KXModeHand},
        {KXModeVingette, KXUIIdUndo, KXModeVingette}, // its own steps
        {KXModePipette, KXUIIdEscReaction, KXModeClone},
        {KXModeDodgeBurn, KXUIIdEnterReaction, KXModeClone},
        {KXModeFilterLensCorrection, KXUIIdEscReaction, KXModeHand},
    };
    for (const auto& [effect, mark, after] : cases) {
        enter(KXModeClone);
        enter(effect);
        reaction.reactionMark(mark);
        EXPECT_EQ(state->currentMode(), after) << effect << ' ' << mark;
        state->transitRevert();
    }
}

TEST_F(KXUIReactionTest, LeavesAnEffectBeforeItsFilterIsDeleted)
{
    const auto processor = loadedPicture({60, 40});
    document->setImageProcessor(processor);
    const auto layer = processor->activeLayer();
    layer->setWorkspace(KXWorkspaceService::loadWorkspaceWithIdentifier("portrait"));
    EXPECT_FALSE(layer->visibleLayers().empty());

    enter(KXModeVingette);
    reaction.reactionMark(KXUIIdAllFiltersRemove);
    EXPECT_EQ(state->currentMode(), KXModeHand);
    EXPECT_TRUE(layer->visibleLayers().empty());
    for (const KXUIMark mark : {KXUIIdAllFiltersRemove, KXUIIdAllFiltersReset})
        EXPECT_FALSE(KXUIValidator(*document).enabledMark(mark)) << mark;
}

TEST_F(KXUIReactionTest, ShowsThePictureAloneOnlyWhereItCanBeEdited)
{
    for (const KXMode mode : {KXModeCrop, KXModeLoad}) {
        enter(mode);
        reaction.forceReactionMark(KXUIIdToggleFullScreenPreview);
        EXPECT_EQ(state->currentMode(), mode);
        EXPECT_FALSE(state->isImageFullScreen());
    }
}

TEST_F(KXUIReactionTest, StepsTheBrushOfTheToolInUse)
{
    const auto dodgeBurn = std::make_shared<KXDodgeBurnSettings>();
    const auto radii = [&] {
        return QList<double>{state->settings<KXBrushSettings>()->brushRadius(),
            state->settings<KXCloneAndStampSettings>()->brushRadius(),
            state->settings<KXEraseSettings>()->brushRadius(), dodgeBurn->brushRadius()};
    };
    const KXMode modes[] = {KXModeBrush, KXModeClone, KXModeErase, KXModeDodgeBurn};
    for (int tool = 0; tool < 4; ++tool) {
        state->currentModeFilterSettings = dodgeBurn;
        enter(modes[tool]);
        QList<double> expected = radii();
        expected[tool] += 6;
        reaction.reactionMark(KXUIIdBrushSizeInc);
        EXPECT_EQ(radii(), expected) << modes[tool];
        expected[tool] += modes[tool] == KXModeBrush ? 9 : 6;
        reaction.reactionMark(KXUIIdChangeBrushSize, 1.5);
        EXPECT_EQ(radii(), expected) << "by one step and a half in mode " << modes[tool];
        reaction.reactionMark(KXUIIdChangeBrushSize, 1e300);
        EXPECT_FALSE(KXUIValidator(*document).enabledMark(KXUIIdBrushSizeInc)) << modes[tool];
        EXPECT_TRUE(KXUIValidator(*document).enabledMark(KXUIIdBrushSizeDec)) << modes[tool];
    }
}

TEST_F(KXUIReactionTest, MovesAndTurnsTheCropFrameAsItIsSeen)
{
    document->setImageProcessor(loadedPicture({400, 300}));
    enter(KXModeCrop);
    auto* crop = state->settings<KXCropModeSettings>();
    reaction.reactionMark(KXUIIdCropRotate, 1); // without a frame: nothing
    crop->begin(CropFrame({}, {400, 300}, 6)); // standing

    constexpr double limit = std::numbers::pi / 4;
    const struct {
        double step, angle;
    } turns[] = {{0.8, limit}, {-0.1, limit - 0.1}, {-3, -limit}, {-0.5, -limit}, {limit, 0}};
    for (const auto& [step, angle] : turns) {
        reaction.reactionMark(KXUIIdCropRotate, step);
        EXPECT_NEAR(crop->frame()->angle(), angle, 1e-9) << step;
    }

    const struct {
        KXUIMark mark;
        QVariant step;
        QRectF rect; // stored: what is seen as its left side is the lower one here
    } steps[] = {
        {KXUIIdCropAspectRatio, QSizeF(16, 9), {116, 0, 168, 300}},
        {KXUIIdCropAspectRatio, {}, {116, 0, 168, 300}}, // free
        {KXUIIdAdjustCropSize, -20, {136, 20, 128, 260}},
        {KXUIIdCropRight, {}, {136, 30, 128, 260}},
        {KXUIIdCropDown, 5, {141, 30, 128, 260}},
        {KXUIIdCropLeft, 900, {141, 0, 128, 260}},
        {KXUIIdAdjustCropSize, 900, {0, 0, 400, 300}},
        {KXUIIdAdjustCropSize, -900, {175, 125, 50, 50}},
        {KXUIIdResetCropSize, {}, {0, 0, 400, 300}},
    };
    for (const auto& [mark, step, rect] : steps) {
        reaction.reactionMark(mark, step);
        EXPECT_EQ(crop->frame()->crop().cropRect(), rect) << mark << ' ' << step.toInt();
    }
}

TEST_F(KXUIReactionTest, StepsAndResetsValuesOfFilters)
{
    const auto processor = loadedPicture({60, 40});
    document->setImageProcessor(processor);
    KXWorkspaceService::resetToDefaultWorkspace(*processor->activeLayer());
    const auto effect = processor->activeLayer()->visibleLayers().front()->effects().front();
    const auto parameter = effect->parameters().front();
    EffectDial dial;
    const auto step = [&](double delta) {
        return dial.turn(*document, effect->identifier(), parameter->identifier(), delta);
    };
    EXPECT_TRUE(step(1e9));
    EXPECT_EQ(parameter->value(), parameter->maxValue());
    EXPECT_TRUE(step(-1e9));
    EXPECT_EQ(parameter->value(), parameter->minValue());
    EXPECT_FALSE(dial.turn(*document, "nothing", parameter->identifier(), 1));

    reaction.reactionMark(KXUIIdResetEffectParameter,
        QVariantMap{{"effectID", effect->identifier()}, {"parameterID", parameter->identifier()}});
    EXPECT_EQ(parameter->value(), parameter->defaultValue());
}

TEST_F(KXUIReactionTest, MarksThePresentZoomInTheMenu)
{
    const auto menu = KXZoomSelectionController::selectionControllerWithMainModel(document);
    const struct {
        double scale;
        bool isFit;
        QStringList checked;
    } cases[] = {
        {0.999, false, {"100%"}},
        {0.994, false, {}},
        {1, true, {"Fit to Screen", "100%"}},
        {12, false, {"1200%"}},
    };
    for (const auto& [scale, isFit, expected] : cases) {
        state->imageScale = scale;
        state->isFitToScreen = isFit;
        QStringList checked;
        for (KXSuperMenuItem* item : menu->itemArray()) {
            if (item->validate && item->validate(item) && item->isChecked())
                checked << item->text();
        }
        EXPECT_EQ(checked, expected) << scale;
    }
    menu->choose(menu->itemArray().last());
    EXPECT_EQ(zooms, QList({Zoom{ZoomType::Percent, 1200}}));
}
