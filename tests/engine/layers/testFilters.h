#pragma once

#include "layers/KXLayer.h"

#include <QRandomGenerator>

// An effect with a parameter of each sort, of use for nothing but tests.
inline const EffectKind& testEffect()
{
    static const bool registered = registerEffect({
        .identifier = "TestEffect",
        .parameters = {slider("Amount"), balance("Tint"), menu("Kind", {"Plain", "Color"}),
            slider("ColorAmount", 50), data("Curve", DataType::ToneCurve),
            place("X", -50, 150, 50)},
        .tabGroups = {{"Warm", {"Tint"}}, {"Cool", {"Amount"}, true}},
        .presets = {{"Plain", {0, 0, 0, 50}}, {"Strong", {90, -20, 10, 70}}},
    });
    Q_UNUSED(registered)
    return *effectKind("TestEffect");
}

// Not yet in a layer.
inline std::shared_ptr<KXLayer> testFilter(
    const EffectKind& effect = testEffect(), const PictureInfo& picture = {})
{
    const auto state = std::make_shared<LayerState>();
    state->id = QRandomGenerator::global()->generate64();
    state->identifier = "TestAdjustmentLayer";
    state->mask = std::make_shared<MaskState>();
    state->effects = {std::make_shared<KXImageEffect>(effect, picture)->state()};
    return std::make_shared<KXLayer>(state, picture);
}
