#include "export/KXExportOptionsView.h"

#include "defaults/KXUserDefaults.h"
#include "dialogs/KXDialogs.h"
#include "sliders/KXSSliderView.h"

#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QStackedWidget>

#include <gtest/gtest.h>

static void choose(QComboBox* popup, const QString& title)
{
    popup->setCurrentText(title);
    Q_EMIT popup->activated(popup->currentIndex());
}

TEST(KXExportOptionsView, BeginsWithWhatWasChosenTheLastTime)
{
    const QVariantMap plain;
    for (const char* key : {"PreviousExportImageTypeKey", "kPreviousExportQualityKey"})
        KXUserDefaults::standardUserDefaults().setObject({}, key);
    {
        KXExportOptionsView first(plain, {}, 16, {4000, 6000});
        EXPECT_EQ(first.type(), "public.jpeg");
        EXPECT_EQ(first.imageProperties()["Quality"], 0.85);
        EXPECT_EQ(first.imageProperties()["DPIWidth"], 240);
        first.qualitySlider->changeValue(73);
        choose(first.formatPopup, "TIFF");
        choose(first.colorSpacePopup, "ProPhoto RGB");
        choose(first.sharpenPopup, "Medium");
        choose(first.dimensionsPopup, "Long edge");
        EXPECT_EQ(first.heightField->text(), "6000");
        EXPECT_TRUE(first.sizeLabel->text().contains("4000 × 6000"));
        first.heightField->setText("20000");
        EXPECT_EQ(first.newSize(), QSize(10000, 15000));
        first.saveButtonPushed();
    }
    const auto panel = std::make_shared<KXFilePanel>();
    KXExportOptionsView next(plain, {}, 16, {4000, 6000});
    next.addViewToSavePanel(panel);
    EXPECT_EQ(panel->allowedFileTypes, (QStringList{"tiff", "tif"}));
    EXPECT_EQ(next.depth(), 16);
    EXPECT_EQ(next.sheetInfo().colorspace, 3);
    EXPECT_EQ(next.sharpenLevel(), 2);
    EXPECT_EQ(next.heightField->text(), "15000");
    choose(next.formatPopup, "JPEG");
    EXPECT_EQ(panel->allowedFileTypes.first(), "jpg");
    EXPECT_EQ(next.depth(), 8);
    EXPECT_EQ(next.qualitySlider->value(), 73);

    KXUserDefaults::standardUserDefaults().setObject(
        "com.example.gone", "PreviousExportImageTypeKey");
    EXPECT_EQ(KXExportOptionsView(plain, {}, 16, {50, 50}).type(), "public.jpeg");
}

TEST(KXExportOptionsView, OffersWhatSuitsAFormat)
{
    const struct {
        const char* title;
        ExportForm::Tab tab;
        int depth;
        const char* extension;
    } cases[] = {
        {"JPEG", ExportForm::QualityTab, 8, "jpg"},
        {"PNG", ExportForm::NoTab, 8, "png"},
        {"TIFF", ExportForm::TiffTab, 16, "tiff"},
        {"JPEG 2000", ExportForm::QualityTab, 16, "jp2"},
        {"Photoshop", ExportForm::NoTab, 8, "psd"},
        {"PDF", ExportForm::NoTab, 8, "pdf"},
    };
    const auto panel = std::make_shared<KXFilePanel>();
    KXExportOptionsView view({}, {}, 16, {600, 400});
    view.addViewToSavePanel(panel);
    EXPECT_EQ(view.formatPopup->count(), std::ssize(cases));
    for (const auto& [title, tab, depth, extension] : cases) {
        choose(view.formatPopup, title);
        EXPECT_EQ(view.tabView->currentIndex(), tab) << title;
        EXPECT_EQ(view.depth(), depth) << title;
        EXPECT_EQ(panel->allowedFileTypes.first(), extension) << title;
    }
}

TEST(KXExportOptionsView, KeepsTheResolutionOfThePhotograph)
{
    const struct {
        const char* type;
        int resolution, unit, dotsPerInch;
    } cases[] = {
        {"public.tiff", 300, 2, 300},
        {"public.tiff", 100, 3, 254},
        {"public.jpeg", 100, 3, 254},
    };
    for (const auto& [type, resolution, unit, dotsPerInch] : cases) {
        const QVariantMap tiff{
            {"XResolution", resolution}, {"YResolution", resolution}, {"ResolutionUnit", unit}};
        const KXExportOptionsView view({{"{TIFF}", tiff}}, type, 8, {600, 400});
        const QVariantMap properties = view.imageProperties();
        EXPECT_EQ(view.resolutionField->text().toInt(), resolution);
        EXPECT_EQ(properties["DPIWidth"], dotsPerInch) << type;
        EXPECT_EQ(properties["{TIFF}"].toMap()["ResolutionUnit"], unit) << type;
    }
}

TEST(KXExportOptionsView, TakesTheLastResolutionWhereAPhotographHasNone)
{
    const auto photograph = [](double resolution, const QVariant& unit) {
        QVariantMap tiff{{"XResolution", resolution}, {"YResolution", resolution}};
        if (!unit.isNull())
            tiff["ResolutionUnit"] = unit;
        return QVariantMap{{"{TIFF}", tiff}};
    };
    const struct {
        const char* what;
        QVariantMap metadata;
    } cases[] = {
        {"square pixels", photograph(1, 1)},
        {"no unit", photograph(72, 1)},
        {"one dot per inch", photograph(1, {})},
    };
    for (const auto& [what, metadata] : cases) {
        for (const char* type : {"public.tiff", "public.jpeg"}) {
            const KXExportOptionsView last(photograph(118, 3), type, 8, {600, 400});
            const KXExportOptionsView view(metadata, type, 8, {600, 400});
            EXPECT_EQ(view.resolutionField->text(), "118") << what;
            EXPECT_EQ(view.imageProperties()["DPIWidth"], 299) << what << ' ' << type;
        }
    }
    const KXExportOptionsView usual(photograph(300, {}), "public.tiff", 8, {600, 400});
    EXPECT_EQ(usual.imageProperties()["DPIWidth"], 300) << "inches, where nothing else is said";
}
