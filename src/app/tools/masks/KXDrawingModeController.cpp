#include "tools/masks/KXDrawingModeController.h"

#include "commands/KXUIReaction.h"
#include "resources/KXSLocalization.h"
#include "theme/theme.h"
#include "tools/masks/KXBrushControlController.h"
#include "tools/masks/KXBrushSettings.h"

void KXDrawingModeController::addToolControls(QHBoxLayout* row)
{
    const auto send = [this](KXUIMark mark) {
        return [this, mark] {
            mainModel->reaction()->reactionMark(mark);
            showSettings(); // the button that was on stays on
        };
    };
    QHBoxLayout* states = addGroup(row);
    addButton(states, drawButton, "drawButton", localized("Draw"), send(KXUIIdBrushSelectDraw));
    drawButton->setPictogram("btn_brush");
    addButton(states, eraseButton, "eraseButton", localized("Erase (hold Ctrl or Alt)"),
        send(KXUIIdBrushSelectErase));
    eraseButton->setPictogram("btn_erase");

    QHBoxLayout* brush = addGroup(row);
    addCommandButton(brush, brushButton, "brushButton", localized("Brush"), KXUIIdBrushSubbarMenu);
    brushButton->setIconSize({22, 22});
    brushButton->setFixedSize(28, theme().controlHeight);
    addButton(brush, presetsButton, "presetsButton", localized("Brush Presets"),
        [this] { openPopover(presetsButton, std::make_shared<KXBrushControlController>()); });
    presetsButton->setPictogram("arrow_down");
    presetsButton->setIconSize({10, 10});

    addValue(row, brushSize, sizeLabel, "sizeLabel", btnSize, "btnSize");
    addValue(row, brushSoftness, softnessLabel, "softnessLabel", btnSoftness, "btnSoftness");
    addValue(row, brushOpacity, opacityLabel, "opacityLabel", btnOpacity, "btnOpacity");
}

void KXDrawingModeController::addValue(QHBoxLayout* row, const BrushValue& value,
    KXFineTuneTextField*& label, const char* labelName, KXButton*& button, const char* buttonName)
{
    auto* view = new BrushValueView(value, *mainModel->appState()->settings<KXBrushSettings>());
    label = view->label;
    label->setObjectName(labelName);
    button = view->button;
    button->setObjectName(buttonName);
    row->addWidget(view);
    m_values.push_back(view);
}

std::vector<KXNotificationObserver> KXDrawingModeController::notificationObserversForMainModel()
{
    auto observers = MaskStrip::notificationObserversForMainModel();
    for (const char* name :
        {kKXBrushSettingsStateDidChangeNotification, kKXBrushSettingsDidChangeNotification})
        observers.push_back({name, mainModel->appState()->settings<KXBrushSettings>(), [this] {
                                 if (isViewLoaded())
                                     showSettings();
                             }});
    return observers;
}

void KXDrawingModeController::showSettings()
{
    MaskStrip::showSettings();
    const auto* brush = mainModel->appState()->settings<KXBrushSettings>();
    drawButton->setChecked(brush->drawState() == KXBrushSettings::Draw);
    eraseButton->setChecked(brush->drawState() == KXBrushSettings::Erase);
    brushButton->setPictogram(brush->brushImagePushed(false));
    brushButton->setPushedPictogram(brush->brushImagePushed(true));
    for (BrushValueView* value : m_values)
        value->showValue();
}
