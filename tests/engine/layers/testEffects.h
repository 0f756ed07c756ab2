#pragma once

#include "effects/Effect.h"

// An effect with a parameter of each sort, of use for nothing but tests.
inline const EffectKind& testEffect()
{
    static const bool registered = registerEffect({
        .identifier = "TestEffect",
        .parameters = {slider("Amount"), balance("Tint"), menu("Kind", {"Plain", "Color"}),
            slider("ColorAmount", 50), data("Curve", 1), place("X", -50, 150, 50)},
        .tabGroups = {{"Warm", {"Tint"}}, {"Cool", {"Amount"}, true}},
        .presets = {{"Plain", {0, 0, 0, 50}}, {"Strong", {90, -20, 10, 70}}},
    });
    Q_UNUSED(registered)
    return *effectKind("TestEffect");
}
