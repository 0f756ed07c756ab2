#include "tools/crop/cropRatios.h"

#include "crop/aspectRatios.h"
#include "tools/crop/KXCropCustomRatioWindow.h"
#include "tools/crop/KXCropRatioFormatter.h"

#include <QTest>

TEST(CropRatios, KeepsTheLastFiveTypedOnes)
{
    for (const QSizeF ratio : {QSizeF(3, 2), QSizeF(1.85, 1), QSizeF(2.39, 1), QSizeF(21, 9),
             QSizeF(1.85, 1), QSizeF(5, 1), QSizeF(1000, 1), QSizeF(6, 7)})
        EXPECT_TRUE(addCustomRatio(ratio));
    EXPECT_EQ(customRatios(), QList<QSizeF>({{6, 7}, {1000, 1}, {5, 1}, {21, 9}, {2.39, 1}}));

    QStringList titles;
    const auto menu = cropRatioMenu({5, 1}, {}, {});
    for (const KXSuperMenuItem* item : menu->itemArray().last(7))
        titles += item->text() + (item->isChecked() ? " *" : "");
    EXPECT_EQ(
        titles, QStringList({"Enter Custom...", "", "6:7", "1,000:1", "5:1 *", "21:9", "2.39:1"}));
}

TEST(CropRatios, NamesWhatIsChosen)
{
    const std::pair<QSizeF, const char*> cases[] = {{KXAspectRatioOriginal, "Original"},
        {KXAspectRatioTransposed, "Transposed"}, {KXAspectRatioFreeform, "Free"},
        {{1500, 1000}, "3:2"}, {{1000, 1500}, "2:3"}, {{500, 500}, "1:1 (Square)"},
        {KXAspectRatioFacebookCover, "Cover"}, {{1234, 1000}, "Custom"}};
    for (const auto& [ratio, title] : cases)
        EXPECT_EQ(ratioButtonTitleForAspectRatio(ratio), title);
}

TEST(CropRatios, ReadsWhatItsTitlesShow)
{
    for (const double side : {1.5, 21.0, 0.001, 1000.5, 99999.0})
        EXPECT_EQ(
            KXCropRatioFormatter::valueForText(KXCropRatioFormatter::textForValue(side)), side);
    EXPECT_EQ(KXCropRatioFormatter::valueForText("2,39"), 2.39);
}

TEST(CropRatios, MendsTypedSidesBeforeItTakesThem)
{
    QList<QSizeF> taken;
    KXCropCustomRatioWindow window;
    window.callback = [&](QSizeF ratio) { taken += ratio; };
    window.show();
    const auto type = [](QLineEdit* field, const char* text) {
        field->clear();
        QTest::keyClicks(field, text);
    };
    type(window.widthTextField, "-1,5x"); // signs and letters can't be typed
    EXPECT_EQ(window.widthTextField->text(), "1,5");
    type(window.heightTextField, "123456");
    window.okButton->click();
    EXPECT_EQ(window.heightTextField->text(), "99999");
    EXPECT_TRUE(taken.isEmpty() && window.isVisible());
    type(window.heightTextField, "");
    window.okButton->click();
    EXPECT_EQ(window.heightTextField->text(), "0.001");
    type(window.heightTextField, "2");
    window.okButton->click();
    EXPECT_EQ(taken, QList{QSizeF(1.5, 2)});
    EXPECT_FALSE(window.isVisible());
}
