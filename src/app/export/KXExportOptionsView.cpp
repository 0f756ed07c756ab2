#include "export/KXExportOptionsView.h"

#include "controls/formControls.h"
#include "defaults/KXUserDefaults.h"
#include "dialogs/KXDialogs.h"
#include "export/KXExportHelper.h"
#include "export/allowedSide.h"
#include "picturefiles/WrittenFormat.h"
#include "propertylists/geometry.h"
#include "resources/KXSLocalization.h"
#include "sliders/KXSSliderView.h"
#include "text/TextFieldEvents.h"
#include "theme/theme.h"

#include <QStackedWidget>

static constexpr char typeKey[] = "PreviousExportImageTypeKey";
static constexpr char colorSpaceKey[] = "kPreviousExportColorSpaceKey";
static constexpr char qualityKey[] = "kPreviousExportQualityKey";
static constexpr char compressionKey[] = "kPreviousExportCompressionKey";
static constexpr char depthKey[] = "kPreviousExportDepthKey";
static constexpr char sharpenKey[] = "kPreviousExportSharpenLevelKey";
static constexpr char resizeTypeKey[] = "kPreviousExportDimensionTypeKey";
static constexpr char longSideKey[] = "kPreviousExportLongSideKey";
static constexpr char shortSideKey[] = "kPreviousExportShortSideKey";
static constexpr char boxKey[] = "kPreviousExportDimensionsSizeKey";
static constexpr char resolutionKey[] = "kPreviousExportResolutionKey";
static constexpr char resolutionUnitKey[] = "kPreviousExportResolutionUnitKey";

static constexpr int usualResolution = 240;

static QVariant remembered(const char* key)
{
    return KXUserDefaults::standardUserDefaults().objectForKey(key);
}

static void remember(const QVariant& value, const char* key)
{
    KXUserDefaults::standardUserDefaults().setObject(value, key);
}

static int dotsPerInch(int resolution, int unit)
{
    return unit == perCentimeter ? int(resolution * 2.54) : resolution;
}

KXExportOptionsView::KXExportOptionsView(
    const QVariantMap& metadata, const QString& saveType, int depth, QSize imageSize)
    : m_imageSize(imageSize)
    , m_properties(KXExportHelper::mutableImagePropertiesForProperties(metadata))
{
    restoreChoices(saveType, depth);
    restoreResolution(metadata["{TIFF}"].toMap());
    connectControls();
    typeDidChange();
}

// ---- what was chosen the last time

static void selectTitle(QComboBox* popup, const QVariant& title, int otherwise)
{
    const int index = popup->findText(title.toString());
    popup->setCurrentIndex(title.isNull() || index < 0 ? otherwise : index);
}

static void selectTag(QComboBox* popup, const QVariant& tag)
{
    popup->setCurrentIndex(std::max(0, popup->findData(tag.toInt())));
}

void KXExportOptionsView::restoreChoices(const QString& saveType, int depth)
{
    for (const WrittenFormat& format : WrittenFormat::all())
        formatPopup->addItem(format.name, format.identifier);
    const QString wanted = saveType.isEmpty() ? remembered(typeKey).toString() : saveType;
    formatPopup->setCurrentIndex(std::max(0, formatPopup->findData(wanted)));

    selectTitle(colorSpacePopup, remembered(colorSpaceKey), 0);
    selectTitle(compressionPopup, remembered(compressionKey), 1);
    selectTitle(depthPopup, remembered(depthKey), depth == 8 ? 0 : 1);
    selectTag(sharpenPopup, remembered(sharpenKey));
    selectTag(dimensionsPopup, remembered(resizeTypeKey));
    m_previousResizeType = resizeType();
    layOutSizeFields();

    if (const QVariant quality = remembered(qualityKey); !quality.isNull())
        m_properties["Quality"] = std::clamp(quality.toDouble(), 0.0, 1.0);
    qualitySlider->setValue(m_properties["Quality"].toDouble() * 100);
    qualitySlider->setDefaultValue(85);
}

// One dot for each unit, or a resolution without a unit, tells only the shape of the pixels.
static bool hasResolution(const QVariantMap& tiff)
{
    const int unit = tiff.value("ResolutionUnit", perInch).toInt();
    return tiff["XResolution"].toDouble() > 1 && tiff["YResolution"].toDouble() > 1
        && (unit == perInch || unit == perCentimeter);
}

