#include "PostedNotifications.h"
#include "TestOwner.h"
#include "testFilters.h"

#include <gtest/gtest.h>

namespace {

// A filter with the test effect in a layer of a picture.
class KXImageEffectTest : public testing::Test {
protected:
    KXImageEffectTest()
    {
        layer->addLayer(filter);
        layer->setOwner(&owner);
    }

    std::shared_ptr<KXEffectParameter> parameter(const char* identifier) const
    {
        return effect->parameterWithIdentifier(identifier);
    }

    TestOwner owner;
    std::shared_ptr<KXLayer> layer = std::make_shared<KXLayer>(), filter = testFilter();
    std::shared_ptr<KXImageEffect> effect = filter->effects().front();
};

} // namespace

TEST_F(KXImageEffectTest, TellsAChangedValueInOrder)
{
    const auto amount = parameter("Amount");
    QStringList posted;
    std::shared_ptr<KXEffectParameter> told;
    KXObservers observers;
    observers.add(kKXEffectParameterDidChange, effect,
        [&](const std::shared_ptr<KXEffectParameter>& changed) { told = changed; });
    for (const QString& name :
        QStringList{KXEffectParamDidChangeNotification, kKXEffectParameterDidChange,
            kKXLayerEffectDidChanged, kKXLayerDidUpdateStateNotification})
        observers.add(name, {}, [&, name] {
            EXPECT_EQ(amount->value(), 30) << "the change is complete";
            posted << name;
        });

    amount->setValue(30);
    EXPECT_EQ(posted,
        QStringList({KXEffectParamDidChangeNotification, kKXEffectParameterDidChange,
            kKXLayerEffectDidChanged, kKXLayerDidUpdateStateNotification,
            kKXLayerDidUpdateStateNotification}))
        << "the state of the filter and of the layer around it";
    EXPECT_EQ(owner.reports, QStringList({"step Amount", "state kKXParameterStateInfoType"}));
    EXPECT_EQ(told, amount);
    EXPECT_EQ(owner.lastChange.effectID, "TestEffect");
    EXPECT_EQ(owner.lastChange.parameterID, "Amount");

    posted.clear();
    amount->setValue(30);
    EXPECT_EQ(posted, QStringList()) << "nothing has changed";
    EXPECT_EQ(owner.reports.size(), 2);
}

TEST_F(KXImageEffectTest, KeepsValuesWithinTheirRange)
{
    const struct {
        const char* parameter;
        double set, expected;
    } cases[] = {{"Amount", 130, 100}, {"Amount", -1, 0}, {"Tint", -130, -100}, {"X", 180, 150},
        {"ColorAmount", std::nan(""), 50}};
    for (const auto& [identifier, set, expected] : cases) {
        parameter(identifier)->setValue(set);
        EXPECT_EQ(parameter(identifier)->value(), expected) << identifier << " " << set;
    }
}

TEST_F(KXImageEffectTest, JoinsContinuousChangesOfOneParameter)
{
    parameter("Amount")->setContinuousChangedValue(10);
    parameter("Amount")->setContinuousChangedValue(20);
    parameter("Tint")->setContinuousChangedValue(20);
    parameter("Amount")->setValue(30);
    EXPECT_EQ(owner.joinKeys.size(), 4);
    EXPECT_EQ(owner.joinKeys[0], owner.joinKeys[1]);
    EXPECT_NE(owner.joinKeys[0], owner.joinKeys[2]);
    EXPECT_EQ(owner.joinKeys[3], "") << "a step of its own";
}

