#include "PostedNotifications.h"
#include "TestOwner.h"
#include "testFilters.h"

#include "layers/KXWorkspace.h"

#include <gtest/gtest.h>

namespace {

// A layer of a picture with three filters.
class KXLayerTest : public testing::Test {
protected:
    KXLayerTest()
    {
        for (const auto& filter : {a, b, c})
            layer->addLayer(filter);
        layer->setOwner(&owner);
    }

    TestOwner owner;
    KXLayer::Ref layer = std::make_shared<KXLayer>();
    KXLayer::Ref a = testFilter(), b = testFilter(), c = testFilter();
};

} // namespace

TEST_F(KXLayerTest, TellsEveryChangeOfItsAppearance)
{
    const struct {
        std::function<void()> change;
        const char* notice;
        const char *step, *state;
    } cases[] = {
        {[&] { a->setEnabled(false); }, kKXImageLayerEnableStateDidChange, "step Off",
            "state kKXImageLayerEnableStateDidChange"},
        {[&] { a->setAmount(0.4); }, kKXImageLayerAmountDidChange, "joined step Opacity",
            "state kKXImageLayerAmountDidChange"},
        {[&] { a->setEffectsAmount(0.4); }, kKXImageLayerEffectsAmountDidChange,
            "joined step Filters Amount", "state kKXImageLayerEffectsAmountDidChange"},
        {[&] { a->setBlendMode(KXBlendMode::blendModeWithIdentifier("Screen")); },
            kKXImageLayerBlendModeDidChange, "step Blend Mode",
            "state kKXImageLayerBlendModeDidChange"},
        {[&] { a->setName("Sky"); }, kKXLayerDidChangeNameNotification, "step Name", nullptr},
    };
    for (const auto& [change, notice, step, state] : cases) {
        PostedNotifications posted(a, {notice});
        owner.reports.clear();
        change();
        EXPECT_EQ(posted.take(), QStringList{notice});
        EXPECT_EQ(owner.reports, state ? QStringList({step, state}) : QStringList(step));
        change();
        EXPECT_EQ(posted.take(), QStringList()) << "nothing has changed";
    }
    a->setAmount(7);
    EXPECT_EQ(a->amount(), 1);
}

TEST_F(KXLayerTest, KeepsItsFiltersInOrder)
{
    PostedNotifications posted(
        layer, {KXLayerDidChangeSublayersNotification, kKXImageLayerPositionDidChange});
    const QStringList listChange{KXLayerDidChangeSublayersNotification};
    const auto d = testFilter();

    layer->addLayer(d, a);
    EXPECT_EQ(layer->subLayers(), KXLayer::Refs({a, d, b, c}));
    EXPECT_EQ(posted.take(), listChange);
    EXPECT_EQ(d->parent(), layer);

    layer->moveLayer(d, 3);
    EXPECT_EQ(layer->subLayers(), KXLayer::Refs({a, b, c, d}));
    EXPECT_EQ(posted.take(), listChange + QStringList(kKXImageLayerPositionDidChange));
    layer->moveLayer(d, 9);
    EXPECT_EQ(posted.take(), QStringList()) << "already last";

    b->setHidden(true);
    EXPECT_EQ(layer->visibleLayers(), KXLayer::Refs({a, c, d}));
    EXPECT_EQ(posted.take(), listChange);

    layer->setPresetUUID("look");
    KXLayer::Ref removed;
    KXObservers observers;
    observers.add(KXLayerDidChangeSublayersNotification, layer,
        [&](const KXLayer::Ref& gone) { removed = gone; });
    for (const auto& filter : {a, b, c, d}) {
        EXPECT_EQ(layer->presetUUID(), "look");
        layer->removeLayer(filter);
        EXPECT_EQ(removed, filter);
        EXPECT_FALSE(filter->parent());
    }
    EXPECT_EQ(layer->presetUUID(), "") << "without a filter there is no look";
}

TEST_F(KXLayerTest, RefusesToLieInsideItself)
{
    a->addLayer(layer);
    a->addLayer(a);
    EXPECT_EQ(a->subLayers().size(), 0u);
    EXPECT_TRUE(a->belongsTo(layer));
    EXPECT_TRUE(a->belongsTo(a));
    EXPECT_FALSE(layer->belongsTo(a));
}

