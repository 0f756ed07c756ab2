#include "effects/KXToneCurve.h"
#include "RenderedEffect.h"
#include "propertylists/KXPropertyList.h"

#include <gtest/gtest.h>

#include <cmath>

static std::vector<double> levels(QList<QPointF> points, double power, qint64 count)
{
    return KXToneCurve::curveWithPoints(points, power).tableWithNumberOfElements(count).elements;
}

TEST(KXToneCurve, RunsThroughItsPoints)
{
    const struct {
        const char* what;
        QList<QPointF> points;
        double power;
    } cases[] = {
        {"straight", {{0, 0}, {1, 1}}, 0.5},
        {"S", {{0, 0}, {0.25, 0.15}, {0.75, 0.85}, {1, 1}}, 0.5},
        {"unsorted", {{1, 1}, {0.5, 0.7}, {0, 0.1}}, 0.5},
        {"bent far to the left", {{0, 0.2}, {0.5, 0.4}, {1, 0.9}}, 0},
        {"bent far to the right", {{0, 0.2}, {0.5, 0.4}, {1, 0.9}}, 1},
        {"short", {{0.25, 0.1}, {0.75, 0.8}}, 0.5},
    };
    for (const auto& [what, points, power] : cases) {
        const std::vector<double> table = levels(points, power, 1000);
        ASSERT_EQ(table.size(), 1001) << what;
        for (const QPointF& point : points)
            EXPECT_NEAR(table[std::lround(point.x() * 1000)], point.y(), 0.005) << what;
        for (const double level : table)
            EXPECT_TRUE(level >= 0 && level <= 1) << what << ": " << level;
    }
    EXPECT_EQ(levels({{0.25, 0.1}, {0.75, 0.8}}, 0.5, 100).front(), 0.1);
    EXPECT_EQ(levels({{0.25, 0.1}, {0.75, 0.8}}, 0.5, 100).back(), 0.8);
    EXPECT_DOUBLE_EQ(levels({{0, 0}, {1, 1}}, 0.5, 8)[3], 0.375);
    EXPECT_TRUE(levels({{0.5, 0.5}}, 0.5, 8).empty());
}

TEST(KXToneCurve, SurvivesDamagedData)
{
    const double nan = std::nan(""), infinity = HUGE_VAL;
    using enum DataType;
    const struct {
        const char* what;
        QVariantList data;
        DataType type;
        KXToneCurve expected;
    } cases[] = {
        {"none", {}, None, {{{0, 0}, {1, 1}}, 0.5}},
        {"another type", {0.2, 0, 0.5, 1, 1}, Markers, {{{0, 0}, {1, 1}}, 0.5}},
        {"half a point", {0.2, 0, 0.5, 1}, ToneCurve, {{{0, 0}, {1, 1}}, 0.5}},
        {"power alone", {0.25}, ToneCurve, {{{0, 0}, {1, 1}}, 0.25}},
        {"power too high", {1.5, 0, 0, 1, 1}, ToneCurve, {{{0, 0}, {1, 1}}, 1}},
        {"power without end", {-infinity, 0, 0, 1, 1}, ToneCurve, {{{0, 0}, {1, 1}}, 0}},
        {"no numbers", {nan, nan, "text", 1, 1}, ToneCurve, {{{0, 0}, {1, 1}}, 0}},
        {"points outside", {0.5, -3, 0.25, 9, infinity}, ToneCurve, {{{0, 0.25}, {1, 1}}, 0.5}},
        {"points on each other", {0.5, 0.5, 0, 0.5, 1}, ToneCurve, {{{0.5, 0}, {0.5, 1}}, 0.5}},
    };
    for (const auto& [what, data, type, expected] : cases) {
        const KXToneCurve curve = KXToneCurve::curveWithOptionalData(data, type);
        EXPECT_EQ(curve, expected) << what;
        for (const double level : curve.tableWithNumberOfElements(500).elements)
            EXPECT_TRUE(level >= 0 && level <= 1) << what << ": " << level;
    }
}

TEST(KXToneCurve, IsKeptAsItIs)
{
    KXToneCurve curve = KXToneCurve::curveWithPoints({{0, 0.1}, {1 / 3., 0.6}, {1, 1}}, 0.3);
    curve.isEdited = true;
    const KXToneCurve decoded = KXToneCurve::initWithCoder(curve.encodeWithCoder());
    EXPECT_EQ(decoded, curve);
    EXPECT_EQ(decoded.hash(), curve.hash());
    EXPECT_TRUE(decoded.isEdited);
    EXPECT_EQ(KXToneCurve::curveWithOptionalData(curve.optionalData(), DataType::ToneCurve)
                  .controlPoints[0]
                  .y(),
        double(0.1f));

    const auto archived = [](const char* point) {
        return QVariant::fromValue(KXArchivedObject{"NSValue", {{"NS.pointval", point}}});
    };
    const QVariantList points{archived("{0, 0.25}"), archived("{1, 1}")};
    const KXToneCurve old = KXToneCurve::initWithCoder(
        {{"controlPoints", points}, {"power", 7.0}, {"isEdited", false}});
    EXPECT_EQ(old, KXToneCurve::curveWithPoints({{0, 0.25}, {1, 1}}, 1));
}

TEST(KXToneCurve, KnowsTheStraightLine)
{
    KXToneCurve line = KXToneCurve::curveWithPoints({{0, 0}, {1, 1}}, 0.5);
    EXPECT_TRUE(line.isIdentical());
    EXPECT_FALSE(line.optionalData().isValid());
    line.isEdited = true;
    EXPECT_FALSE(line.isIdentical());
    line = KXToneCurve::curveWithPoints(line.controlPoints, 0.4); // bent by the gray point alone
    EXPECT_FALSE(line.isIdentical());
    EXPECT_TRUE(line.optionalData().isValid());
    EXPECT_FALSE(KXToneCurve::curveWithPoints({{0, 0}, {0.5, 0.5}, {1, 1}}, 0.5).isIdentical());
}

TEST(KXCurveEffect, BendsAllChannelsFirstThenEach)
{
    Tile picture(QRect(0, 0, 1, 1));
    for (cv::Mat& plane : picture.planes)
        plane = 0.5f;
    RenderedEffect effect("VQRLCurveEffect",
        {{"RGB", {0, QVariantList{0.5, 0, 0, 0.5, 0.25, 1, 1}}},
            {"G", {0, QVariantList{0.5, 0, 0, 0.25, 0.75, 1, 1}}},
            {"B", {0, QVariantList{0.5, 0, 1, 1, 0}}}});
    effect.look(picture);
    const Tile out = effect.picture(picture);
    EXPECT_NEAR(out.row(0, 0)[0], 0.25, 1e-3);
    EXPECT_NEAR(out.row(1, 0)[0], 0.75, 1e-3);
    EXPECT_NEAR(out.row(2, 0)[0], 0.75, 1e-3);
}