TEST_F(KXImageEffectTest, HoldsDataOfItsKindOnly)
{
    using enum DataType;
    const auto curve = parameter("Curve");
    const PostedNotifications posted(curve, {});
    const QVariantList bent{0.5, 0., 0., 0.5, 0.7, 1., 1.}, straight{0.5, 0., 0., 1., 1.};
    const struct {
        const char* what;
        QVariant data;
        DataType type, expectedType;
    } cases[] = {
        {"a curve", bent, ToneCurve, ToneCurve},
        {"a path", "/tmp/curve", Texture, None},
        {"a curve again", bent, ToneCurve, ToneCurve},
        {"a straight curve", straight, ToneCurve, None},
        {"nothing", {}, ToneCurve, None},
    };
    for (const auto& [what, data, type, expectedType] : cases) {
        curve->setOptionalData(data, type);
        EXPECT_EQ(curve->optionalDataType(), expectedType) << what;
        EXPECT_EQ(effect->hasChanges(), expectedType != None) << what;
    }
}

TEST_F(KXImageEffectTest, ResetsInOneStep)
{
    parameter("Amount")->setValue(30);
    parameter("Curve")->setOptionalData(QVariantList{0.5, 0., 0.2, 1., 1.}, DataType::ToneCurve);
    owner.reports.clear();
    PostedNotifications posted(effect, {kKXEffectParameterDidChange, kKXEffectResetParams});
    PostedNotifications fromAmount(
        parameter("Amount"), {KXEffectParamResetNotification, KXEffectParamDidChangeNotification});

    effect->resetParamsWithIdentifiers({"Amount", "Tint"});
    EXPECT_EQ(parameter("Amount")->value(), 0);
    EXPECT_EQ(parameter("Curve")->optionalDataType(), DataType::ToneCurve);
    EXPECT_EQ(fromAmount.take(),
        QStringList({KXEffectParamResetNotification, KXEffectParamDidChangeNotification}));
    EXPECT_EQ(posted.take(),
        QStringList(
            {kKXEffectParameterDidChange, kKXEffectParameterDidChange, kKXEffectResetParams}))
        << "also for what was at its default";
    EXPECT_EQ(owner.reports, QStringList({"step Reset", "state kKXParameterStateInfoType"}));

    parameter("Curve")->reset();
    EXPECT_FALSE(effect->hasChanges());
}

TEST_F(KXImageEffectTest, ActivatesPresets)
{
    PostedNotifications posted(effect, {kKXEffectParameterDidChange, kKXEffectPresetDidChange});
    effect->activatePreset(effect->presets()[1]);
    EXPECT_EQ(parameter("Tint")->value(), -20);
    EXPECT_EQ(effect->selectedPresetId(), "Strong");
    EXPECT_EQ(posted.take().last(), kKXEffectPresetDidChange);
    EXPECT_EQ(owner.reports, QStringList({"step Strong", "state kKXParameterStateInfoType"}));

    effect->activatePreset(effect->presets()[0]);
    EXPECT_FALSE(effect->hasChanges());
    effect->activatePreset(effect->presets()[1]);
    effect->resetParams();
    EXPECT_EQ(effect->selectedPresetId(), "") << "that is the first";
}

TEST_F(KXImageEffectTest, LaysOutItsParameters)
{
    ASSERT_EQ(effect->tabGroups().size(), 2u);
    EXPECT_EQ(effect->tabGroups()[1]->parameters.front(), parameter("Amount"));
    EXPECT_TRUE(effect->tabGroups()[1]->selectedByDefault);
    QStringList ungroupped;
    for (const auto& parameter : effect->ungrouppedParameters())
        ungroupped << parameter->identifier();
    EXPECT_EQ(ungroupped, QStringList({"Kind", "ColorAmount"})) << "data has no slider";
}

TEST_F(KXImageEffectTest, EvaluatesConditions)
{
    parameter("Amount")->setValue(30);
    parameter("Tint")->setValue(-5);
    const struct {
        const char* condition;
        bool expected;
    } cases[] = {{"Kind == 0", true}, {"Kind != 0", false}, {"Amount > 20 AND Tint >= -5", true},
        {"Amount > 20 AND Tint > -5", false}, {"Kind == 10 OR Amount<=30", true},
        {"NOT (Kind == 0 or Amount == 1)", false}, {"Kind == 10 AND Kind == 10 OR Kind == 0", true},
        {"!(Kind = 10) && Amount <> 0", true}, {"Missing == 0", false}, {"NOT Missing == 0", false},
        {"Kind ==", false}, {"(Kind == 0", false}, {"Kind == 0 Kind", false}, {"", false}};
    for (const auto& [condition, expected] : cases)
        EXPECT_EQ(effect->evaluate(condition), expected) << condition;
}

