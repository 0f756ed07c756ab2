#include "theme/theme.h"
#include "theme/uiProperties.h"

#include <gtest/gtest.h>

static double luminance(const QColor& color)
{
    const auto light = [](double value) {
        return value <= 0.04045 ? value / 12.92 : std::pow((value + 0.055) / 1.055, 2.4);
    };
    return 0.2126 * light(color.redF()) + 0.7152 * light(color.greenF())
        + 0.0722 * light(color.blueF());
}

static double contrast(const QColor& one, const QColor& other)
{
    const auto [dark, bright] = std::minmax({luminance(one), luminance(other)});
    return (bright + 0.05) / (dark + 0.05);
}

TEST(Theme, TextCanBeReadEverywhere)
{
    const QList<QColor> backgrounds{theme().window, theme().panel, theme().field, theme().raised,
        theme().hovered, theme().pressed, theme().selection,
        uiPropertiesColorForKey("KXSuperMenuApplicationStyleBackgroundColorWithBlurKey"),
        uiPropertiesColorForKey("KXSuperMenuItemApplicationStyleSelectionColorKey"),
        uiPropertiesColorForKey("KXLayerViewControllerActiveLayerColorKey")};
    for (const QColor& background : backgrounds) {
        for (const QColor& text : {theme().text, theme().secondaryText, theme().accent})
            EXPECT_GE(contrast(text, background), 4.5)
                << text.name().toStdString() << " on " << background.name().toStdString();
    }
    EXPECT_GE(contrast(theme().accentText, theme().accent), 4.5);
    EXPECT_GE(contrast(theme().warning, theme().panel), 4.5);
}

TEST(UiProperties, ReadsWhatIsThere)
{
    EXPECT_EQ(uiPropertiesColorForKey("KXAccentColor"), QColor("#FDB841"));
    EXPECT_EQ(uiPropertiesFloatForKey("KXCornerRadius"), 4);
    EXPECT_TRUE(uiPropertiesBoolForKey("KXBatchProcessingClockwiseSpiner"));

    EXPECT_FALSE(uiPropertiesColorForKey("KXCornerRadius").isValid());
    EXPECT_EQ(uiPropertiesFloatForKey("KXAccentColor"), 0);
    EXPECT_FALSE(uiPropertiesObjectForKey("nothing").isValid());
}
