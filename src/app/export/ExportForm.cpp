#include "export/ExportForm.h"

#include "controls/formControls.h"
#include "picturefiles/WrittenFormat.h"
#include "resources/KXSLocalization.h"
#include "sliders/KXSSliderView.h"
#include "text/KXUnsignedIntegerFormatter.h"
#include "theme/theme.h"

#include <QStackedWidget>

static QComboBox* popup(const char* name, const QList<std::pair<QString, int>>& items)
{
    QComboBox* popup = formPopup({});
    popup->setObjectName(name);
    popup->setMinimumWidth(136);
    for (const auto& [title, tag] : items)
        popup->addItem(title, tag);
    return popup;
}

static QLineEdit* wholeNumberField(const char* name, const QString& accessibleName)
{
    QLineEdit* field = numberField(accessibleName);
    field->setObjectName(name);
    field->setValidator(new KXUnsignedIntegerFormatter(field));
    return field;
}

// A caption and its control, the captions below each other where their columns begin.
static void addCaptioned(QLayout* row, const QString& title, QWidget* control)
{
    QLabel* caption = secondaryLabel(title);
    caption->setMinimumWidth(84);
    caption->setBuddy(control); // names it for screen readers
    row->addWidget(caption);
    row->addWidget(control);
}

static QHBoxLayout* rowIn(QWidget* view)
{
    auto* row = new QHBoxLayout(view);
    row->setContentsMargins({});
    row->setSpacing(theme().spacing);
    return row;
}

QWidget* ExportForm::makeQualityTab()
{
    auto* tab = new QWidget;
    qualitySlider = new KXSSliderView;
    qualitySlider->setObjectName("qualitySlider");
    qualitySlider->setAccessibleName(localized("Quality"));
    qualitySlider->setFillFromValue(0);
    addCaptioned(rowIn(tab), localized("Quality"), qualitySlider);
    return tab;
}

QWidget* ExportForm::makeTiffTab()
{
    auto* tab = new QWidget;
    QHBoxLayout* row = rowIn(tab);
    // The second one is the default. LZW often makes files of 16 bits larger than none.
    compressionPopup = popup("compressionPopup",
        {{nameOfCompression(1), 1}, {nameOfCompression(8), 8}, {nameOfCompression(5), 5}});
    addCaptioned(row, localized("Compression"), compressionPopup);
    row->addSpacing(theme().margin);
    // Exported pictures are rendered with 16 bits: files of floating point would hold no more.
    depthPopup = popup("depthPopup", {{localized("8 bits"), 8}, {localized("16 bits"), 16}});
    addCaptioned(row, localized("Bit depth"), depthPopup);
    row->addSpacing(theme().margin);
    resolutionField = wholeNumberField("resolutionField", localized("Resolution"));
    addCaptioned(row, localized("Resolution"), resolutionField);
    resolutionUnitPopup = popup("resolutionUnitPopup",
        {{localized("per cm"), perCentimeter}, {localized("per inch"), perInch}});
    resolutionUnitPopup->setAccessibleName(localized("Unit of the resolution"));
    resolutionUnitPopup->setMinimumWidth(96);
    row->addWidget(resolutionUnitPopup);
    row->addStretch();
    return tab;
}

QWidget* ExportForm::makeSizeRow()
{
    auto* view = new QWidget;
    QHBoxLayout* row = rowIn(view);
    dimensionsPopup = popup("dimensionsPopup",
        {{localized("Original size"), KeepsSize}, {localized("Long edge"), LongSide},
            {localized("Short edge"), ShortSide}, {localized("Width and height"), Box}});
    addCaptioned(row, localized("Size"), dimensionsPopup);
    row->addSpacing(theme().spacing);
    row->addWidget(widthField = wholeNumberField("widthField", localized("Width")));
    row->addWidget(xView = secondaryLabel(QChar(0xD7)));
    row->addWidget(heightField = wholeNumberField("heightField", localized("Height")));
    row->addWidget(sizeLabel = secondaryLabel());
    row->addStretch();
    return view;
}

QWidget* ExportForm::makeFormatRow()
{
    auto* view = new QWidget;
    QHBoxLayout* row = rowIn(view);
    addCaptioned(row, localized("File type"), formatPopup = popup("formatPopup", {}));
    row->addSpacing(theme().margin);
    colorSpacePopup
        = popup("colorSpacePopup", {{"sRGB", 0}, {"Adobe RGB", 1}, {"ProPhoto RGB", 2}});
    addCaptioned(row, localized("Color space"), colorSpacePopup);
    row->addSpacing(theme().margin);
    sharpenPopup = popup("sharpenPopup",
        {{localized("None"), 0}, {localized("Low"), 1}, {localized("Medium"), 2},
            {localized("High"), 3}});
    addCaptioned(row, localized("Sharpen"), sharpenPopup);
    row->addStretch();
    return view;
}

ExportForm::ExportForm()
{
    auto* rows = new QVBoxLayout(this);
    rows->setContentsMargins({});
    rows->setSpacing(theme().spacing);
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    rows->addWidget(makeFormatRow());
    rows->addWidget(makeSizeRow());

    tabView = new QStackedWidget;
    for (QWidget* tab : {new QWidget, makeQualityTab(), makeTiffTab()})
        tabView->addWidget(tab);
    rows->addWidget(tabView); // last, as it may be empty
}
