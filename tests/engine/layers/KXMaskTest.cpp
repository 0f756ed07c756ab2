#include "layers/KXMask.h"

#include "TestOwner.h"
#include "notifications/KXObservers.h"

// The mask of a layer in a picture of 600 x 400 pixels.
class KXMaskTest : public testing::Test {
protected:
    KXMaskTest()
    {
        layer->setName("Sky");
        layer->setOwner(&owner);
        observers.add(kKXLayerMaskDidChangeNotification, mask,
            [this](bool isWhole) { notices << (isWhole ? "whole" : "values"); });
        observers.add(kKXLayerMaskDidInvert, mask, [this] { notices << "inverted"; });
    }

    // A place as callers give it, y up.
    double at(double x, double y) const { return at(mask->state()->pixels, x, y); }
    static double at(const MaskPixels& pixels, double x, double y)
    {
        return pixels.read({int(x * 600), int((1 - y) * 400), 1, 1}).at<quint16>(0, 0) / 65535.;
    }

    void stroke(std::initializer_list<QPointF> points, double opacity = 100, double softness = 0)
    {
        mask->beginStrokeUpdatePreview(false);
        for (const QPointF point : points)
            mask->updateAtRelativePoint(point, 0.05, opacity, softness); // 20 pixels
    }

    TestOwner owner;
    std::shared_ptr<KXLayer> layer = std::make_shared<KXLayer>();
    std::shared_ptr<KXMask> mask = std::make_shared<KXMask>(MaskState(), layer.get());
    QStringList notices;
    KXObservers observers;
};

TEST_F(KXMaskTest, TellsWhatChanges)
{
    const struct {
        const char* what;
        std::function<void(KXMask&)> change;
        QStringList notices, reports;
    } cases[] = {
        {"feather", [](KXMask& m) { m.setFeather(30); }, {"values"}, {"joined step Mask: Feather"}},
        {"the same feather", [](KXMask& m) { m.setFeather(30); }, {}, {}},
        {"density", [](KXMask& m) { m.setDensity(400); }, {"values"},
            {"joined step Mask: Density"}},
        {"inverted without pixels", [](KXMask& m) { m.invertMask(); }, {"whole", "inverted"},
            {"step Mask: Invert"}},
        {"filled", [](KXMask& m) { m.fillMask(); }, {"whole"}, {"step Mask: Fill"}},
        {"cleared", [](KXMask& m) { m.clearMask(); }, {"whole"}, {"step Mask: Clear"}},
        {"deleted",
            [](KXMask& m) {
                m.fillMask();
                m.apply(nullptr);
            },
            {"whole", "whole"}, {"step Mask: Fill", "step Mask: Delete"}},
    };
    for (const auto& [what, change, expectedNotices, steps] : cases) {
        notices.clear();
        owner.reports.clear();
        change(*mask);
        EXPECT_EQ(notices, expectedNotices) << what;
        EXPECT_EQ(owner.reports.filter("step"), steps) << what;
    }
    EXPECT_EQ(mask->density(), 0);
    EXPECT_FALSE(mask->hasPixels());
}

TEST_F(KXMaskTest, CopiesBringBackWhatWas)
{
    const auto none = std::make_shared<KXMask>(*mask->state());
    mask->setDensity(30);
    stroke({{0.5, 0.5}});
    const auto painted = std::make_shared<KXMask>(*mask->state());
    mask->updateAtRelativePoint({0.8, 0.5}, 0.05, 100, 0);
    EXPECT_EQ(at(painted->state()->pixels, 0.8, 0.5), 0);

    mask->apply(painted);
    EXPECT_EQ(at(0.5, 0.5), 1);
    EXPECT_EQ(at(0.8, 0.5), 0);
    EXPECT_EQ(mask->density(), 30);
    EXPECT_FALSE(mask->strokeInProgress());

    mask->apply(none);
    EXPECT_FALSE(mask->hasPixels());
    EXPECT_FALSE(mask->paintingStarted());
    EXPECT_EQ(mask->density(), 0);

    mask->apply(std::make_shared<KXMask>(MaskState{.pixels = MaskPixels({30, 20}, 0.5)}));
    EXPECT_EQ(mask->state()->pixels.size(), QSize(600, 400));
}