TEST_F(KXImageEffectTest, ReturnsToTheSameState)
{
    const auto before = effect->state();
    EXPECT_EQ(effect->state(), before) << "nothing has changed";
    parameter("Amount")->setValue(30);
    effect->setSelectedPresetId("Custom");
    EXPECT_NE(effect->state(), before);
    owner.reports.clear();

    PostedNotifications posted(effect,
        {kKXEffectParameterDidChange, kKXEffectPresetDidChange,
            KXEffectListDidChangeSublayersNotification});
    effect->restore(before);
    EXPECT_EQ(effect->state(), before);
    EXPECT_EQ(parameter("Amount")->value(), 0);
    EXPECT_EQ(posted.take(),
        QStringList({kKXEffectParameterDidChange, KXEffectListDidChangeSublayersNotification,
            kKXEffectPresetDidChange}));
    EXPECT_EQ(owner.reports, QStringList()) << "the history sees to the rest";
}

TEST_F(KXImageEffectTest, OutlivesItsFilter)
{
    const auto amount = parameter("Amount");
    layer.reset();
    filter.reset();
    EXPECT_FALSE(effect->parent());
    effect.reset();
    EXPECT_FALSE(amount->parent());
    amount->setValue(30);
    EXPECT_EQ(amount->value(), 0);
}

TEST(KXImageEffect, BalancesCameraFilesInKelvin)
{
    EffectKind kind{.identifier = "VQRLRawWhiteBalanceEffect",
        .idForPreset = "VQRLWhiteBalanceEffect",
        .parameters = {balance("Temperature"), balance("Tint")}};
    PictureInfo cameraFile;
    cameraFile.isRaw = true;
    cameraFile.temperature = 5500;
    cameraFile.tint = 12;
    const auto raw = std::make_shared<KXImageEffect>(kind, cameraFile);
    const auto other = std::make_shared<KXImageEffect>(kind, PictureInfo{});

    const auto temperature = raw->parameters()[0];
    EXPECT_EQ(temperature->value(), 5500) << "as shot";
    EXPECT_EQ(raw->parameters()[1]->value(), 8);
    EXPECT_EQ(temperature->minValue(), 2000);
    EXPECT_NEAR(temperature->valueMapper()(5500, true), -13.02, 0.01);
    EXPECT_FALSE(other->parameters()[0]->valueMapper());

    other->copyValuesFrom(*raw);
    EXPECT_FALSE(other->hasChanges()) << "as shot in either";
    temperature->setValue(2850);
    other->copyValuesFrom(*raw);
    EXPECT_NEAR(other->parameters()[0]->value(), -67.30, 0.01);
    raw->resetParams();
    raw->copyValuesFrom(*other);
    EXPECT_NEAR(temperature->value(), 2850, 0.01);
}

TEST(KXImageEffect, KnowsWhatAReducedPictureShows)
{
    const struct {
        const char *effect, *parameter;
        bool showsOnlyAtFullSize;
    } cases[] = {
        {"VQRLLensCorrectionEffect", "Vertical", false},
        {"VQRLLensCorrectionEffect", "DefringeOn", true},
        {"VQRLSharpenEffect", "Amount", true},
        {"VQRLDetailsEffect", "Structure", false},
    };
    for (const auto& [effect, parameter, showsOnlyAtFullSize] : cases) {
        TestOwner owner;
        const auto filter = testFilter(*effectKind(effect));
        filter->setOwner(&owner);
        filter->effects().front()->parameterWithIdentifier(parameter)->setValue(10);
        EXPECT_EQ(owner.lastChange.showsOnlyAtFullSize, showsOnlyAtFullSize) << parameter;
    }
}
