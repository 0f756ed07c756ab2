#include "tools/denoise/KXDenoiseModeViewController.h"

#include "controls/formControls.h"
#include "document/KXDocument.h"
#include "menus/KXAppStyleMenuItem.h"
#include "resources/KXSLocalization.h"
#include "theme/theme.h"

KXDenoiseSettings& KXDenoiseModeViewController::settings() const
{
    return *mainModel->appState()->settings<KXDenoiseSettings>();
}

std::vector<KXNotificationObserver> KXDenoiseModeViewController::notificationObserversForMainModel()
{
    return {{kKXImageProcessorStateDidChange, mainModel->appState()->workingProcessor(),
        [this] { update(); }}};
}

void KXDenoiseModeViewController::addControls(QHBoxLayout* row)
{
    QHBoxLayout* strength = addGroup(row);
    strength->addWidget(secondaryLabel(localized("Strength")));
    addButton(strength, btnStrenthPresets, "btnStrenthPresets", localized("Strength"),
        [this] { openStrengthMenu(); });
    btnStrenthPresets->setPictogram("arrow_down");
    btnStrenthPresets->setPictogramPosition(KXButton::Right);
    int width = 0;
    for (const KXDenoisePreset& preset : settings().presets) {
        btnStrenthPresets->setText(localized(preset.name));
        width = std::max(width, btnStrenthPresets->sizeHint().width());
    }
    btnStrenthPresets->setFixedWidth(width); // nothing moves when another one is chosen

    QHBoxLayout* amount = addGroup(row);
    amount->setSpacing(theme().spacing);
    amount->addWidget(secondaryLabel(localized("Amount")));
    addOutlet(amount, sliderView, "sliderView");
    sliderView->setAccessibleName(localized("Amount"));
    sliderView->setDefaultValue(100);
    sliderView->setFillFromValue(0);
    sliderView->setIsChangedValue(true); // nothing is an amount too
    sliderView->setFixedWidth(180);
    sliderView->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Preferred);
    sliderView->sliderDidChangeValueBlock = [this](double percent) { changeAmount(percent); };
    sliderView->sliderDidEndChangingValueBlock = [this] { m_gesture.end(); };
    update();
}

void KXDenoiseModeViewController::openStrengthMenu()
{
    m_menu = KXMenu::menu(applicationToolBarStyle());
    m_menu->settings.senderPosition = 2;
    for (const KXDenoisePreset& preset : settings().presets) {
        auto* item = KXAppStyleMenuItem::itemWithTitle(localized(preset.name),
            m_guard([this, &preset](KXSuperMenuItem*) { settings().applyStrengthPreset(preset); }));
        item->implicitMouseOverAction = false; // each one is a step
        item->setCheckable(true);
        item->setChecked(settings().strength() == &preset);
        m_menu->addItem(item);
    }
    m_menu->closeCallback = m_guard([this] { btnStrenthPresets->setChecked(false); });
    m_menu->show(btnStrenthPresets);
}

void KXDenoiseModeViewController::changeAmount(double percent)
{
    const auto layer = settings().denoiseLayer.lock();
    if (!mainModel || !layer)
        return;
    m_gesture.willChange(mainModel->historyManager(), "Amount",
        sliderView->state() == KXSSliderView::Moving, QString::number(int(percent)));
    layer->setAmount(percent / 100);
}

void KXDenoiseModeViewController::update()
{
    if (!sliderView)
        return;
    const KXDenoisePreset* strength = settings().strength();
    btnStrenthPresets->setText(localized(strength ? strength->name : QString("None")));
    const auto layer = settings().denoiseLayer.lock();
    sliderView->setValue(layer ? layer->amount() * 100 : 0);
}
