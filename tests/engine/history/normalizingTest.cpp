#include "history/normalizing.h"

static QVariantMap storedWhiteBalance(const QString& otherEffect, double temperature, double tint)
{
    const QVariantMap parameters{{"Temperature", QVariantMap{{"Value", temperature}}},
        {"Tint", QVariantMap{{"Value", tint}}}};
    const QVariantMap whiteBalance{
        {"Identifier", "VQRLWhiteBalanceEffect"}, {"Parameters", parameters}};
    const QVariantMap filter{
        {"Effects", QVariantList{whiteBalance, QVariantMap{{"Identifier", otherEffect}}}}};
    const QVariantMap layer{{"Sublayers", QVariantMap{{"AdjustmentLayers", QVariantList{filter}}}}};
    return {{"Layers", QVariantList{layer}}};
}

static QList<double> whiteBalanceIn(const QVariantMap& state)
{
    const QVariantMap layer = state["Layers"].toList()[0].toMap();
    const QVariantMap filter = layer["Sublayers"].toMap()["AdjustmentLayers"].toList()[0].toMap();
    const QVariantMap parameters = filter["Effects"].toList()[0].toMap()["Parameters"].toMap();
    return {parameters["Temperature"].toMap()["Value"].toDouble(),
        parameters["Tint"].toMap()["Value"].toDouble()};
}

TEST(normalizing, ConvertsOldWhiteBalanceOnce)
{
    const struct {
        const char* otherEffect;
        double temperature;
    } cases[] = {{"VQRLDevelopCommonEffect", -13.0244}, {"VQRLRawDevelopCommonEffect", 5500}};
    for (const auto& [otherEffect, temperature] : cases) {
        QVariantMap state = storedWhiteBalance(otherEffect, 5500, 30);
        for (int i = 0; i < 2; ++i) {
            state = withNormalizedTemperatureAndTint(state);
            EXPECT_NEAR(whiteBalanceIn(state)[0], temperature, 1e-3) << otherEffect;
            EXPECT_NEAR(whiteBalanceIn(state)[1], 20, 1e-9) << otherEffect;
        }
    }
}
