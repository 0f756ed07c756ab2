#include "batch/KXBatchOptionsViewController.h"

#include "batch/KXBatchProcessing.h"
#include "dialogs/KXDialogs.h"
#include "export/allowedSide.h"
#include "files/KXFileManager.h"
#include "files/freeName.h"
#include "picturefiles/WrittenFormat.h"
#include "resources/KXSLocalization.h"
#include "sliders/KXSSliderView.h"

#include <QCheckBox>

QWidget* KXBatchOptionsViewController::makeView() { return makeForm(); }

void KXBatchOptionsViewController::viewDidLoad()
{
    batchOptionsPresets = batchPresetsInFolder(presetsFolderPath());
    const auto lastUsed = std::ranges::find(
        batchOptionsPresets, QString(KXBOLastUsedPresetName), &KXBatchOptions::name);
    batchOptions = lastUsed == batchOptionsPresets.end() ? newBatchOptions() : *lastUsed;

    typePopupButton->addItems(readableSaveTypes());
    if (settingsController)
        addGroup(localized("More"))->addRow(settingsController->contentView());
    serveFormat();
    serveSize();
    serveFolder();
    serveTexts();
    serveButtons();
}

void KXBatchOptionsViewController::viewWillAppear() { adjustUI(); }

void KXBatchOptionsViewController::adjustUI()
{
    showFormat();
    showSize();
    showNaming();
    showFolder();
}

template <class Change> auto KXBatchOptionsViewController::choice(Change change)
{
    return [this, change](auto value) {
        change(value);
        adjustUI();
    };
}

// Format

QStringList KXBatchOptionsViewController::saveTypes() const
{
    return KXBatchProcessing::saveTypes();
}

QStringList KXBatchOptionsViewController::readableSaveTypes() const
{
    return KXBatchProcessing::readableSaveTypesForSaveTypes(saveTypes());
}

void KXBatchOptionsViewController::serveFormat()
{
    QObject::connect(typePopupButton, &QComboBox::activated, view(),
        choice([this](int index) { setSaveType(saveTypes().value(index)); }));
    jpegQualitySlider->sliderDidChangeValueBlock
        = choice([this](double value) { batchOptions.compressionQuality = value / 100; });
    QObject::connect(tiffCompressionPopupButton, &QComboBox::activated, view(), choice([this](int) {
        batchOptions.tiffCompression = tiffCompressionPopupButton->currentData().toInt();
    }));
    QObject::connect(depthPopupButton, &QComboBox::activated, view(),
        choice([this](int) { batchOptions.depth = depthPopupButton->currentData().toInt(); }));
    QObject::connect(colorSpacePopupButton, &QComboBox::activated, view(),
        choice([this](int index) { batchOptions.colorSpaceType = index; }));
}

void KXBatchOptionsViewController::setSaveType(const QString& type)
{
    batchOptions.saveType = type;
    const WrittenFormat& format = *WrittenFormat::withIdentifier(type);
    batchOptions.depth = std::min(batchOptions.depth, format.depths.last());
}

static void showChoices(QComboBox* popup, const QList<int>& values, auto nameOf, int chosen)
{
    popup->clear();
    for (const int value : values)
        popup->addItem(nameOf(value), value);
    popup->setCurrentIndex(popup->findData(chosen));
}

void KXBatchOptionsViewController::showFormat()
{
    const WrittenFormat& format = *WrittenFormat::withIdentifier(batchOptions.saveType);
    typePopupButton->setCurrentIndex(int(saveTypes().indexOf(format.identifier)));
    jpegQualitySlider->setValue(batchOptions.compressionQuality * 100);
    showChoices(tiffCompressionPopupButton, format.compressions, nameOfCompression,
        batchOptions.tiffCompression);
    const auto nameOfDepth = [](int depth) { return localized("%1 bits").arg(depth); };
    showChoices(depthPopupButton, format.depths, nameOfDepth, batchOptions.depth);
    colorSpacePopupButton->setCurrentIndex(batchOptions.colorSpaceType);

    // A page takes the quality that was chosen for pictures: it is read and printed.
    formatGroup->setRowVisible(jpegQualitySlider, format.hasQuality && !format.isPage);
    formatGroup->setRowVisible(tiffCompressionPopupButton, !format.compressions.isEmpty());
    formatGroup->setRowVisible(depthPopupButton, format.depths.size() > 1);
    formatGroup->setRowVisible(colorSpacePopupButton, needsColorSpace);
}

// Size

void KXBatchOptionsViewController::serveSize()
{
    QObject::connect(sizeToFitPopupButton, &QComboBox::activated, view(),
        choice([this](int type) { setSizeToFitType(type); }));
    QObject::connect(dontEnlargeCheckbox, &QCheckBox::clicked, view(),
        choice([this](bool isOn) { batchOptions.doNotEnlarge = isOn; }));
}

