/*
 * Brings the white balance of older stored states to the scale of today's sliders.
 * withNormalizedTemperatureAndTint goes through the layers twice: first to find out whether the
 * picture is a camera file, then to convert. The mark that it sets keeps values from being
 * converted twice.
 */
#include "history/normalizing.h"

#include "light/whiteBalance.h"

#include <functional>

using ChangeEffect = std::function<void(QVariantMap& effect)>;

static QVariantList withChangedEffects(const QVariant& layers, const ChangeEffect& change)
{
    QVariantList changed;
    for (const QVariant& entry : layers.toList()) {
        QVariantMap layer = entry.toMap();
        QVariantList effects;
        for (const QVariant& effect : layer["Effects"].toList()) {
            QVariantMap values = effect.toMap();
            change(values);
            effects.append(values);
        }
        layer["Effects"] = effects;
        // Sublayers are changed in the same way, to any depth.
        layer["Sublayers"] = QVariantMap{{"AdjustmentLayers",
            withChangedEffects(layer["Sublayers"].toMap()["AdjustmentLayers"], change)}};
        changed.append(layer);
    }
    return changed;
}

static void changeValue(
    QVariantMap& parameters, const QString& identifier, double (*convert)(double, bool), bool way)
{
    QVariantMap parameter = parameters[identifier].toMap();
    // A parameter without a stored value stays without one, so that no converted zero takes the
    // place of its default.
    if (!parameter.contains("Value"))
        return;
    parameter["Value"] = convert(parameter["Value"].toDouble(), way);
    parameters[identifier] = parameter;
}

QVariantMap withNormalizedTemperatureAndTint(const QVariantMap& storedState)
{
    if (storedState[isNormalizedKey].toBool())
        return storedState;
    bool isCameraFile = false; // only those have such effects
    // Only looks, and its result is dropped. It needs a pass of its own, because the effect that
    // gives a camera file away may come after a white balance.
    withChangedEffects(storedState["Layers"], [&](const QVariantMap& effect) {
        isCameraFile |= effect["Identifier"].toString().startsWith("VQRLRaw");
    });

    QVariantMap state = storedState;
    state[isNormalizedKey] = true;
    state["Layers"] = withChangedEffects(storedState["Layers"], [&](QVariantMap& effect) {
        if (!effect["Identifier"].toString().endsWith("WhiteBalanceEffect"))
            return;
        QVariantMap parameters = effect["Parameters"].toMap();
        changeValue(parameters, "Tint", percentsTint, true);
        // In a camera file a temperature of 5200 stays 5200, while its tint is converted like any
        // other.
        if (!isCameraFile)
            changeValue(parameters, "Temperature", kelvinOfSlider, true);
        effect["Parameters"] = parameters;
    });
    return state;
}
