#include "batch/OptionsForm.h"

#include "batch/KXBatchOptions.h"
#include "resources/KXSLocalization.h"
#include "sliders/KXSSliderView.h"
#include "text/PathLabel.h"
#include "theme/theme.h"
#include "theme/uiProperties.h"
#include "views/KXAbstractBackgroundView.h"

#include <QScrollArea>
#include <QVBoxLayout>

namespace {

// Who clicks "Next" twice or three times would start the run: "Start" stands where "Next" stood.
class FurtherClicks : public QObject {
public:
    using QObject::QObject;
    bool eventFilter(QObject*, QEvent* event) override
    {
        const bool isSecond = event->type() == QEvent::MouseButtonDblClick;
        if (!isSecond && event->type() != QEvent::MouseButtonPress)
            return false;
        const quint64 time = static_cast<QMouseEvent*>(event)->timestamp();
        const bool isFurther = isSecond || time < m_end;
        if (isFurther)
            m_end = time + QApplication::doubleClickInterval();
        return isFurther;
    }

private:
    quint64 m_end = 0; // of the time in which the next click is one of them
};

}

static constexpr int pageMargin = 28, formWidth = 500;

QFormLayout* OptionsForm::addGroup(const QString& title, int place)
{
    const int row = place < 0 ? m_groups->count() : 2 * place; // each has a title
    auto* label = new QLabel(title);
    label->setFont(kitFont(13, QFont::DemiBold));
    m_groups->insertWidget(row, label);

    auto* group = new QFormLayout;
    group->setContentsMargins(0, 0, 0, 18);
    group->setHorizontalSpacing(16);
    group->setVerticalSpacing(theme().spacing);
    group->setLabelAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    m_groups->insertLayout(row + 1, group);
    return group;
}

void OptionsForm::addFormatGroup()
{
    formatGroup = addGroup(localized("Format"));
    addFormRow(formatGroup, localized("File type"),
        outlet(typePopupButton, "typePopupButton", formPopup({})));

    outlet(jpegQualitySlider, "jpegQualitySlider", new KXSSliderView);
    jpegQualitySlider->setAccessibleName(localized("Quality"));
    jpegQualitySlider->setFillFromValue(0);
    addFormRow(formatGroup, localized("Quality"), jpegQualitySlider);

    outlet(tiffCompressionPopupButton, "tiffCompressionPopupButton", formPopup({}));
    addFormRow(formatGroup, localized("Compression"), tiffCompressionPopupButton);

    addFormRow(formatGroup, localized("Bit depth"),
        outlet(depthPopupButton, "depthPopupButton", formPopup({})));
    addFormRow(formatGroup, localized("Color space"),
        outlet(colorSpacePopupButton, "colorSpacePopupButton",
            formPopup({"sRGB", "Adobe RGB", "ProPhoto RGB"})));
}

void OptionsForm::addSizeGroup()
{
    sizeGroup = addGroup(localized("Size"));
    addFormRow(sizeGroup, localized("Resize to"),
        outlet(sizeToFitPopupButton, "sizeToFitPopupButton",
            formPopup({localized("Original size"), localized("Long edge"), localized("Short edge"),
                localized("Width and height")})));

    outlet(longEdgeTextField, "longEdgeTextField", numberField(localized("Long edge")));
    outlet(shortEdgeTextField, "shortEdgeTextField", numberField(localized("Short edge")));
    outlet(dimensionsWidthTextField, "dimensionsWidthTextField", numberField(localized("Width")));
    outlet(
        dimensionsHeightTextField, "dimensionsHeightTextField", numberField(localized("Height")));
    outlet(dimensionsTimesLabel, "dimensionsTimesLabel", secondaryLabel(QChar(0xD7)));
    outlet(sizeLimitsLabel, "sizeLimitsLabel", new QLabel);
    setTextColor(sizeLimitsLabel, theme().warning);
    addFormRow(sizeGroup, localized("Pixels"),
        inOneRow({longEdgeTextField, shortEdgeTextField, dimensionsWidthTextField,
            dimensionsTimesLabel, dimensionsHeightTextField, sizeLimitsLabel}));

    addFormRow(sizeGroup, {},
        outlet(
            dontEnlargeCheckbox, "dontEnlargeCheckbox", formCheckBox(localized("Don't enlarge"))));
}

