// The presets on the options screen.

#include "batch/KXVeltrixBatchOptionsPresetCellView.h"
#include "batch/KXVeltrixBatchOptionsViewController.h"
#include "dialogs/KXDialogs.h"
#include "files/KXFileManager.h"
#include "resources/KXBundle.h"
#include "resources/KXSLocalization.h"
#include "theme/theme.h"

#include <QScrollArea>
#include <QVBoxLayout>

void KXVeltrixBatchOptionsViewController::addPresetLists()
{
    auto* lists = new QWidget;
    auto* rows = new QVBoxLayout(lists);
    rows->setContentsMargins({});
    rows->setSpacing(0);
    const auto addList = [&](const QString& title) {
        QLabel* label = secondaryLabel(title);
        label->setContentsMargins(8, 6, 0, 4);
        rows->addWidget(label);
        auto* list = new QVBoxLayout;
        list->setSpacing(2);
        rows->addLayout(list);
        rows->addSpacing(theme().margin);
        return list;
    };
    defaultPresetsTableView = addList(localized("Presets"));
    userPresetsTableView = addList(localized("My Presets"));
    rows->addStretch();

    auto* area = new QScrollArea;
    area->setFrameShape(QFrame::NoFrame);
    area->setFocusPolicy(Qt::NoFocus);
    area->setWidgetResizable(true);
    area->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    area->setWidget(lists);
    lists->setAutoFillBackground(false);
    area->viewport()->setAutoFillBackground(false);
    presetsColumn->insertWidget(0, area, 1);
}

// The last used options are a preset of the program, whatever the folder of the user holds.
void KXVeltrixBatchOptionsViewController::loadBatchingOptionsPresets()
{
    const QString bundled = appBundle().pathForResource("Batch Options Presets", {});
    m_defaultBatchOptionsPresets = batchPresetsInFolder(bundled);
    batchOptionsPresets = batchPresetsInFolder(presetsFolderPath());
    const auto isLastUsed
        = [](const KXBatchOptions& preset) { return preset.name == KXBOLastUsedPresetName; };
    std::ranges::copy_if(
        batchOptionsPresets, std::back_inserter(m_defaultBatchOptionsPresets), isLastUsed);
    batchOptionsPresets.removeIf(isLastUsed);
    for (auto* presets : {&m_defaultBatchOptionsPresets, &batchOptionsPresets})
        for (KXBatchOptions& preset : *presets) // else it would equal no options
            preset.imageProcessingSettings
                = BatchSettings::fromDictionary(preset.imageProcessingSettings).dictionary();
    showPresets();
}

static QString iconOf(const KXBatchOptions& preset)
{
    const QString name = preset.name.toLower();
    return name.contains("email")               ? "emailIcon"
        : name.contains("web")                  ? "webIcon"
        : preset.name == KXBOLastUsedPresetName ? "last_used_icon"
                                                : QString();
}

void KXVeltrixBatchOptionsViewController::showPresets()
{
    for (const auto& [row, preset] : m_rows) {
        row->hide();
        row->deleteLater(); // it may have reported what led here
    }
    m_rows.clear();
    for (const KXBatchOptions& preset : std::as_const(m_defaultBatchOptionsPresets))
        addRow(defaultPresetsTableView, preset, iconOf(preset));
    for (const KXBatchOptions& preset : std::as_const(batchOptionsPresets)) {
        // Two names may lead to one file, since not every sign can be in its name.
        const auto mayBeCalled
            = [folder = presetsFolderPath(), own = preset.name](const QString& title) {
                  const QString name = title.trimmed(), path = batchPresetPath(folder, name);
                  return !name.isEmpty() && name != KXBOLastUsedPresetName
                      && (path == batchPresetPath(folder, own) || !QFile::exists(path));
              };
        addRow(userPresetsTableView, preset, {})
            ->setEditable(
                mayBeCalled, [=, this](const QString& title) { renamePreset(preset, title); },
                [=, this] { deletePreset(preset); });
    }
    adjustPresets();
}