TEST_F(KXLayerTest, ComesBackFromItsSnapshot)
{
    const auto before = layer->snapshot();
    EXPECT_EQ(layer->snapshot(), before) << "nothing has changed";

    const auto amount = a->effects()[0]->parameterWithIdentifier("Amount");
    amount->setValue(30);
    b->setName("Sky");
    layer->removeLayer(c);
    const auto after = layer->snapshot();
    EXPECT_EQ(after->subLayers.size(), 2u);
    owner.reports.clear();

    PostedNotifications fromA(a, {kKXLayerEffectDidChanged, kKXLayerDidChangeNameNotification});
    PostedNotifications fromB(b, {kKXLayerEffectDidChanged, kKXLayerDidChangeNameNotification});
    PostedNotifications fromLayer(
        layer, {KXLayerDidChangeSublayersNotification, kKXImageLayerAmountDidChange});
    layer->restore(before);
    EXPECT_EQ(layer->snapshot(), before) << "the same object, so that renders are reused";
    EXPECT_EQ(amount->value(), 0);
    ASSERT_EQ(layer->subLayers().size(), 3u);
    EXPECT_EQ(layer->subLayers()[0], a);
    EXPECT_EQ(layer->subLayers()[2]->id(), c->id());
    EXPECT_EQ(fromA.take(), QStringList(kKXLayerEffectDidChanged));
    EXPECT_EQ(fromB.take(), QStringList(kKXLayerDidChangeNameNotification));
    EXPECT_EQ(fromLayer.take(), QStringList(KXLayerDidChangeSublayersNotification));
    EXPECT_EQ(owner.reports, QStringList()) << "the history sees to the rest";

    layer->restore(after);
    EXPECT_EQ(layer->snapshot(), after);
    EXPECT_EQ(amount->value(), 30);
}

TEST_F(KXLayerTest, ResetsAllFiltersInOneStep)
{
    for (const auto& filter : {a, b})
        filter->effects()[0]->parameterWithIdentifier("Amount")->setValue(30);
    b->setEnabled(false);
    c->setBlendMode(KXBlendMode::blendModeWithIdentifier("Screen"));
    EXPECT_TRUE(layer->hasChanges());
    owner.reports.clear();
    PostedNotifications posted(layer, {kKXLayerDidUpdateStateNotification});
    layer->resetAdjustmentLayers();
    EXPECT_FALSE(layer->hasChanges());
    EXPECT_EQ(posted.take().size(), 1);
    EXPECT_EQ(owner.reports, QStringList({"step Reset All Filters", "state "}));
    EXPECT_TRUE(b->isEnabled());
    EXPECT_EQ(c->blendMode(), KXBlendMode());
    EXPECT_TRUE(std::ranges::none_of(layer->subLayers(), &KXLayer::canReset));
    layer->resetAdjustmentLayers();
    EXPECT_EQ(owner.reports.size(), 2) << "nothing to reset is no step";
}

TEST(KXLayer, OutlivesItsPicture)
{
    const auto layer = std::make_shared<KXLayer>();
    {
        TestOwner owner;
        layer->setOwner(&owner);
        EXPECT_EQ(layer->owner(), &owner);
    }
    EXPECT_EQ(layer->owner(), nullptr);
    layer->setAmount(0.5);
    EXPECT_EQ(layer->amount(), 0.5);
}

TEST_F(KXLayerTest, DuplicatesAFilter)
{
    a->setAmount(0.5);
    a->setBlendMode(KXBlendMode::blendModeWithIdentifier("Overlay"));
    a->effects()[0]->parameterWithIdentifier("Amount")->setValue(30);
    a->effects()[0]->parameterWithIdentifier("Curve")->setOptionalData(
        QVariantList{0.5, 0., 0.2, 1., 1.}, DataType::ToneCurve);
    const auto copy = testFilter();
    copy->copyProcessorFromLayer(a);
    copy->copyParamsFromLayer(a);
    EXPECT_EQ(copy->amount(), 0.5);
    EXPECT_EQ(copy->blendMode().identifier(), "Overlay");
    EXPECT_EQ(copy->effects()[0]->state()->values.key(), a->effects()[0]->state()->values.key());
    EXPECT_NE(copy->id(), a->id());
}

