#include "merge/KXHDRMergeSettingsController.h"

#include "menus/styles.h"
#include "resources/KXSLocalization.h"
#include "theme/theme.h"

#include <QLabel>

static constexpr int kIndent = 22; // under the title of a check box

KXHDRMergeSettingsController::KXHDRMergeSettingsController(
    const QList<Exposure>& exposures, bool isRaw, std::shared_ptr<KXHDRSettings> hdrSettingsModel)
    : m_exposures(exposures)
    , m_isRaw(isRaw)
    , m_hdrSettingsModel(std::move(hdrSettingsModel))
{
}

QWidget* KXHDRMergeSettingsController::makeView()
{
    auto* view = new QWidget;
    view->setAccessibleName(localized("Options"));
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins(theme().margin, theme().margin, theme().margin, theme().margin);
    rows->setSpacing(0);
    addOutlet(rows, ghostReductionContainer, "ghostReductionContainer");
    addOutlet(rows, chromaticAberrationContainer, "chromaticAberrationContainer");
    addOutlet(rows, colorDenoiseContainer, "colorDenoiseContainer");

    ghostReductionContainer->addContentView(makeGhostReductionView(), theme().margin);
    chrpmaticAberationButton = makeToggle("chrpmaticAberationButton",
        localized("Chromatic Aberration Reduction"), &KXHDRSettings::chromaticAbberationReduction);
    chromaticAberrationContainer->addContentView(chrpmaticAberationButton);
    colorDenoiseButton = makeToggle(
        "colorDenoiseButton", localized("Color Denoise"), &KXHDRSettings::colorDenoise);
    colorDenoiseContainer->addContentView(colorDenoiseButton);

    ghostReductionContainer->setVisible(m_exposures.size() > 1);
    chromaticAberrationContainer->setVisible(true);
    colorDenoiseContainer->setVisible(m_isRaw);
    return view;
}

QWidget* KXHDRMergeSettingsController::makeGhostReductionView()
{
    deghostingButton = makeToggle(
        "deghostingButton", localized("Ghost Reduction"), &KXHDRSettings::ghostReduction);
    amountButton
        = makePopUp("amountButton", {localized("Low"), localized("Medium"), localized("High")},
            m_hdrSettingsModel->ghostAmount);
    QStringList titles;
    for (const Exposure& exposure : m_exposures)
        titles << exposure.title();
    referenceImageButton
        = makePopUp("referenceImageButton", titles, m_hdrSettingsModel->ghostRefImageIdx);

    auto* view = new QWidget;
    auto* rows = new QGridLayout(view);
    rows->setContentsMargins({});
    rows->setSpacing(theme().spacing);
    rows->setColumnMinimumWidth(0, kIndent - theme().spacing);
    rows->addWidget(deghostingButton, 0, 0, 1, 3);
    const auto addRow = [&](const QString& title, KXPopUpButton* button) {
        auto* label = new QLabel(title);
        label->setBuddy(button); // names it for screen readers
        const int row = rows->rowCount();
        rows->addWidget(label, row, 1);
        rows->addWidget(button, row, 2);
        const auto validate = [=, this] {
            label->setEnabled(m_hdrSettingsModel->ghostReduction);
            button->setEnabled(m_hdrSettingsModel->ghostReduction);
        };
        QObject::connect(deghostingButton, &QAbstractButton::clicked, button, validate);
        validate();
    };
    addRow(localized("Amount"), amountButton);
    addRow(localized("Reference Image"), referenceImageButton);

    QObject::connect(amountButton, &QAbstractButton::clicked, view, [this] {
        m_hdrSettingsModel->ghostAmount = amountButton->selectedTag();
        m_hdrSettingsModel->store();
    });
    QObject::connect(referenceImageButton, &QAbstractButton::clicked, view,
        [this] { m_hdrSettingsModel->ghostRefImageIdx = referenceImageButton->selectedTag(); });
    return view;
}

QCheckBox* KXHDRMergeSettingsController::makeToggle(
    const char* name, const QString& title, bool KXHDRSettings::*setting)
{
    auto* toggle = new QCheckBox(title);
    toggle->setObjectName(name);
    toggle->setFocusPolicy(Qt::TabFocus);
    toggle->setChecked((*m_hdrSettingsModel).*setting);
    QObject::connect(toggle, &QAbstractButton::clicked, toggle, [=, this](bool isOn) {
        (*m_hdrSettingsModel).*setting = isOn;
        m_hdrSettingsModel->store();
    });
    return toggle;
}

KXPopUpButton* KXHDRMergeSettingsController::makePopUp(
    const char* name, const QStringList& choices, int selected)
{
    const auto menu = KXSuperMenu::menu(applicationToolBarStyle());
    for (int tag = 0; tag < choices.size(); ++tag) {
        auto* item = KXSuperMenuItem::itemWithTitle(choices[tag]);
        item->tag = tag;
        menu->addItem(item);
    }
    auto* button = new KXPopUpButton;
    button->setObjectName(name);
    button->setFont(kitFont(13));
    button->setPopUpMenu(menu);
    button->selectItemWithTag(selected);
    return button;
}
