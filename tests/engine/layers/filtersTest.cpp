#include "layers/filters.h"

#include "layers/KXIPEffectsProvider.h"

#include <gtest/gtest.h>

TEST(filters, HaveTheirEffects)
{
    for (const FilterKind& filter : filterKinds())
        for (const QString& effect : filter.effects)
            EXPECT_TRUE(effectKind(effect)) << qPrintable(filter.name + ": " + effect);
}

static bool isNeutral(const KXLayer& filter)
{
    bool result = true;
    for (const auto& effect : filter.effects())
        result &= effect->state()->kind->isNeutral(effect->state()->values);
    for (const auto& step : filter.subLayers())
        result &= isNeutral(*step);
    return result;
}

TEST(filters, LeaveThePictureAloneUntilSomethingIsSet)
{
    for (const FilterKind& kind : filterKinds()) {
        const auto filter
            = KXIPEffectsProvider::sharedEffectsProvider()->makeAdjustmentLayerWithIdentifier(
                kind.identifier);
        EXPECT_EQ(isNeutral(*filter), kind.isNeutral) << qPrintable(kind.name);
    }
}
