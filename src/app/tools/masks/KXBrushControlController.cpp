#include "tools/masks/KXBrushControlController.h"

#include "commands/KXUIReaction.h"
#include "commands/KXUIValidator.h"
#include "controls/formControls.h"
#include "notifications/names.h"
#include "resources/KXSLocalization.h"
#include "theme/theme.h"
#include "tools/brushPicture.h"
#include "tools/clone/KXCloneAndStampSettings.h"
#include "tools/masks/KXBrushSettings.h"

#include <QButtonGroup>

void KXBrushControlView::leaveEvent(QEvent* event)
{
    QWidget::leaveEvent(event);
    postNotificationName(KXCursorDidChangeNotification);
}

// ---- presets

static constexpr int columns = 6;
static constexpr double kRowSize[] = {270, 150, 75}; // diameters
static constexpr double kColSoftness[columns] = {0, 25, 75, 0, 25, 75};

static double opacityOfPreset(int index) { return index % columns < columns / 2 ? 100 : 50; }

// From the smallest brush at the top to the largest.
void KXBrushControlController::addPresets(QLayout* rows)
{
    addOutlet(rows, buttonsView, "buttonsView");
    auto* cells = new QGridLayout(buttonsView);
    cells->setContentsMargins({});
    cells->setSpacing(2);
    auto* choice = new QButtonGroup(buttonsView); // a chosen one stays on until the next
    const int lastRow = int(std::size(kRowSize)) - 1;
    for (int index = 0; index < columns * (lastRow + 1); ++index) {
        const int row = index / columns, column = index % columns;
        const auto picture = [&](const QColor& color) {
            return brushPicture(
                kRowSize[row] / 2, kColSoftness[column], opacityOfPreset(index), color);
        };
        auto* button = new KXButton;
        button->setCheckable(true);
        button->setPictogram(picture(theme().text));
        button->setPushedPictogram(picture(theme().accent));
        button->setIconSize({26, 26});
        button->setToolTip(QString("%1 %2, %3 %4%, %5 %6%")
                               .arg(localized("Size"))
                               .arg(kRowSize[row])
                               .arg(localized("Softness"))
                               .arg(kColSoftness[column])
                               .arg(localized("Opacity"))
                               .arg(opacityOfPreset(index)));
        cells->addWidget(button, lastRow - row, column);
        choice->addButton(button, index);
        buttons.push_back(button);
    }
    QObject::connect(choice, &QButtonGroup::idToggled, buttonsView, [this](int index, bool isOn) {
        if (isOn)
            usePreset(index);
    });
}

void KXBrushControlController::usePreset(int index)
{
    brushSize.change(*m_currentSettings, kRowSize[index / columns]);
    m_currentSettings->setSoftness(kColSoftness[index % columns]);
    m_currentSettings->setOpacity(opacityOfPreset(index));
}

// ---- the view

QWidget* KXBrushControlController::makeView()
{
    const auto state = mainModel->appState();
    m_cloneAndStampMode = state->isCurrentMode({KXModeClone});
    if (m_cloneAndStampMode)
        m_currentSettings = state->settings<KXCloneAndStampSettings>();
    else
        m_currentSettings = state->settings<KXBrushSettings>();

    auto* view = new KXBrushControlView;
    auto* rows = new QVBoxLayout(view);
    const int margin = theme().margin;
    rows->setContentsMargins(margin, margin, margin, margin);
    rows->setSpacing(theme().spacing);
    addSlider(rows, brushRadiusSlider, "brushRadiusSlider", brushSize);
    addSlider(rows, softnessSlider, "softnessSlider", brushSoftness);
    addSlider(rows, opacitySlider, "opacitySlider", brushOpacity);
    addPresets(rows);

    auto* pen = new QHBoxLayout;
    pen->setSpacing(4);
    rows->addLayout(pen);
    auto* textFieldPenPressure = secondaryLabel(localized("Pen Pressure"));
    textFieldPenPressure->setFont(kitFont());
    pen->addWidget(textFieldPenPressure, 1);
    addPenButton(pen, penAdjustRadiusButton, "penAdjustRadiusButton", KXUIIdPenAdjustRadius);
    addPenButton(pen, penAdjustOpacityButton, "penAdjustOpacityButton", KXUIIdPenAdjustOpacity);
    return view;
}

void KXBrushControlController::addSlider(
    QLayout* rows, KXVeltrixSliderView*& slider, const char* name, const BrushValue& value)
{
    addOutlet(rows, slider, name);
    slider->setTitleString(value.title);
    slider->setMinimumValue(value.values.min);
    slider->setMaximumValue(value.values.max);
    slider->setDefaultValue(value.values.def);
    slider->setFillFromValue(value.values.min);
    slider->setIsChangedValue(true); // 0 is a value too
    slider->sliderDidChangeValueBlock = [this, &value, moved = slider](double shown) {
        value.change(*m_currentSettings, shown);
        validateSlidersValues();
        if (!m_cloneAndStampMode)
            moved->setSlidingCursor(m_currentSettings->currentBrushCursorInAdjustMode(true));
    };
}

void KXBrushControlController::addPenButton(
    QLayout* row, KXButton*& button, const char* name, KXUIMark mark)
{
    addOutlet(row, button, name);
    button->setCheckable(true);
    button->setText(KXUIValidator(*mainModel).titleMark(mark));
    button->setToolTip(localized("Changes with the pressure of the pen"));
    button->setEnabled(KXUIValidator(*mainModel).enabledMark(mark));
    QObject::connect(button, &QAbstractButton::clicked, button, [this, mark] {
        KXUIReaction(*mainModel).reactionMark(mark);
        validatePenButtons();
    });
}

void KXBrushControlController::viewDidLoad()
{
    for (const char* name :
        {kKXBrushSettingsDidChangeNotification, KXCloneAndStampBrushRadiusDidChange,
            KXCloneAndStampSoftnessDidChange, KXCloneAndStampOpacityDidChange})
        m_observers.add(name, m_currentSettings, [this] { validateSlidersValues(); });
    validateSlidersValues();
    validatePenButtons();
}

void KXBrushControlController::validateSlidersValues()
{
    brushRadiusSlider->setValue(brushSize.shownOf(*m_currentSettings));
    softnessSlider->setValue(m_currentSettings->softness());
    opacitySlider->setValue(m_currentSettings->opacity());
}

void KXBrushControlController::validatePenButtons()
{
    penAdjustRadiusButton->setChecked(m_currentSettings->penAdjustRadius());
    penAdjustOpacityButton->setChecked(m_currentSettings->penAdjustOpacity());
}
