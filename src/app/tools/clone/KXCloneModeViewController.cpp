#include "tools/clone/KXCloneModeViewController.h"

#include "document/KXDocument.h"
#include "resources/KXSLocalization.h"
#include "tools/clone/KXCloneAndStampSettings.h"
#include "tools/masks/BrushControls.h"

std::vector<KXNotificationObserver> KXCloneModeViewController::notificationObserversForMainModel()
{
    std::vector<KXNotificationObserver> observers;
    for (const char* name : {KXCloneAndStampBrushRadiusDidChange, KXCloneAndStampSoftnessDidChange,
             KXCloneAndStampOpacityDidChange, KXCloneAndStampEraseModeDidChange})
        observers.push_back({name, mainModel->appState()->settings<KXCloneAndStampSettings>(),
            [this] { update(); }});
    return observers;
}

void KXCloneModeViewController::addControls(QHBoxLayout* row)
{
    auto& settings = *mainModel->appState()->settings<KXCloneAndStampSettings>();
    QHBoxLayout* modes = addGroup(row);
    const auto add = [&](KXButton*& button, const char* name, const char* picture,
                         const char* title, bool erases) {
        addButton(modes, button, name, localized(title), [this, &settings, erases] {
            settings.setEraseMode(erases);
            update(); // the button that was on stays on
        });
        button->setPictogram(picture);
    };
    add(cloneButton, "cloneButton", "clone_icon", "Clone", false);
    add(eraseButton, "eraseButton", "btn_erase", "Take Away What Was Cloned", true);

    brush = new BrushControls(mainModel.lock(), settings);
    row->addWidget(brush);
    update();
}

void KXCloneModeViewController::update()
{
    if (!brush)
        return;
    const bool erases = mainModel->appState()->settings<KXCloneAndStampSettings>()->isEraseMode();
    cloneButton->setChecked(!erases);
    eraseButton->setChecked(erases);
    brush->showBrush();
}
