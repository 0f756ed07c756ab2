#include "views/KXBackgroundView.h"

#include <QPainter>

#include <gtest/gtest.h>

TEST(KXBackgroundView, PlacesItsPicture)
{
    QPixmap picture(100, 50);
    picture.fill(Qt::red);
    QPainter(&picture).fillRect(0, 0, 10, 50, Qt::blue); // its left edge

    const struct {
        const char* what;
        KXBackgroundView::ContentMode mode;
        Qt::GlobalColor top, left;
    } cases[] = {
        {"stretches it", KXBackgroundView::Stretch, Qt::red, Qt::blue},
        {"fits it in, leaving the color above", KXBackgroundView::Fit, Qt::green, Qt::blue},
        {"fills the view, cutting off its sides", KXBackgroundView::Fill, Qt::red, Qt::red},
    };
    KXBackgroundView view;
    view.resize(200, 200);
    view.setBackgroundColor(Qt::green);
    view.setBackgroundImage(picture);
    for (const auto& [what, mode, top, left] : cases) {
        view.setContentMode(mode);
        const QImage shown = view.grab().toImage();
        EXPECT_EQ(shown.pixelColor(100, 10), QColor(top)) << what;
        EXPECT_EQ(shown.pixelColor(5, 100), QColor(left)) << what;
    }
}