KXVeltrixBatchOptionsPresetCellView* KXVeltrixBatchOptionsViewController::addRow(
    QVBoxLayout* list, const KXBatchOptions& preset, const QString& iconName)
{
    const bool isOfUser = list == userPresetsTableView;
    auto* row = new KXVeltrixBatchOptionsPresetCellView(
        isOfUser ? preset.name : localized(preset.name), iconName);
    row->didSelect = [=, this] { choosePreset(preset); };
    list->addWidget(row);
    row->show(); // at once, since its name may be edited now
    m_rows.emplace_back(row, preset);
    return row;
}

// ---- which one it is

// A preset without a folder leaves the files where they go anyway.
static KXBatchOptions withFolderOf(const KXBatchOptions& options, KXBatchOptions preset)
{
    if (preset.saveOutputPath)
        return preset;
    preset.chooseFolder = options.chooseFolder;
    preset.outputFolderPath = options.outputFolderPath;
    preset.saveOutputPath = options.saveOutputPath;
    return preset;
}

bool KXVeltrixBatchOptionsViewController::isShown(const KXBatchOptions& preset) const
{
    return preset.name == batchOptions.name
        && batchOptions.isEqual(withFolderOf(batchOptions, preset));
}

void KXVeltrixBatchOptionsViewController::adjustPresets()
{
    selectedBatchPresetIdx = 255;
    for (size_t i = 0; i < m_rows.size(); ++i) {
        const auto& [row, preset] = m_rows[i];
        row->setSelected(isShown(preset));
        if (row->isSelected())
            selectedBatchPresetIdx = quint8(std::min<size_t>(i, 254));
    }
    addPresetButton->setEnabled(selectedBatchPresetIdx == 255);
}

void KXVeltrixBatchOptionsViewController::choosePreset(const KXBatchOptions& preset)
{
    batchOptions = withFolderOf(batchOptions, preset);
    adjustUI();
}

// ---- those of the user

void KXVeltrixBatchOptionsViewController::createPresetButtonPressed()
{
    if (batchOptions.isEqual(newBatchOptions()))
        return KXDialogs::shared().alert(
            {localized("No parameters are changed")}, view()->window(), [](KXAlertAnswer) {});
    KXBatchOptionsViewController::createPresetButtonPressed();
}

void KXVeltrixBatchOptionsViewController::createPresetWithName(const QString& name)
{
    KXBatchOptionsViewController::createPresetWithName(name);
    loadBatchingOptionsPresets();
    for (const auto& [row, preset] : m_rows)
        if (row->isSelected())
            row->titleEditField->setEditingEnabled(true); // it waits for a name of its own
}

void KXVeltrixBatchOptionsViewController::renamePreset(
    const KXBatchOptions& preset, const QString& title)
{
    if (title.trimmed() == preset.name)
        return;
    const QString folder = presetsFolderPath(), path = batchPresetPath(folder, preset.name),
                  newPath = batchPresetPath(folder, title.trimmed());
    if (newPath == path)
        return loadBatchingOptionsPresets(); // shows the name that it has
    KXBatchOptions renamed = preset;
    renamed.name = QFileInfo(newPath).completeBaseName(); // as it will be read
    Result<> saved = saveBatchOptionsPreset(renamed);
    if (saved)
        saved = KXFileManager::removeIfExistsAtPath(path);
    if (!saved)
        KXDialogs::shared().alert({saved.error().text}, view()->window(), [](KXAlertAnswer) {});
    if (batchOptions.name == preset.name)
        batchOptions.name = renamed.name;
    loadBatchingOptionsPresets();
}

void KXVeltrixBatchOptionsViewController::deletePreset(const KXBatchOptions& preset)
{
    const Result<> removed
        = KXFileManager::removeIfExistsAtPath(batchPresetPath(presetsFolderPath(), preset.name));
    if (!removed)
        KXDialogs::shared().alert({removed.error().text}, view()->window(), [](KXAlertAnswer) {});
    loadBatchingOptionsPresets();
}
