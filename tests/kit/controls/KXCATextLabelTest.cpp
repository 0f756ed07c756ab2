#include "controls/KXCATextLabel.h"

#include "time/KXTestClock.h"

#include <gtest/gtest.h>

static bool shows(QWidget& view, const QColor& color)
{
    const QImage image = view.grab().toImage();
    for (int y = 0; y < image.height(); ++y) {
        for (int x = 0; x < image.width(); ++x) {
            if (image.pixelColor(x, y) == color)
                return true;
        }
    }
    return false;
}

TEST(KXCATextLabel, ItsColorFades)
{
    for (const bool isAnimated : {true, false}) {
        KXTestClock clock;
        KXCATextLabel label;
        label.setBackgroundColor(Qt::black);
        EXPECT_EQ(label.sizeHint().width(), 20) << "no text";
        label.setTitle("HIT");
        label.setTitleColor(Qt::red);
        label.setImplicitAnimationsEnabled(isAnimated);
        label.resize(label.sizeHint());
        label.show();
        EXPECT_TRUE(shows(label, Qt::red));

        label.setTitle("HIT");
        EXPECT_TRUE(shows(label, Qt::red)) << "nothing new, nothing fades";
        clock.advance(0.1);
        EXPECT_TRUE(shows(label, Qt::red));

        label.setTitleColor(Qt::blue);
        EXPECT_EQ(shows(label, Qt::red), isAnimated);
        clock.advance(1);
        EXPECT_TRUE(shows(label, Qt::blue));
    }
}