TEST_F(KXMaskTest, JoinsThePointsOfAStroke)
{
    stroke({{0.1, 0.5}, {0.3, 0.5}, {0.3, 0.9}}, 60);
    mask->updateAtRelativePoint({0.3, 0.1}, 0.05, 60, 0); // over its own way
    const double expected = 0.6;
    EXPECT_NEAR(at(0.2, 0.5), expected, 1e-4);
    EXPECT_NEAR(at(0.3, 0.7), expected, 1e-4);
    EXPECT_NEAR(at(0.3, 0.2), expected, 1e-4);
    EXPECT_EQ(at(0.2, 0.6), 0);

    stroke({{0.2, 0.5}}, 60); // another stroke adds to it
    EXPECT_NEAR(at(0.2, 0.5), 0.84, 1e-4);
    EXPECT_EQ(owner.reports.filter("step"),
        QStringList({"step Sky: Brush Stroke", "step Sky: Brush Stroke"}));

    mask->setDensity(20);
    mask->cancelStroke();
    EXPECT_NEAR(at(0.2, 0.5), expected, 1e-4);
    EXPECT_EQ(mask->density(), 20);
}

TEST_F(KXMaskTest, FadesSoftDabs)
{
    stroke({{0.5, 0.5}}, 100, 50); // 10 pixels full, 10 to fade
    EXPECT_EQ(at(0.5 + 8 / 600., 0.5), 1);
    EXPECT_NEAR(at(0.5 + 14.6 / 600., 0.5), 0.5, 0.1);
    EXPECT_GT(at(0.5 + 17 / 600., 0.5), 0);
    EXPECT_EQ(at(0.5 + 21 / 600., 0.5), 0);
}

TEST_F(KXMaskTest, PaintsTowardsItsMode)
{
    const struct {
        const char* what;
        std::function<void(KXMask&)> choose;
        std::optional<double> before;
        double painted, elsewhere;
    } cases[] = {
        {"drawing makes a blank mask", [](KXMask& m) { m.setEraseMode(false); }, {}, 1, 0},
        {"erasing makes a full mask", [](KXMask& m) { m.setEraseMode(true); }, {}, 0, 1},
        {"drawing goes on", [](KXMask& m) { m.setEraseMode(false); }, 0.2, 1, 0.2},
        {"burning", [](KXMask& m) { m.setBrushMode(0); }, 0.5, 1, 0.5},
        {"dodging", [](KXMask& m) { m.setBrushMode(1); }, 0.5, 0, 0.5},
        {"back to the start", [](KXMask& m) { m.setBrushMode(2); }, 1, 0.5, 1},
    };
    for (const auto& [what, choose, before, painted, elsewhere] : cases) {
        mask->apply(nullptr);
        if (before)
            mask->fillWith(*before);
        choose(*mask);
        stroke({{0.5, 0.5}});
        EXPECT_NEAR(at(0.5, 0.5), painted, 1e-4) << what;
        EXPECT_NEAR(at(0.1, 0.5), elsewhere, 1e-4) << what;
    }
}

TEST_F(KXMaskTest, DrawsGradientsOverThePixels)
{
    using Draw = std::function<void(KXMask&)>;
    const Draw linear = [](KXMask& m) {
        m.generateGradientWithBlend(0.25, {0.5, 0.5}, 0, false); // 100 pixels, upwards
    };
    const Draw subtracted = [](KXMask& m) {
        m.generateGradientWithBlend(0.25, {0.5, 0.5}, 0, true);
    };
    const Draw toTheRight = [](KXMask& m) {
        m.generateGradientWithBlend(0.25, {0.5, 0.5}, M_PI / 2, false);
    };
    const Draw radial = [](KXMask& m) { // 40 to 120 pixels wide, half as high, turned upright
        m.generateRadialGradientWithPoint({0.5, 0.5}, M_PI / 2, 0.1, 0.3, 0.5, false);
    };
    const struct {
        const char* what;
        std::optional<double> before;
        Draw draw;
        QPointF place;
        double expected;
    } cases[] = {
        {"half on the line", {}, linear, {0.1, 0.5}, 0.5},
        {"full at the height", {}, linear, {0.1, 0.76}, 1},
        {"nothing on the other side", {}, linear, {0.1, 0.24}, 0},
        {"fades like the band", {}, linear, {0.1, 0.625}, 0.8965},
        {"clockwise from up", {}, toTheRight, {0.9, 0.5}, 1},
        {"the larger value holds", 0.7, linear, {0.1, 0.5}, 0.7},
        {"taken from a full mask", {}, subtracted, {0.1, 0.76}, 0},
        {"taken from the pixels", 0.7, subtracted, {0.1, 0.5}, 0.2},
        {"inside the inner ellipse", {}, radial, {0.5, 0.5 + 38 / 400.}, 1},
        {"half between them", {}, radial, {0.5, 0.5 + 80 / 400.}, 0.5},
        {"lower across", {}, radial, {0.5 + 40 / 600., 0.5}, 0.5},
        {"outside the outer one", {}, radial, {0.5 + 62 / 600., 0.5}, 0},
    };
    for (const auto& [what, before, draw, place, expected] : cases) {
        mask->apply(nullptr);
        if (before)
            mask->fillWith(*before);
        draw(*mask);
        EXPECT_NEAR(at(place.x(), place.y()), expected, 0.025) << what;
    }
}

