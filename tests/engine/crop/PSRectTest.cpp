#include "crop/PSRect.h"

#include "crop/turning.h"

static constexpr QRectF picture(0, 0, 400, 300);

// A point of a turned rectangle; place is in shares of its size, from the center.
static QPointF placeOf(const PSRect& rect, QPointF place)
{
    QRectF found;
    double rotation = 0;
    rect.getCGRect(found, rotation);
    return found.center()
        + turned({place.x() * found.width(), place.y() * found.height()}, rotation);
}

static QRectF rectOf(const PSRect& rect)
{
    QRectF found;
    double rotation = 0;
    rect.getCGRect(found, rotation);
    return found;
}

static void expectNear(QRectF found, QRectF expected, const char* what)
{
    EXPECT_NEAR(found.x(), expected.x(), 1e-3) << what;
    EXPECT_NEAR(found.y(), expected.y(), 1e-3) << what;
    EXPECT_NEAR(found.width(), expected.width(), 1e-3) << what;
    EXPECT_NEAR(found.height(), expected.height(), 1e-3) << what;
}

TEST(PSRect, FollowsADragOfAnUprightRectangle)
{
    const QSizeF any = PSAspectRatioFreeform, wide{2, 1};
    const struct {
        const char* what;
        int anchor;
        QSizeF ratio;
        QPointF translation;
        QSizeF offset;
        QRectF expected; // from 100, 100, 100 x 50
    } cases[] = {
        {"moves", 10, any, {20, -30}, {0, 0}, {120, 70, 100, 50}},
        {"stops at the border", 10, any, {-500, 500}, {0, 0}, {0, 250, 100, 50}},
        {"grows from its bottom left", 0, any, {}, {50, 30}, {100, 100, 150, 80}},
        {"grows from its top left", 1, any, {}, {50, 30}, {100, 70, 150, 80}},
        {"grows from its top right", 2, any, {}, {50, 30}, {50, 70, 150, 80}},
        {"grows from its bottom right", 3, any, {}, {50, 30}, {50, 100, 150, 80}},
        {"grows from its left edge", 4, any, {}, {50, 0}, {100, 100, 150, 50}},
        {"grows from its top edge", 5, any, {}, {0, 30}, {100, 70, 100, 80}},
        {"grows from its right edge", 6, any, {}, {50, 0}, {50, 100, 150, 50}},
        {"grows from its bottom edge", 7, any, {}, {0, 30}, {100, 100, 100, 80}},
        {"goes on along the border", 0, any, {}, {900, 30}, {100, 100, 300, 80}},
        {"keeps its least size", 2, any, {}, {-90, -45}, {160, 110, 40, 40}},
        {"keeps its ratio at a corner", 0, wide, {}, {100, 50}, {100, 100, 200, 100}},
        {"takes the nearest size in its ratio", 0, wide, {}, {50, 0}, {100, 100, 140, 70}},
        {"stops in its ratio", 2, wide, {}, {400, 200}, {0, 50, 200, 100}},
        {"keeps its ratio at an edge", 4, wide, {}, {50, 0}, {100, 87.5, 150, 75}},
        {"slides along the edge that stays", 4, wide, {}, {200, 0}, {100, 50, 300, 150}},
        {"keeps its least size in its ratio", 4, wide, {}, {-90, 0}, {100, 105, 80, 40}},
        {"takes a typed width", 8, wide, {}, {50, 0}, {75, 87.5, 150, 75}},
        {"takes a typed height", 9, wide, {}, {0, 50}, {50, 75, 200, 100}},
        {"makes room for a typed width", 8, any, {}, {250, 0}, {0, 100, 350, 50}},
        {"cuts a new ratio out", 10, {1, 1}, {}, {0, 0}, {125, 100, 50, 50}},
        {"has the ratio of the picture", 10, PSAspectRatioOriginal, {}, {0, 0},
            {116.6667, 100, 66.6667, 50}},
    };
    for (const auto& [what, anchor, ratio, translation, offset, expected] : cases) {
        PSRect rect = PSRect::rectWithCGRect({100, 100, 100, 50}, ratio);
        rect.addTranslation(translation.x(), translation.y());
        rect.addOffset(offset.width(), offset.height());
        rect.setAnchorPoint(anchor);
        rect.constrainByRect(picture, {40, 40});
        expectNear(rectOf(rect), expected, what);
    }
}

TEST(PSRect, StaysInThePictureWhenTurned)
{
    static constexpr QPointF held[] = {{-0.5, -0.5}, {-0.5, 0.5}, {0.5, 0.5}, {0.5, -0.5},
        {-0.5, 0}, {0, 0.5}, {0.5, 0}, {0, -0.5}};
    for (const double angle : {-0.7, -0.2, 0.1, 0.78})
        for (const QSizeF ratio : {PSAspectRatioFreeform, QSizeF(3, 2), PSAspectRatioTransposed})
            for (int anchor = 0; anchor <= 10; ++anchor)
                for (const QSizeF offset :
                    {QSizeF(30, 10), QSizeF(500, 0), QSizeF(400, 700), QSizeF(-300, -20)}) {
                    SCOPED_TRACE(testing::Message()
                        << angle << ' ' << ratio.width() << ' ' << anchor << ' ' << offset.width());
                    PSRect rect = PSRect::rectWithCGRect({150, 110, 90, 60}, ratio);
                    rect.setRotation(angle);
                    rect.setAnchorPoint(anchor);
                    const QPointF before = anchor < 4 ? placeOf(rect, held[anchor]) : QPointF();
                    rect.addOffset(offset.width(), offset.height());
                    rect.constrainByRect(picture, {50, 50});

                    for (const QPointF corner : {held[0], held[1], held[2], held[3]})
                        EXPECT_TRUE(picture.adjusted(-1e-3, -1e-3, 1e-3, 1e-3)
                                        .contains(placeOf(rect, corner)));
                    const QSizeF size = rectOf(rect).size();
                    EXPECT_GE(std::min(size.width(), size.height()), 50 - 1e-3);
                    if (ratio != PSAspectRatioFreeform) {
                        const double wanted = ratio == PSAspectRatioTransposed ? 0.75 : 1.5;
                        EXPECT_NEAR(size.width() / size.height(), wanted, 1e-6);
                    }
                    if (anchor < 4) {
                        EXPECT_NEAR(placeOf(rect, held[anchor]).x(), before.x(), 1e-3);
                        EXPECT_NEAR(placeOf(rect, held[anchor]).y(), before.y(), 1e-3);
                    }
                }
}

TEST(PSRect, ShrinksTheWholePictureWhenItIsTurned)
{
    PSRect rect = PSRect::rectWithCGRect(picture, PSAspectRatioOriginal);
    rect.setRotation(0.3);
    rect.constrainByRect(picture, {50, 50});
    const QSizeF box = sizeWhenTurned(rectOf(rect).size(), 0.3);
    EXPECT_EQ(rectOf(rect).center(), picture.center());
    EXPECT_NEAR(box.height(), 300, 1e-6); // as large as it can be
}

TEST(PSRect, MovesAlongItsOwnSides)
{
    PSRect rect = PSRect::rectWithCGRect({150, 100, 80, 60}, PSAspectRatioFreeform);
    rect.setRotation(0.5);
    rect.addTranslation(20, 0);
    rect.constrainByRect(picture, {50, 50});
    const QPointF expected = QPointF(190, 130) + turned({20, 0}, 0.5);
    EXPECT_NEAR(rectOf(rect).center().x(), expected.x(), 1e-9);
    EXPECT_NEAR(rectOf(rect).center().y(), expected.y(), 1e-9);
}