// A photograph that has a resolution keeps it; others get the one that was used last. Where nothing
// is said at all, only TIFF files do, as the others don't show it.
void KXExportOptionsView::restoreResolution(const QVariantMap& tiff)
{
    const bool isKnown = hasResolution(tiff);
    const QVariant earlier = remembered(resolutionKey);
    int unit = (isKnown ? tiff["ResolutionUnit"] : remembered(resolutionUnitKey)).toInt();
    if (unit != perCentimeter)
        unit = perInch;
    const int resolution = isKnown ? qRound(tiff["XResolution"].toDouble())
        : earlier.toInt() > 0      ? earlier.toInt()
                                   : usualResolution;
    m_imageResolution
        = tiff.contains("XResolution") ? dotsPerInch(resolution, unit) : usualResolution;
    resolutionField->setText(QString::number(resolution));
    selectTag(resolutionUnitPopup, unit);
    resolutionDidChange();
}

// ---- what is chosen now

void KXExportOptionsView::connectControls()
{
    const auto choice = [this](QComboBox* control, auto change) {
        connect(control, &QComboBox::activated, this, change);
    };
    const auto rememberTitle = [](QComboBox* control, const char* key) {
        connect(control, &QComboBox::activated, control,
            [=] { remember(control->currentText(), key); });
    };
    choice(formatPopup, [this] { typeDidChange(); });
    choice(dimensionsPopup, [this] { resizeDidChange(); });
    choice(resolutionUnitPopup, [this] { resolutionDidChange(); });
    choice(sharpenPopup, [this] { remember(sharpenLevel(), sharpenKey); });
    rememberTitle(colorSpacePopup, colorSpaceKey);
    rememberTitle(compressionPopup, compressionKey);
    rememberTitle(depthPopup, depthKey);
    qualitySlider->sliderDidChangeValueBlock = [this](double value) {
        m_properties["Quality"] = value / 100;
        remember(value / 100, qualityKey);
    };

    auto* events = new TextFieldEvents(this);
    events->didChange = [this](QLineEdit* field) {
        field == resolutionField ? resolutionDidChange() : validateSizes();
    };
    events->didEndEditing = [](QLineEdit*) {};
    for (QLineEdit* field : {widthField, heightField, resolutionField})
        events->follow(field);
}

// A page takes the quality that was chosen for pictures: it is read and printed, not worked on.
static int tabFor(const WrittenFormat& format)
{
    if (!format.compressions.isEmpty())
        return ExportForm::TiffTab;
    return format.hasQuality && !format.isPage ? ExportForm::QualityTab : ExportForm::NoTab;
}

void KXExportOptionsView::typeDidChange()
{
    m_format = WrittenFormat::withIdentifier(formatPopup->currentData().toString());
    tabView->setCurrentIndex(tabFor(*m_format));
    remember(type(), typeKey);
    if (const auto panel = m_panel.lock()) {
        panel->allowedFileTypes = m_format->extensions;
        if (const auto changed = panel->changed)
            changed();
    }
}

void KXExportOptionsView::addViewToSavePanel(const std::shared_ptr<KXFilePanel>& panel)
{
    m_panel = panel;
    panel->accessoryView = this;
    typeDidChange();
}

void KXExportOptionsView::resolutionDidChange()
{
    remember(resolutionField->text().toInt(), resolutionKey);
    remember(resolutionUnitPopup->currentData(), resolutionUnitKey);
}

// ---- the size

void KXExportOptionsView::saveButtonPushed()
{
    const int height = allowedSide(heightField->text().toInt());
    if (m_previousResizeType == LongSide)
        remember(height, longSideKey);
    else if (m_previousResizeType == ShortSide)
        remember(height, shortSideKey);
    else if (m_previousResizeType == Box)
        remember(stringFromSize(QSize(allowedSide(widthField->text().toInt()), height)), boxKey);
}

void KXExportOptionsView::resizeDidChange()
{
    saveButtonPushed();
    layOutSizeFields();
    m_previousResizeType = resizeType();
    remember(m_previousResizeType, resizeTypeKey);
}

