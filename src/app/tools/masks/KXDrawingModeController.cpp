#include "tools/masks/KXDrawingModeController.h"

#include "commands/KXUIReaction.h"
#include "resources/KXSLocalization.h"
#include "tools/masks/KXBrushSettings.h"

void KXDrawingModeController::addToolControls(QHBoxLayout* row)
{
    const auto send = [this](KXUIMark mark) {
        return [this, mark] {
            KXUIReaction(*mainModel).reactionMark(mark);
            showSettings(); // the button that was on stays on
        };
    };
    QHBoxLayout* states = addGroup(row);
    addButton(states, drawButton, "drawButton", localized("Draw"), send(KXUIIdBrushSelectDraw));
    drawButton->setPictogram("btn_brush");
    addButton(states, eraseButton, "eraseButton", localized("Erase (hold Ctrl or Alt)"),
        send(KXUIIdBrushSelectErase));
    eraseButton->setPictogram("btn_erase");

    brush
        = new BrushControls(mainModel.lock(), *mainModel->appState()->settings<KXBrushSettings>());
    row->addWidget(brush);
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
    const auto* settings = mainModel->appState()->settings<KXBrushSettings>();
    drawButton->setChecked(settings->drawState() == KXBrushSettings::Draw);
    eraseButton->setChecked(settings->drawState() == KXBrushSettings::Erase);
    brush->showBrush();
}
