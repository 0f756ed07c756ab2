#include "batch/KXVeltrixBatchOptionsViewController.h"

#include "resources/KXSLocalization.h"
#include "sliders/KXSSliderView.h"
#include "text/TextFieldEvents.h"
#include "theme/theme.h"

#include <QCheckBox>

#include <cmath>

KXBatchOptions KXVeltrixBatchOptionsViewController::newBatchOptions() const
{
    KXBatchOptions options;
    options.imageProcessingSettings = BatchSettings().dictionary();
    return options;
}

void KXVeltrixBatchOptionsViewController::viewDidLoad()
{
    for (const auto& group : KXPresetService::loadGroups())
        if (!group->loadPresets().empty())
            m_groups.push_back(group);
    addLookGroup();
    addMergeGroup();
    addResolutionRow();
    addPresetLists();
    KXBatchOptionsViewController::viewDidLoad();
    if (const auto look = KXPresetService::extractPresetWithUUID(appliedPresetId))
        setPreset(look);
}

void KXVeltrixBatchOptionsViewController::viewWillAppear()
{
    loadBatchingOptionsPresets(); // other windows may have changed them
    KXBatchOptionsViewController::viewWillAppear();
}

void KXVeltrixBatchOptionsViewController::adjustUI()
{
    forgetMissingLook();
    KXBatchOptionsViewController::adjustUI();
    showLook();
    showMerge();
    showResolution();
    adjustPresets();
}

// ---- what the editor itself does

BatchSettings KXVeltrixBatchOptionsViewController::settings() const
{
    return BatchSettings::fromDictionary(batchOptions.imageProcessingSettings);
}

void KXVeltrixBatchOptionsViewController::changeSettings(
    const std::function<void(BatchSettings& settings)>& change)
{
    BatchSettings changed = settings();
    change(changed);
    batchOptions.imageProcessingSettings = changed.dictionary();
    adjustUI();
}

// ---- the look

void KXVeltrixBatchOptionsViewController::addLookGroup()
{
    lookGroup = addGroup(localized("Look"), 0);
    QStringList names{localized("None")};
    for (const auto& looks : m_groups)
        names << (looks->identifier() == userGroupIdentifier ? localized("KXCustKeyUserPresets")
                                                             : looks->name());
    addFormRow(lookGroup, localized("Group"),
        outlet(presetsGroupPopupButton, "presetsGroupPopupButton", formPopup(names)));
    addFormRow(lookGroup, localized("Look"),
        outlet(presetsPopupButton, "presetsPopupButton", formPopup({})));
    outlet(presetAmountSlider, "presetAmountSlider", new KXSSliderView);
    presetAmountSlider->setAccessibleName(localized("Amount"));
    presetAmountSlider->setFillFromValue(0);
    presetAmountSlider->setDefaultValue(100);
    addFormRow(lookGroup, localized("Amount"), presetAmountSlider);
    addFormRow(lookGroup, localized("Sharpening"),
        outlet(sharpenLevelPopupButton, "sharpenLevelPopupButton",
            formPopup(
                {localized("None"), localized("Low"), localized("Medium"), localized("High")})));

    QObject::connect(presetsGroupPopupButton, &QComboBox::activated, view(), [this](int index) {
        changeSettings([&](BatchSettings& to) {
            to.presetGroupId = index > 0 ? m_groups[index - 1]->identifier() : QString();
            const KXPresets first = looks();
            to.presetUUID = first.empty() ? QString() : first.front()->uuid();
        });
    });
    QObject::connect(presetsPopupButton, &QComboBox::activated, view(), [this](int index) {
        const QString uuid = presetsPopupButton->itemData(index).toString();
        changeSettings([&](BatchSettings& to) { to.presetUUID = uuid; });
    });
    presetAmountSlider->sliderDidChangeValueBlock = [this](double value) {
        changeSettings([&](BatchSettings& to) { to.presetAmount = value / 100; });
    };
    QObject::connect(sharpenLevelPopupButton, &QComboBox::activated, view(), [this](int level) {
        changeSettings([&](BatchSettings& to) { to.sharpeningLevel = level; });
    });
}

KXPresets KXVeltrixBatchOptionsViewController::looks() const
{
    const int index = presetsGroupPopupButton->currentIndex() - 1;
    return index < 0 ? KXPresets()
                     : KXPresetService::sortedPresetsByDefault(m_groups[index]->loadPresets());
}

void KXVeltrixBatchOptionsViewController::showLook()
{
    const BatchSettings shown = settings();
    const auto group = std::ranges::find(
        m_groups, shown.presetGroupId, [](const auto& each) { return each->identifier(); });
    const bool hasLook = group != m_groups.end();
    presetsGroupPopupButton->setCurrentIndex(hasLook ? int(group - m_groups.begin()) + 1 : 0);

    presetsPopupButton->clear();
    for (const auto& look : looks())
        presetsPopupButton->addItem(look->name(), look->uuid());
    presetsPopupButton->setCurrentIndex(presetsPopupButton->findData(shown.presetUUID));
    presetAmountSlider->setValue(shown.presetAmount * 100);
    sharpenLevelPopupButton->setCurrentIndex(shown.sharpeningLevel);

    lookGroup->setRowVisible(presetsPopupButton, hasLook);
    lookGroup->setRowVisible(presetAmountSlider, hasLook);
}

// One that was deleted, perhaps just now in the editor, is none: what the page shows is what the
// run applies.
void KXVeltrixBatchOptionsViewController::forgetMissingLook()
{
    BatchSettings present = settings();
    const auto look = KXPresetService::extractPresetWithUUID(present.presetUUID);
    present.presetGroupId = look ? look->groupIdentifier() : QString();
    present.presetUUID = look ? look->uuid() : QString();
    batchOptions.imageProcessingSettings = present.dictionary();
}

