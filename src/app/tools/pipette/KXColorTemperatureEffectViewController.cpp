#include "tools/pipette/KXColorTemperatureEffectViewController.h"

#include "commands/KXUIValidator.h"
#include "editors/KXFiltersVCFactory.h"
#include "menus/KXAppStyleMenuItem.h"
#include "resources/KXSLocalization.h"
#include "tables/KXUIMark.h"
#include "theme/theme.h"
#include "tools/pipette/WhiteBalancePick.h"

static const bool registered
    = KXFiltersVCFactory::registerFilterVC<KXColorTemperatureEffectViewController>(
        {"VQRLWhiteBalanceEffect", "VQRLRawWhiteBalanceEffect"});

QWidget* KXColorTemperatureEffectViewController::makeView()
{
    auto* view = new QWidget;
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins(theme().margin, 0, theme().margin, 0);
    rows->setSpacing(2);
    auto* buttons = new QHBoxLayout;
    rows->addLayout(buttons);
    addOutlet(buttons, collectionButton, "collectionButton");
    collectionButton->setToolTip(localized("Light of the Photograph"));
    collectionButton->makeMenu = [this] { return makeCollectionMenu(); };
    buttons->addStretch();
    addOperationButton(buttons, "Pick Gray", "picker_cursor");
    operationButton->setToolTip(KXUIValidator().toolTipMark(KXUIIdWhiteBalancePipette));
    rows->addSpacing(theme().spacing);
    addContainer(rows, "Temperature");
    addContainer(rows, "Tint");
    return view;
}

quint64 KXColorTemperatureEffectViewController::modeForEffect() const { return KXModePipette; }

std::shared_ptr<KXFilterSettings> KXColorTemperatureEffectViewController::effectSettings()
{
    return std::make_shared<WhiteBalancePick>();
}

// ---- presets

std::shared_ptr<KXSuperMenu> KXColorTemperatureEffectViewController::makeCollectionMenu()
{
    auto menu = KXSuperMenu::menu(applicationStyle());
    menu->settings.senderPosition = 1;
    const auto effect = viewModel->effect();
    const auto selected = effect->matchingPreset();
    for (const auto& preset : effect->presets()) {
        if (preset->name == "separator") {
            menu->addItem(KXSuperMenuItem::separatorItem());
            continue;
        }
        auto* item = KXAppStyleMenuItem::itemWithTitle(localized(preset->name),
            m_guard([this, preset](KXSuperMenuItem*) { collectionSelected(preset); }));
        item->setCheckable(true);
        item->setChecked(preset == selected);
        menu->addItem(item);
    }
    return menu;
}

void KXColorTemperatureEffectViewController::collectionSelected(
    const std::shared_ptr<const KXEffectPreset>& preset)
{
    const auto effect = viewModel ? viewModel->effect() : nullptr;
    if (!effect || effect->matchingPreset() == preset)
        return;
    if (const auto history = effect->historyManager())
        history->registerHistoryWithActionName("White Balance: " + preset->name);
    effect->activatePreset(preset);
}

void KXColorTemperatureEffectViewController::updateUI()
{
    const auto effect = viewModel ? viewModel->effect() : nullptr;
    const auto preset = effect ? effect->matchingPreset() : nullptr;
    collectionButton->setText(localized(preset ? preset->name : "Custom"));
    for (const char* value : {"Temperature", "Tint"})
        if (KXSSliderView* slider = sliderOf(value)) // the photograph's own light is worth knowing
            slider->setHideValueWhenDefault(false);
}