TEST_F(KXMaskTest, KeepsGradientsOpenUntilTheyAreApplied)
{
    const auto draw = [this](double y, double rotation) {
        mask->generateGradientWithBlend(0.1, {0.5, y}, rotation, false);
    };
    stroke({{0.5, 0.1}});
    draw(0.5, 0);
    draw(0.8, 0);
    EXPECT_EQ(at(0.1, 0.65), 0) << "the first one is replaced";
    EXPECT_EQ(at(0.5, 0.1), 1);
    EXPECT_EQ(at(0.1, 0.95), 1);
    const auto upwards = mask->state();

    mask->invertMask(); // inverts what later gradients draw, too
    EXPECT_EQ(at(0.1, 0.95), 0);
    draw(0.6, M_PI);
    EXPECT_EQ(at(0.1, 0.72), 0);
    EXPECT_EQ(at(0.1, 0.3), 1);
    EXPECT_EQ(at(0.5, 0.1), 0);

    mask->restore(upwards);
    draw(0.7, 0);
    EXPECT_EQ(at(0.1, 0.95), 1) << "as before the inversion";
    EXPECT_EQ(at(0.1, 0.3), 0);
    EXPECT_EQ(at(0.5, 0.1), 1);

    owner.reports.clear();
    draw(0.6, M_PI);
    mask->applyGradient();
    EXPECT_EQ(owner.reports.filter("step"), QStringList("joined step Gradient Mask: Apply"));
    EXPECT_EQ(at(0.1, 0.3), 1);

    mask->apply(nullptr);
    draw(0.5, 0);
    mask->invertMask();
    draw(0.5, M_PI);
    EXPECT_EQ(at(0.1, 0.72), 0) << "on a blank mask";
    EXPECT_EQ(at(0.1, 0.3), 1);
    mask->applyGradient();

    const auto before = mask->state();
    draw(0.5, 0);
    const auto open = mask->state();
    notices.clear();
    mask->restore(open); // undoing a step that didn't change the mask
    EXPECT_EQ(at(0.1, 0.72), 1);
    EXPECT_EQ(notices, QStringList());
    mask->restore(before);
    EXPECT_EQ(at(0.1, 0.72), 0);
    EXPECT_EQ(mask->state(), before);
    mask->restore(open);
    EXPECT_EQ(at(0.1, 0.72), 1);
    EXPECT_TRUE(mask->hasOpenGradient());
}

TEST_F(KXMaskTest, MakesMasksFromPaths)
{
    stroke({{0.1, 0.1}});
    std::shared_ptr<KXMask> polygon;
    const QPolygonF path({{300, -50}, {700, -50}, {700, 100}, {300, 100}}); // the top right
    mask->generatePolygon(path, {600, 400}, {}, [&](const std::shared_ptr<KXMask>& made) {
        polygon = made;
        return true;
    });
    ASSERT_TRUE(polygon);
    EXPECT_EQ(at(polygon->state()->pixels, 0.9, 0.9), 1);
    EXPECT_EQ(at(polygon->state()->pixels, 0.9, 0.5), 0);
    EXPECT_EQ(at(polygon->state()->pixels, 0.4, 0.9), 0);

    const MaskPixels both = polygon->unionMask(mask)->state()->pixels;
    EXPECT_EQ(at(both, 0.9, 0.9), 1);
    EXPECT_EQ(at(both, 0.1, 0.1), 1);
    EXPECT_EQ(at(both, 0.5, 0.3), 0);
}
