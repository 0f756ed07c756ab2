#include "layers/KXBlendMode.h"

#include "pictures/KXImage.h"

#include <gtest/gtest.h>

TEST(KXBlendMode, ListsTheModesInGroups)
{
    QStringList menu;
    for (const auto& mode : KXBlendMode::blendModeInstances())
        menu << (mode ? mode->identifier() : "-");
    EXPECT_EQ(menu.join(' '),
        "Normal - Multiply ColorBurn Darken - Screen Lighten - Overlay SoftLight HardLight - "
        "Difference Subtract - Hue Color Luminosity");
    EXPECT_EQ(KXBlendMode::blendModeWithIdentifier("of a later version"), KXBlendMode());
    EXPECT_EQ(KXBlendMode::blendModeWithIdentifier("SoftLight").name(), "Soft Light");
}

TEST(KXBlendMode, BlendsPictures)
{
    const auto picture = [](QColor color, int side = 4) {
        QImage image(side, side, QImage::Format_RGB32);
        image.fill(color);
        return KXImage::fromImage(image);
    };
    const auto multiply = KXBlendMode::blendModeWithIdentifier("Multiply");
    const auto grey = picture(QColor(128, 128, 128)), white = picture(Qt::white);
    EXPECT_NEAR(multiply.blend(white, grey, 1)->CGImage().pixelColor(1, 1).red(), 128, 1);
    EXPECT_NEAR(multiply.blend(white, grey, 0.5)->CGImage().pixelColor(1, 1).red(), 192, 1);
    EXPECT_FALSE(multiply.blend(white, picture(Qt::white, 5), 1));
    EXPECT_FALSE(multiply.blend(white, nullptr, 1));
}
