#include "views/drawing.h"

#include "views/KXAbstractBackgroundView.h"

#include <QPainterPath>

#include <gtest/gtest.h>

TEST(Drawing, APictureOfAHiddenViewLeavesItHidden)
{
    QWidget window;
    window.show();
    auto* view = new KXAbstractBackgroundView(&window);
    view->resize(20, 10);
    view->setBackgroundColor(Qt::red);
    view->hide();
    const QPixmap image = imageRepresentation(view);
    EXPECT_EQ(image.size(), QSize(20, 10));
    EXPECT_EQ(image.toImage().pixelColor(10, 5), QColor(Qt::red));
    EXPECT_TRUE(view->isHidden());
}

TEST(Drawing, RoundsCornersInPoints)
{
    QPixmap image(80, 40);
    image.setDevicePixelRatio(2);
    image.fill(Qt::red);
    EXPECT_EQ(imageWithCornerRadius(image, 0).toImage(),
        image.toImage().convertToFormat(QImage::Format_ARGB32_Premultiplied));

    const QPixmap rounded = imageWithCornerRadius(image, 10);
    EXPECT_EQ(rounded.devicePixelRatio(), 2);
    const QImage pixels = rounded.toImage();
    EXPECT_EQ(pixels.pixelColor(3, 3).alpha(), 0);
    EXPECT_EQ(pixels.pixelColor(76, 36).alpha(), 0);
    EXPECT_EQ(pixels.pixelColor(8, 8), QColor(Qt::red));
}

TEST(Drawing, ABackgroundViewPaintsOnlyWhatItWasGiven)
{
    KXAbstractBackgroundView view;
    view.resize(40, 20);
    const auto colorAt = [&](int x, int y) {
        QImage image(view.size(), QImage::Format_ARGB32_Premultiplied);
        image.fill(Qt::transparent);
        view.render(&image, {}, {}, QWidget::DrawChildren);
        return image.pixelColor(x, y);
    };
    EXPECT_EQ(colorAt(20, 10).alpha(), 0);

    QPixmap picture(10, 10);
    picture.fill(Qt::blue);
    view.setBackgroundColor(Qt::red);
    view.setBackgroundImage(picture);
    view.setBorderColor(Qt::green);
    view.setCornerRadius(8);
    EXPECT_EQ(colorAt(5, 10), QColor(Qt::red));
    EXPECT_EQ(colorAt(20, 10), QColor(Qt::blue));
    EXPECT_EQ(colorAt(20, 0), QColor(Qt::green));
    EXPECT_EQ(colorAt(0, 0).alpha(), 0);

    view.setBorderColor({});
    EXPECT_EQ(colorAt(20, 0), QColor(Qt::red));
}

TEST(Drawing, RemovesTheLastPointOfAPath)
{
    QPainterPath path({1, 1});
    path.lineTo(5, 5);
    path.cubicTo(6, 6, 7, 7, 8, 8);
    path.lineTo(9, 9);
    removeLastPoint(path);
    EXPECT_EQ(path.currentPosition(), QPointF(8, 8));

    QPainterPath curve({1, 1});
    curve.cubicTo(6, 0, 7, 0, 8, 8);
    removeLastPoint(curve);
    EXPECT_EQ(curve.boundingRect(), QRectF(1, 1, 0, 0));

    QPainterPath point({1, 1});
    removeLastPoint(point);
    EXPECT_TRUE(point.isEmpty());
}