void KXBatchOptionsViewController::setDefaultImageSize(QSize size) { m_defaultImageSize = size; }

void KXBatchOptionsViewController::setSizeToFitType(int type)
{
    const QSize picture = m_defaultImageSize.isEmpty() ? QSize(1920, 1080) : m_defaultImageSize;
    const int width = allowedSide(picture.width()), height = allowedSide(picture.height());

    batchOptions.sizeToFitType = type;
    if (type == 1 && batchOptions.longEdge == 0)
        batchOptions.longEdge = std::max(width, height);
    if (type == 2 && batchOptions.shortEdge == 0)
        batchOptions.shortEdge = std::min(width, height);
    if (type == 3 && batchOptions.dimensions.isEmpty())
        batchOptions.dimensions = {width, height};
}

// Folder

void KXBatchOptionsViewController::serveFolder()
{
    QObject::connect(saveToTypeButton, &QComboBox::activated, view(), choice([this](int index) {
        batchOptions.chooseFolder = index == 1 && !batchOptions.outputFolderPath.isEmpty();
        if (index == 1 && !batchOptions.chooseFolder)
            chooseFolderButtonPressed();
    }));
    QObject::connect(askForPermissionCheckbox, &QCheckBox::clicked, view(),
        choice([this](bool isOn) { batchOptions.askForPermission = isOn; }));
}

void KXBatchOptionsViewController::chooseFolderButtonPressed()
{
    auto panel = std::make_shared<KXFilePanel>();
    panel->canChooseDirectories = true;
    panel->canChooseFiles = false;
    panel->directory = batchOptions.outputFolderPath;
    KXDialogs::shared().filePanel(
        panel, view()->window(), m_guard(choice([this, panel](bool isChosen) {
            if (!isChosen || panel->URLs.isEmpty())
                return;
            batchOptions.outputFolderPath = panel->URLs.first().toLocalFile();
            batchOptions.chooseFolder = batchOptions.saveOutputPath = true;
        })));
}

void KXBatchOptionsViewController::showFolder()
{
    saveToTypeButton->setCurrentIndex(batchOptions.chooseFolder);
    outputFolderPathLabel->setText(batchOptions.outputFolderPath);
    folderGroup->setRowVisible(outputFolderPathLabel->parentWidget(), batchOptions.chooseFolder);
    askForPermissionCheckbox->setChecked(batchOptions.askForPermission);
}

// Presets

QString KXBatchOptionsViewController::presetsFolderPath() const
{
    return KXFileManager::containerDirectory() + "/Batch Options Presets";
}

Result<> KXBatchOptionsViewController::saveBatchOptionsPreset(const KXBatchOptions& options)
{
    return writeBatchPreset(options, presetsFolderPath());
}

void KXBatchOptionsViewController::updateLastUsedPreset()
{
    KXBatchOptions lastUsed = batchOptions;
    lastUsed.name = KXBOLastUsedPresetName;
    lastUsed.saveOutputPath = true;
    if (const auto saved = saveBatchOptionsPreset(lastUsed); !saved)
        qWarning() << "The last used batch options are not kept:" << saved.error().text;
}

void KXBatchOptionsViewController::createPresetButtonPressed()
{
    createPresetWithName(freeName(localized("Preset name"), [this](const QString& name) {
        return QFile::exists(batchPresetPath(presetsFolderPath(), name));
    }));
}

void KXBatchOptionsViewController::createPresetWithName(const QString& name)
{
    KXBatchOptions preset = batchOptions;
    preset.name = name;
    if (const auto saved = saveBatchOptionsPreset(preset); !saved)
        return KXDialogs::shared().alert({saved.error().text}, view()->window(), [](auto) {});
    batchOptionsPresets << preset;
    batchOptions = preset;
    adjustUI();
}

// The ways on and back

void KXBatchOptionsViewController::serveButtons()
{
    const auto serve = [this](QPushButton* button, auto action) {
        QObject::connect(button, &QPushButton::clicked, view(), action);
    };
    serve(addPresetButton, [this] { createPresetButtonPressed(); });
    serve(chooseFolderButton, [this] { chooseFolderButtonPressed(); });
    serve(startButton, [this] { startButtonPressed(); });
    serve(backButton, [this] {
        if (const auto cancel = cancelCallback)
            cancel();
    });
}

void KXBatchOptionsViewController::startButtonPressed()
{
    updateLastUsedPreset();
    if (const auto start = startCallback)
        start(KXBatchOptions(batchOptions)); // a copy: the screen may end meanwhile
}