void OptionsForm::addNamingGroup()
{
    namingGroup = addGroup(localized("File names"));
    const auto addSection
        = [this](const QString& title, QWidget* section, QLineEdit* text, QLineEdit* counter) {
              text->setAccessibleName(title);
              text->setMaxLength(longestNamingText);
              section->setLayout(new QHBoxLayout);
              section->layout()->setContentsMargins({});
              section->layout()->setSpacing(theme().spacing);
              section->layout()->addWidget(text);
              section->layout()->addWidget(secondaryLabel(localized("# from")));
              section->layout()->addWidget(counter);
              addFormRow(namingGroup, title, section);
          };
    addSection(localized("Prefix"),
        outlet(namingPrefixSectionView, "namingPrefixSectionView", new QWidget),
        outlet(prefixStringLabel, "prefixStringLabel", new QLineEdit),
        outlet(prefixCounterLabel, "prefixCounterLabel",
            numberField(localized("First number of the prefix"))));
    addSection(localized("Name"),
        outlet(namingBaseSectionView, "namingBaseSectionView", new QWidget),
        outlet(basenameStringLabel, "basenameStringLabel", new QLineEdit),
        outlet(basenameCounterLabel, "basenameCounterLabel",
            numberField(localized("First number of the name"))));
    addSection(localized("Suffix"),
        outlet(namingSuffixSectionView, "namingSuffixSectionView", new QWidget),
        outlet(suffixStringLabel, "suffixStringLabel", new QLineEdit),
        outlet(suffixCounterLabel, "suffixCounterLabel",
            numberField(localized("First number of the suffix"))));
    basenameStringLabel->setPlaceholderText(localized("Name of the original"));

    QLabel* hint = secondaryLabel(localized("# in a text becomes the number of the picture."));
    addFormRow(namingGroup, {}, hint);
    addFormRow(
        namingGroup, {}, outlet<QLabel>(fileNameSampleLabel, "fileNameSampleLabel", new PathLabel));
}

void OptionsForm::addFolderGroup()
{
    folderGroup = addGroup(localized("Folder"));
    addFormRow(folderGroup, localized("Save"),
        outlet(saveToTypeButton, "saveToTypeButton",
            formPopup({localized("Beside the originals"), localized("Into a folder")})));

    auto* folder = new QWidget;
    auto* columns = new QHBoxLayout(folder);
    columns->setContentsMargins({});
    columns->setSpacing(theme().spacing);
    columns->addWidget(
        outlet<QLabel>(outputFolderPathLabel, "outputFolderPathLabel", new PathLabel), 1);
    columns->addWidget(
        outlet(chooseFolderButton, "chooseFolderButton", formButton(localized("Choose..."))));
    addFormRow(folderGroup, {}, folder);

    outlet(askForPermissionCheckbox, "askForPermissionCheckbox",
        formCheckBox(localized("Ask before replacing files")));
    addFormRow(folderGroup, {}, askForPermissionCheckbox);
}

QWidget* OptionsForm::makePresetsColumn()
{
    auto* column = new KXAbstractBackgroundView;
    column->setBackgroundColor(uiPropertiesColorForKey("KXBatchProcessingPresetTableColor"));
    column->setFixedWidth(220);
    presetsColumn = new QVBoxLayout(column);
    presetsColumn->setContentsMargins(
        theme().margin, theme().margin, theme().margin, theme().margin);
    presetsColumn->setSpacing(theme().spacing);
    presetsColumn->addStretch();
    presetsColumn->addWidget(
        outlet(addPresetButton, "addPresetButton", formButton(localized("Save as Preset"))));
    return column;
}

QWidget* OptionsForm::makeScrolledGroups()
{
    auto* form = new QWidget;
    form->setMaximumWidth(formWidth + 2 * pageMargin);
    m_groups = new QVBoxLayout(form);
    m_groups->setContentsMargins(pageMargin, 20, pageMargin, 0);
    addFormatGroup();
    addSizeGroup();
    addNamingGroup();
    addFolderGroup();

    auto* area = new QScrollArea;
    area->setFrameShape(QFrame::NoFrame);
    area->setFocusPolicy(Qt::NoFocus);
    area->setWidgetResizable(true);
    area->setAlignment(Qt::AlignHCenter);
    area->setWidget(form);
    return area;
}

QWidget* OptionsForm::makeButtonRow()
{
    auto* row = new KXAbstractBackgroundView;
    row->setBackgroundColor(uiPropertiesColorForKey("KXBatchProcessingHeaderColor"));
    auto* columns = new QHBoxLayout(row);
    columns->setContentsMargins(theme().margin, theme().margin, theme().margin, theme().margin);
    columns->addWidget(outlet(backButton, "backButton", formButton(localized("Back"))));
    columns->addStretch();
    columns->addWidget(outlet(startButton, "startButton", formButton(localized("Start"))));
    startButton->installEventFilter(new FurtherClicks(startButton));
    startButton->setDefault(true);
    return row;
}

QWidget* OptionsForm::makeForm()
{
    auto* form = new QWidget;
    auto* page = new QGridLayout(form);
    page->setContentsMargins({});
    page->setSpacing(0);
    page->addWidget(makePresetsColumn(), 0, 0);
    page->addWidget(makeScrolledGroups(), 0, 1);
    page->addWidget(makeButtonRow(), 1, 0, 1, 2);
    page->setRowStretch(0, 1);
    return form;
}
