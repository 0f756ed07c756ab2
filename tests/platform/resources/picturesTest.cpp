#include "resources/pictures.h"

#include "resources/KXBundle.h"

static QImage drawn(const QIcon& icon) { return icon.pixmap(22, 22).toImage(); }

TEST(Pictures, ComeFromTheProgramOrTheTheme)
{
    const QString ownIcon = appBundle().infoDictionary()["CFBundleIconFile"].toString();
    EXPECT_FALSE(drawn(properImageNamed(ownIcon)).isNull());
    EXPECT_FALSE(drawn(properImageNamed("openIcon")).isNull());
    EXPECT_TRUE(properImageNamed("not_there").isNull());
    EXPECT_TRUE(properImageNamed("not_there_on").isNull());
    for (const QString& name : namesOfThemePictures())
        EXPECT_FALSE(drawn(properImageNamed(name)).isNull()) << name.toStdString();
}

TEST(Pictures, FallBackToThePlainOne)
{
    const struct {
        const char *variant, *plain;
    } cases[] = {
        {"arrow_down_on", "arrow_down"},
        {"custom_icon_hover", "custom_icon"},
        {"layer_on_over", "layer_on"},
        {"layer_off_over", "layer_off"},
    };
    for (const auto& [variant, plain] : cases)
        EXPECT_EQ(drawn(properImageNamed(variant)), drawn(properImageNamed(plain))) << variant;
    EXPECT_NE(drawn(properImageNamed("layer_on")), drawn(properImageNamed("layer_off")));
}