void KXExportOptionsView::showSize(int width, int height)
{
    widthField->setText(QString::number(width));
    heightField->setText(QString::number(height));
}

void KXExportOptionsView::layOutSizeFields()
{
    const int rule = resizeType();
    const auto [shorter, longer] = std::minmax({m_imageSize.width(), m_imageSize.height()});
    if (rule == KeepsSize) {
        showSize(m_imageSize.width(), m_imageSize.height());
    } else if (rule == Box) {
        const QSize box = sizeFromString(remembered(boxKey).toString()).toSize();
        const QSize shown = box.isEmpty() ? m_imageSize : box;
        showSize(allowedSide(shown.width()), allowedSide(shown.height()));
    } else {
        const int side = remembered(rule == LongSide ? longSideKey : shortSideKey).toInt();
        const int own = rule == LongSide ? longer : shorter;
        showSize(0, allowedSide(side > 0 ? side : own));
    }

    const bool hasWidth = rule == KeepsSize || rule == Box;
    widthField->setVisible(hasWidth);
    xView->setVisible(hasWidth);
    widthField->setEnabled(rule == Box);
    heightField->setEnabled(rule != KeepsSize);
    validateSizes();
}

void KXExportOptionsView::validateSizes()
{
    bool isAllowed = true;
    for (QLineEdit* field : {widthField, heightField}) {
        const int side = field->text().toInt();
        const bool isSideAllowed = side == allowedSide(side) || !field->isEnabled();
        setTextColor(field, isSideAllowed ? theme().text : theme().warning);
        isAllowed = isAllowed && isSideAllowed;
    }

    const QSize size = newSize();
    sizeLabel->setText(!isAllowed ? localized("%1 to %2 pixels").arg(smallestSide).arg(largestSide)
            : resizeType() == KeepsSize
            ? localized("pixels")
            : localized("pixels, gives %1 × %2").arg(size.width()).arg(size.height()));
}

// ---- what comes of it

QString KXExportOptionsView::type() const { return m_format->identifier; }

int KXExportOptionsView::colorSpaceIndex() const { return colorSpacePopup->currentIndex(); }

int KXExportOptionsView::sharpenLevel() const { return sharpenPopup->currentData().toInt(); }

int KXExportOptionsView::resizeType() const { return dimensionsPopup->currentData().toInt(); }

QSizeF KXExportOptionsView::constrainingSize() const
{
    return {widthField->text().toDouble(), heightField->text().toDouble()};
}

QSize KXExportOptionsView::newSize() const
{
    return KXExportHelper::imageSizeFromOriginalSize(
        m_imageSize, constrainingSize(), resizeType(), false);
}

int KXExportOptionsView::depth() const
{
    if (tabView->currentIndex() == TiffTab)
        return depthPopup->currentData().toInt();
    // Files that quality keeps small hold all the bits they can, others would double.
    return m_format->hasQuality ? m_format->depths.last() : m_format->depths.first();
}

QVariantMap KXExportOptionsView::imageProperties() const
{
    const int resolution = std::max(1, resolutionField->text().toInt());
    const int unit = resolutionUnitPopup->currentData().toInt();
    QVariantMap properties = m_properties;
    QVariantMap tiff = properties["{TIFF}"].toMap();
    tiff["Compression"] = compressionPopup->currentData();
    tiff["XResolution"] = tiff["YResolution"] = resolution;
    tiff["ResolutionUnit"] = unit;
    properties["{TIFF}"] = tiff;

    properties["DPIWidth"] = properties["DPIHeight"]
        = m_format->hasTypedResolution ? dotsPerInch(resolution, unit) : m_imageResolution;
    properties["Depth"] = depth();
    return properties;
}

KXExportSheetInfo KXExportOptionsView::sheetInfo() const
{
    return {.properties = imageProperties(),
        .size = newSize(),
        .uti = type(),
        .depth = depth(),
        .colorspace = KXExportHelper::colorSpaceForOptionsViewIndex(colorSpaceIndex()),
        .sharpenLevel = sharpenLevel(),
        .resizeType = resizeType(),
        .constrainingSize = constrainingSize()};
}
