#pragma once

#include "batch/BatchSettings.h"
#include "batch/KXBatchOptionsViewController.h"
#include "looks/KXPresetService.h"

class KXVeltrixBatchOptionsPresetCellView;

// The options of the editor's batches: the look, the merge and all that the frame asks, with
// presets for everything together.
class KXVeltrixBatchOptionsViewController : public KXBatchOptionsViewController {
public:
    QString appliedPresetId; // the look to begin with, from the picture in the editor
    bool useBrackets = true; // else there is nothing to merge

    KXBatchOptions newBatchOptions() const override;
    void adjustUI() override;
    void createPresetButtonPressed() override;

    QComboBox* presetsGroupPopupButton = nullptr;
    QComboBox* presetsPopupButton = nullptr;
    KXSSliderView* presetAmountSlider = nullptr;
    QComboBox* sharpenLevelPopupButton = nullptr;

    QCheckBox* alignmentCheckbox = nullptr;
    QCheckBox* ghostReductionCheckbox = nullptr;
    QComboBox* amountPopup = nullptr;
    QComboBox* referenceImagePopup = nullptr;
    QCheckBox* chromaticAberrationReductionCheckbox = nullptr;
    QCheckBox* colorDenoiseCheckbox = nullptr;

    QLineEdit* resolutionTextField = nullptr;
    QComboBox* resolutionPopupButton = nullptr;

    QVBoxLayout* defaultPresetsTableView = nullptr; // of the program, and the last used options
    QVBoxLayout* userPresetsTableView = nullptr;

protected:
    void viewDidLoad() override;
    void viewWillAppear() override;
    void createPresetWithName(const QString& name) override;
    void controlTextDidChange(QLineEdit* field) override;

private:
    using Row = KXVeltrixBatchOptionsPresetCellView;

    BatchSettings settings() const;
    void changeSettings(const std::function<void(BatchSettings& settings)>& change);

    void addLookGroup();
    void addMergeGroup();
    void addResolutionRow();
    void showLook();
    void showMerge();
    void showResolution();
    KXPresets looks() const; // of the chosen group
    void forgetMissingLook();
    void setPreset(const KXPresetService::Preset& look);

    void addPresetLists();
    void loadBatchingOptionsPresets();
    void showPresets();
    void adjustPresets(); // marks the one that the options are
    bool isShown(const KXBatchOptions& preset) const;
    void choosePreset(const KXBatchOptions& preset);
    Row* addRow(QVBoxLayout* list, const KXBatchOptions& preset, const QString& iconName);
    void renamePreset(const KXBatchOptions& preset, const QString& title);
    void deletePreset(const KXBatchOptions& preset);

    QFormLayout *lookGroup = nullptr, *mergeGroup = nullptr;
    KXPresetGroups m_groups; // of looks
    QList<KXBatchOptions> m_defaultBatchOptionsPresets;
    std::vector<std::pair<Row*, KXBatchOptions>> m_rows;
};
