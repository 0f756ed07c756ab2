#include "commands/KXUIReaction.h"

#include "canvas/KXZoomSelectionController.h"
#include "document/KXLyrDocument.h"
#include "document/KXMode.h"
#include "notifications/KXObservers.h"

#include <gtest/gtest.h>

namespace {

class KXUIReactionTest : public testing::Test {
protected:
    KXUIReactionTest()
    {
        enter(KXModeHand);
        observers.add(kKXPreviewDidSelectedZoomNotification, state,
            [this](const KXNotification& zoom) { zooms << zoom.userInfo; });
    }

    void enter(KXMode mode) { EXPECT_TRUE(state->transitStartWithRelease(mode)); }

    std::shared_ptr<KXLyrDocument> document = std::make_shared<KXLyrDocument>();
    std::shared_ptr<KXAppStateService> state = document->appState();
    KXUIReaction* reaction = document->reaction().get();
    QList<QVariantMap> zooms;
    KXObservers observers;
};

} // namespace

TEST_F(KXUIReactionTest, Zooms)
{
    state->isZoomInAvailable = state->isZoomOutAvailable = true;
    const QVariantMap fit{{"type", 3}}, to100{{"type", 5}, {"percent", 100.0}};
    const struct {
        const char* identifier;
        bool isFit;
        QVariantMap zoom;
    } cases[] = {
        {"KXUIIdZoomIn", false, {{"type", 0}}},
        {"KXUIIdZoomOut", false, {{"type", 1}}},
        {"KXUIIdZoomOriginalSize", false, {{"type", 2}}},
        {"KXUIIdZoomFit", false, fit},
        {"KXUIIdZoom1200", false, {{"type", 5}, {"percent", 1200.0}}},
        {"KXUIIdZoomToggle", false, fit},
        {"KXUIIdZoomToggle", true, to100},
    };
    for (const auto& [identifier, isFit, zoom] : cases) {
        zooms.clear();
        state->isFitToScreen = isFit;
        EXPECT_TRUE(reaction->reactionIdentifier(identifier)) << identifier;
        EXPECT_EQ(zooms, QList{zoom}) << identifier;
    }
}

TEST_F(KXUIReactionTest, LeavesDisabledCommandsAlone)
{
    EXPECT_TRUE(reaction->reactionMark(KXUIIdZoomIn)); // at the largest zoom
    enter(KXModeCrop);
    EXPECT_TRUE(reaction->reactionMark(KXUIIdZoomFit));
    EXPECT_EQ(zooms.size(), 0);
    EXPECT_TRUE(reaction->forceReactionMark(KXUIIdZoomFit));
    EXPECT_EQ(zooms.size(), 1);
    EXPECT_FALSE(reaction->reactionMark(KXUIIdNotFound));
}

TEST_F(KXUIReactionTest, Compares)
{
    reaction->reactionMark(KXUIIdToggleCompare);
    EXPECT_TRUE(state->isCompareEnabled());
    reaction->reactionMark(KXUIIdQuickCompareKeyDown);
    reaction->reactionMark(KXUIIdQuickCompareKeyDown);
    EXPECT_TRUE(state->isQuickCompareEnabled());
    enter(KXModeCrop); // it ends in any mode
    reaction->reactionMark(KXUIIdQuickCompareKeyUp);
    EXPECT_FALSE(state->isQuickCompareEnabled());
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
    EXPECT_EQ(zooms, QList<QVariantMap>({{{"type", 5}, {"percent", 1200.0}}}));
}
