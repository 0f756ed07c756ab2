#include "canvas/KXVelDebugModel.h"

#include "defaults/KXUserDefaults.h"

static const char storeKey[] = "kKXVelDebugStoreKey";

static QVariantMap stored()
{
    return KXUserDefaults::standardUserDefaults().objectForKey(storeKey).toMap();
}

static void store(const QVariant& value)
{
    KXUserDefaults::standardUserDefaults().setObject(value, storeKey);
}

static const QVariantMap standard{
    {"kKXVelDebugEnableLowResKey", true},
    {"kKXVelDebugShowDevelopFiltersKey", false},
    {"kKXVelDebugLowResRetinaScaleKey", 0.6000000238418579},
    {"kKXVelDebugLowResNonRetinaScaleKey", 0.8500000238418579},
    {"kKXVelDebugMinSideLengthKey", 200.0},
    {"kKXVelDebugMaxSideLengthKey", 1700.0},
    {"kKXVelDebugVersion", 1.100000023841858},
};

static QVariantMap with(const char* key, const QVariant& value)
{
    QVariantMap changed = standard;
    changed["kKXVelDebugMaxSideLengthKey"] = 3000.0;
    changed[key] = value;
    return changed;
}

TEST(KXVelDebugModel, BeginsWithWhatIsStoredOrWithStandards)
{
    const struct {
        const char* what;
        QVariant stored;
        double maxSideLength;
    } cases[] = {
        {"nothing stored", {}, 1700},
        {"no dictionary", "none", 1700},
        {"an old form", with("kKXVelDebugVersion", 1.0), 1700},
        {"a text for a number", with("kKXVelDebugMinSideLengthKey", "short"), 1700},
        {"a list for a number", with("kKXVelDebugMinSideLengthKey", QVariantList{1}), 1700},
        {"the present form", with("kKXVelDebugMinSideLengthKey", 100), 3000},
    };
    for (const auto& [what, before, maxSideLength] : cases) {
        store(before);
        const KXVelDebugModel model;
        EXPECT_EQ(model.maxSideLength(), maxSideLength) << what;
        EXPECT_EQ(stored(), maxSideLength == 1700 ? standard : before.toMap()) << what;
    }
}

TEST(KXVelDebugModel, StoresAndTellsChanges)
{
    struct : KXVelDebugModelObserver {
        void debugModelDidChangeMinSideLength(KXVelDebugModel* model) override
        {
            lengths << model->minSideLength();
        }
        QList<double> lengths;
    } observer;

    store({});
    KXVelDebugModel model;
    model.addObserver(&observer);
    model.setMinSideLength(200);
    model.setMinSideLength(300);
    EXPECT_EQ(KXVelDebugModel().minSideLength(), 300) << "the next document's";
    model.resetToDefault();
    EXPECT_EQ(observer.lengths, QList<double>({300, 200}));
    EXPECT_EQ(stored(), standard);
}

TEST(KXVelDebugModel, LimitsTheSizeOfARendering)
{
    const struct {
        QSizeF size, expected;
        double maxSideLength = 1700;
    } cases[] = {
        {{100, 80}, {250, 200}},
        {{200, 200}, {200, 200}},
        {{3400, 2000}, {1700, 1000}},
        {{150, 1500}, {200, 2000}}, // the longer side counts before the enlargement
        {{0, 0}, {0, 0}},
        {{0, 100}, {0, 100}},
        {{3400, 2000}, {3400, 2000}, 0},
    };
    store({});
    for (const auto& [size, expected, maxSideLength] : cases) {
        KXVelDebugModel model;
        model.setMaxSideLength(maxSideLength);
        EXPECT_EQ(model.properSizeFromSize(size), expected) << size.width();
    }
}