void KXVeltrixBatchOptionsViewController::setPreset(const KXPresetService::Preset& look)
{
    BatchSettings proposed;
    proposed.presetGroupId = look->groupIdentifier();
    proposed.presetUUID = look->uuid();
    proposed.presetAmount = look->amount();
    batchOptions = newBatchOptions();
    batchOptions.imageProcessingSettings = proposed.dictionary();
}

// ---- the merge

void KXVeltrixBatchOptionsViewController::addMergeGroup()
{
    mergeGroup = addGroup(localized("Corrections"), 1);
    const auto addCheckBox = [this](QCheckBox*& member, const char* name, const QString& title,
                                 bool BatchSettings::*setting) {
        outlet(member, name, formCheckBox(title));
        addFormRow(mergeGroup, {}, member);
        QObject::connect(member, &QAbstractButton::clicked, view(), [=, this](bool isOn) {
            changeSettings([=](BatchSettings& to) { to.*setting = isOn; });
        });
    };
    const auto addPopup = [this](QComboBox*& member, const char* name, const QString& title,
                              const QStringList& choices, int BatchSettings::*setting) {
        outlet(member, name, formPopup(choices));
        addFormRow(mergeGroup, title, member);
        QObject::connect(member, &QComboBox::activated, view(), [=, this](int index) {
            changeSettings([=](BatchSettings& to) { to.*setting = index; });
        });
    };
    addCheckBox(
        alignmentCheckbox, "alignmentCheckbox", localized("Alignment"), &BatchSettings::alignment);
    addCheckBox(chromaticAberrationReductionCheckbox, "chromaticAberrationReductionCheckbox",
        localized("Chromatic Aberration Reduction"), &BatchSettings::chromaticAberrationReduction);
    addCheckBox(colorDenoiseCheckbox, "colorDenoiseCheckbox", localized("Color Denoise"),
        &BatchSettings::colorDenoise);
    addCheckBox(ghostReductionCheckbox, "ghostReductionCheckbox", localized("Ghost Reduction"),
        &BatchSettings::ghostReduction);
    addPopup(amountPopup, "amountPopup", localized("Amount"),
        {localized("Low"), localized("Medium"), localized("High")}, &BatchSettings::ghostAmount);
    addPopup(referenceImagePopup, "referenceImagePopup", localized("Reference Image"),
        {localized("Darkest"), localized("Middle"), localized("Brightest")},
        &BatchSettings::referenceImage);
}

void KXVeltrixBatchOptionsViewController::showMerge()
{
    const BatchSettings shown = settings();
    alignmentCheckbox->setChecked(shown.alignment);
    ghostReductionCheckbox->setChecked(shown.ghostReduction);
    chromaticAberrationReductionCheckbox->setChecked(shown.chromaticAberrationReduction);
    colorDenoiseCheckbox->setChecked(shown.colorDenoise);
    amountPopup->setCurrentIndex(shown.ghostAmount);
    referenceImagePopup->setCurrentIndex(shown.referenceImage);

    const bool removesGhosts = useBrackets && shown.ghostReduction;
    mergeGroup->setRowVisible(alignmentCheckbox, useBrackets);
    mergeGroup->setRowVisible(ghostReductionCheckbox, useBrackets);
    mergeGroup->setRowVisible(amountPopup, removesGhosts);
    mergeGroup->setRowVisible(referenceImagePopup, removesGhosts);
}

// ---- the resolution

static constexpr double centimetersInInch = 2.54;

void KXVeltrixBatchOptionsViewController::addResolutionRow()
{
    outlet(resolutionTextField, "resolutionTextField", numberField(localized("Resolution")));
    outlet(resolutionPopupButton, "resolutionPopupButton",
        formPopup({localized("pixels per inch"), localized("pixels per centimeter")}));
    addFormRow(
        sizeGroup, localized("Resolution"), inOneRow({resolutionTextField, resolutionPopupButton}));
    auto* events = new TextFieldEvents(view());
    events->didChange = m_guard([this](QLineEdit* field) { controlTextDidChange(field); });
    events->didEndEditing = m_guard([this](QLineEdit*) { showResolution(); });
    events->follow(resolutionTextField);
    QObject::connect(resolutionPopupButton, &QComboBox::activated, view(),
        [this](int unit) { changeSettings([=](BatchSettings& to) { to.resolutionUnit = unit; }); });
}

void KXVeltrixBatchOptionsViewController::showResolution()
{
    const BatchSettings shown = settings();
    resolutionPopupButton->setCurrentIndex(shown.resolutionUnit);
    if (resolutionTextField->hasFocus() && resolutionTextField->isModified())
        return; // it is being typed
    const double resolution = shown.resolution / (shown.resolutionUnit ? centimetersInInch : 1);
    resolutionTextField->setText(QString::number(std::lround(resolution)));
}

void KXVeltrixBatchOptionsViewController::controlTextDidChange(QLineEdit* field)
{
    if (field != resolutionTextField) {
        KXBatchOptionsViewController::controlTextDidChange(field);
        return adjustPresets();
    }
    const double typed = field->text().replace(',', '.').toDouble();
    changeSettings([=](BatchSettings& to) {
        const double resolution = typed * (to.resolutionUnit ? centimetersInInch : 1);
        to.resolution = int(std::clamp(std::round(resolution), 1.0, BatchSettings::finest));
    });
}