TEST_F(KXLayerTest, LendsItsPlaceToOtherFilters)
{
    const auto look = testFilter();
    layer->setLayers({look});
    layer->setLayers({});
    EXPECT_EQ(layer->subLayers().size(), 0u);
    layer->resetState();
    EXPECT_EQ(layer->subLayers(), KXLayer::Refs({a, b, c}));
    for (const QString& report : owner.reports)
        EXPECT_TRUE(report.startsWith("state")) << "no step: " << qPrintable(report);
}

TEST_F(KXLayerTest, TakesALook)
{
    PostedNotifications posted(
        layer, {KXLayerDidChangeSublayersNotification, KXLayerPresetDidSet, KXLayerPresetDidReset});
    const auto filter = testFilter();
    layer->applyLook({filter}, "look");
    EXPECT_EQ(layer->subLayers(), KXLayer::Refs{filter});
    EXPECT_EQ(
        posted.take(), QStringList({KXLayerDidChangeSublayersNotification, KXLayerPresetDidSet}));
    EXPECT_EQ(owner.reports, QStringList({"step Look", "state kKXImageProcessorSelectPreset"}));
    layer->setPresetUUID("look");
    EXPECT_EQ(posted.take(), QStringList(KXLayerPresetDidSet)) << "also for the same one";
    layer->setPresetUUID({});
    EXPECT_EQ(posted.take(), QStringList(KXLayerPresetDidReset));
}

TEST_F(KXLayerTest, KeepsNoStrengthOfALookThatIsGone)
{
    const auto workspace = std::make_shared<KXWorkspace>("none", "None", QStringList());
    const struct {
        std::function<void()> change;
        const char* step;
        double strength;
    } cases[] = {
        {[&] { layer->showWorkspace(workspace); }, "step Workspace", 0.2},
        {[&] { layer->resetAdjustmentLayers(); }, "step Reset All Filters", 1},
        {[&] { layer->removeLayer(layer->subLayers().front()); }, "step Filter: Remove", 1},
        {[&] { layer->setWorkspace(workspace); }, "step Workspace", 1},
    };
    for (const auto& [change, step, strength] : cases) {
        const auto filter = testFilter();
        filter->effects()[0]->parameterWithIdentifier("Amount")->setValue(30);
        layer->applyLook({filter}, "look", {0.2});
        owner.reports.clear();
        change();
        EXPECT_EQ(layer->effectsAmount(), strength) << step;
        EXPECT_EQ(layer->presetUUID(), strength == 1 ? "" : "look") << step;
        EXPECT_EQ(owner.reports.size(), 2) << step;
        EXPECT_EQ(owner.reports.front(), step);
    }
}

TEST_F(KXLayerTest, TakesTheFiltersOfAWorkspace)
{
    PostedNotifications posted(layer, {KXLayerWorkspaceDidChangeNotification});
    const auto workspace = std::make_shared<KXWorkspace>("night", "Night",
        QStringList{"GlowAdjustmentLayer", "BlackWhiteAdjustmentLayer", "OfALaterVersion"});
    layer->setPresetUUID("look");
    layer->setWorkspace(workspace);
    ASSERT_EQ(layer->subLayers().size(), 2u);
    EXPECT_TRUE(layer->subLayers()[0]->isEnabled());
    EXPECT_FALSE(layer->subLayers()[1]->isEnabled()) << "black and white is never neutral";
    EXPECT_EQ(layer->workspaceIdentifier(), "night");
    EXPECT_EQ(layer->presetUUID(), "");

    layer->setWorkspace(nullptr);
    EXPECT_EQ(layer->subLayers().size(), 2u);
    EXPECT_EQ(layer->workspaceIdentifier(), "");
    EXPECT_EQ(posted.take().size(), 2);
}

TEST_F(KXLayerTest, FindsTheWhiteBalanceOfAPickedColor)
{
    float temperature = 0, tint = 0;
    EXPECT_TRUE(layer->getTemperature(temperature, tint, QColor(120, 120, 120)));
    EXPECT_NEAR(temperature, 6500, 20);
    EXPECT_NEAR(tint, 0, 0.5);
    EXPECT_TRUE(layer->getTemperature(temperature, tint, QColor(140, 120, 90)));
    EXPECT_LT(temperature, 5500) << "lit by a lamp";
    temperature = 1;
    EXPECT_FALSE(layer->getTemperature(temperature, tint, QColor(255, 120, 90)));
    EXPECT_EQ(temperature, 1);
}
