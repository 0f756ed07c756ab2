#include "tools/masks/MaskStrip.h"

#include "commands/KXUIReaction.h"
#include "commands/KXUIValidator.h"
#include "menus/styles.h"
#include "popovers/KXSuperPopoverController.h"
#include "resources/KXSLocalization.h"
#include "theme/theme.h"
#include "tools/masks/KXBrushSettings.h"
#include "tools/masks/KXBrushToolSelectionController.h"
#include "tools/masks/KXMaskFunctionsController.h"

MaskStrip::MaskStrip(KXMode mode, const char* toolName)
    : m_mode(mode)
    , m_toolName(toolName)
{
}

MaskStrip::~MaskStrip() = default;

// ---- the view

void MaskStrip::addControls(QHBoxLayout* row)
{
    addButton(row, toolButton, "toolButton", localized("Mask Tool"), [this] { openToolMenu(); });
    toolButton->setText(localized(m_toolName));
    toolButton->setPictogram("arrow_down");
    toolButton->setPictogramPosition(KXButton::Right);
    addToolControls(row);

    QHBoxLayout* mask = addGroup(row);
    addCommandButton(mask, showMaskButton, "showMaskButton",
        KXUIValidator().toolTipMark(KXUIIdMaskShow), KXUIIdMaskShow);
    showMaskButton->setPictogram("show_mask");
    addButton(
        mask, maskFunctionsButton, "maskFunctionsButton", localized("Density and Feather"), [this] {
            openPopover(maskFunctionsButton, std::make_shared<KXMaskFunctionsController>());
        });
    maskFunctionsButton->setPictogram("mask_functions");
    addCommandButton(mask, maskButton, "maskButton", localized("Mask"), KXUIIdMaskSubbarMenu);
    maskButton->setPictogram("mask_menu");

    showSettings();
}

void MaskStrip::addCommandButton(
    QHBoxLayout* group, KXButton*& button, const char* name, const QString& toolTip, KXUIMark mark)
{
    const auto send = [this, &button, mark] {
        KXUIReaction(*mainModel).reactionMark(mark, QVariant::fromValue<QWidget*>(button));
    };
    m_commandButtons.push_back({addButton(group, button, name, toolTip, send), mark});
}

// ---- menus and popovers

void MaskStrip::openToolMenu()
{
    const auto menu
        = KXBrushToolSelectionController::selectionControllerWithMainModel(mainModel.lock());
    menu->closeCallback = m_guard([this] { toolButton->setChecked(false); });
    menu->show(toolButton);
}

void MaskStrip::openPopover(KXButton* button, const std::shared_ptr<KXViewController>& content)
{
    constexpr int below = 8;
    content->setMainModel(mainModel.lock());
    m_popover = std::make_unique<KXSuperPopoverController>(content, view()->window());
    m_popover->settings = popoverWithApplicationStyleSettings();
    m_popover->closeCallback = m_guard([button] { button->setChecked(false); });
    m_popover->presentPopoverFromRect(button->rect(), button, below);
}

// ---- settings

std::vector<KXNotificationObserver> MaskStrip::notificationObserversForMainModel()
{
    const auto show = [this] {
        if (isViewLoaded())
            showSettings();
    };
    const auto state = mainModel->appState();
    return {
        {kKXTransitEndNotification, state, show},
        {kKXBrushSettingsShowMaskDidChangeNotification, state->settings<KXBrushSettings>(), show},
    };
}

void MaskStrip::showSettings()
{
    for (const auto& [button, mark] : m_commandButtons)
        button->setEnabled(KXUIValidator(*mainModel).enabledMark(mark, {}, m_mode));
    showMaskButton->setChecked(mainModel->appState()->settings<KXBrushSettings>()->showMask());
}
