#include "canvas/cursors.h"
#include "canvas/cursorPictures.h"

#include <QGuiApplication>

static QSize sizeOf(const QCursor& cursor)
{
    return cursor.pixmap().deviceIndependentSize().toSize();
}

static QImage imageOf(const QCursor& cursor) // one pixel a point
{
    return cursor.pixmap().toImage().scaled(sizeOf(cursor));
}

// The parts of the picture with anything in them, around its middle.
static QRect paintedRect(const QCursor& cursor)
{
    const QImage image = imageOf(cursor);
    QRect painted;
    for (int y = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x)
            if (image.pixelColor(x, y).alpha() > 128)
                painted |= QRect(x, y, 1, 1);
    return painted.translated(-image.width() / 2, -image.height() / 2);
}

TEST(Cursors, ShowTheBrush)
{
    const struct {
        const char* what;
        double diameter;
        BrushCursorType cursorType;
        int side;
        bool hasMark;
    } cases[] = {
        {"no room for a mark", 20, BrushCursorType::Paint, 20, false},
        {"a plus", 22, BrushCursorType::Paint, 22, true},
        {"a minus", 100, BrushCursorType::Erase, 100, true},
        {"rings only", 100, BrushCursorType::Plain, 100, false},
        {"arrows on a steady size", 60, BrushCursorType::AdjustSize, 400, true},
        {"the widest brush", 400, BrushCursorType::AdjustSize, 400, true},
        {"too small to be seen", 1, BrushCursorType::Paint, 5, true},
    };
    for (const auto& [what, diameter, cursorType, side, hasMark] : cases) {
        const QCursor cursor = brushCursorWithDiameter(diameter, 0, cursorType);
        EXPECT_EQ(sizeOf(cursor), QSize(side, side)) << what;
        const QImage image = imageOf(cursor);
        EXPECT_EQ(image.pixelColor(image.rect().center()).alpha() > 64, hasMark) << what;
    }
}

TEST(Cursors, ShowTheSoftnessOfTheBrush)
{
    const auto isOrange = [](double softness, int x) {
        const QColor color = imageOf(brushCursorWithDiameter(100, softness, BrushCursorType::Paint))
                                 .pixelColor(x, 50);
        return color.red() > color.blue() + 60;
    };
    EXPECT_TRUE(isOrange(100, 26)); // half as wide as the brush
    EXPECT_FALSE(isOrange(0, 26));
    EXPECT_TRUE(isOrange(0, 1)); // on the edge
    EXPECT_FALSE(isOrange(200, 50));
}

TEST(Cursors, PointAlongTheirAngle)
{
    const auto isWide = [](const QCursor& cursor) {
        const QRect painted = paintedRect(cursor);
        return painted.width() > painted.height();
    };
    EXPECT_TRUE(isWide(leftRightCursor(0)));
    EXPECT_FALSE(isWide(leftRightCursor(M_PI_2)));
    EXPECT_TRUE(isWide(resizingCursor(0)));
    EXPECT_FALSE(isWide(resizingCursor(M_PI_2)));
    EXPECT_TRUE(isWide(rescalingCursor(0)));

    // A rising line, not a falling one.
    const QImage rising = imageOf(leftRightCursor(M_PI_4));
    EXPECT_EQ(rising.pixelColor(20, 9).alpha(), 255);
    EXPECT_EQ(rising.pixelColor(20, 20).alpha(), 0);
}

TEST(Cursors, BendAroundTheFrame)
{
    const struct {
        const char* what;
        QCursor cursor;
        QPoint outside; // where the bow lies, seen from the middle of the picture
    } cases[] = {
        {"top", rotationTopCursor(), {0, -1}},
        {"right", rotationRightCursor(), {1, 0}},
        {"bottom", rotationBottomCursor(), {0, 1}},
        {"left", rotationLeftCursor(), {-1, 0}},
        {"right top", rotationRightTopCursor(), {1, -1}},
        {"left top", rotationLeftTopCursor(), {-1, -1}},
        {"left bottom", rotationLeftBottomCursor(), {-1, 1}},
        {"right bottom", rotationRightBottomCursor(), {1, 1}},
    };
    for (const auto& [what, cursor, outside] : cases) {
        const QImage image = imageOf(cursor);
        const auto isPainted = [&](int distance) {
            const double step = distance / std::hypot(outside.x(), outside.y());
            return image.pixelColor(QPoint(15, 15) + (QPointF(outside) * step).toPoint()).alpha()
                > 128;
        };
        EXPECT_TRUE(isPainted(3)) << what;
        EXPECT_FALSE(isPainted(-3)) << what;
    }
}

TEST(Cursors, TellTheSizeBesideTheDraggedEdge)
{
    const QCursor arrows = leftRightCursor(0);
    const struct {
        const char* what;
        QPoint side;
        QPoint popup; // seen from the cursor, y down
    } cases[] = {
        {"top", {0, 1}, {0, 1}},
        {"bottom", {0, -1}, {0, -1}},
        {"left", {-1, 0}, {1, 0}},
        {"right", {1, 0}, {-1, 0}},
        {"top right", {1, 1}, {-1, 1}},
        {"bottom left", {-1, -1}, {1, -1}},
    };
    for (const auto& [what, side, popup] : cases) {
        const QCursor cursor = cursorByAddingSizePopup(arrows, {600, 400}, side);
        const QRect painted = paintedRect(cursor);
        const auto leansTo = [](int before, int after) {
            return after - before > 10 ? 1 : before - after > 10 ? -1 : 0;
        };
        EXPECT_EQ(leansTo(-painted.left(), painted.right()), popup.x()) << what;
        EXPECT_EQ(leansTo(-painted.top(), painted.bottom()), popup.y()) << what;
    }
}

TEST(Cursors, KeepTheirHotSpotOnSharpScreens)
{
    QPixmap pixmap(60, 60);
    pixmap.setDevicePixelRatio(2);
    const QCursor cursor = cursorWithPixmap(pixmap, {2, 20});
    EXPECT_EQ(placeOfCursor(cursor, {50, 50}), QRectF(48, 30, 30, 30));
    EXPECT_EQ(
        cursor.hotSpot(), QGuiApplication::platformName() == "xcb" ? QPoint(4, 40) : QPoint(2, 20));
}
