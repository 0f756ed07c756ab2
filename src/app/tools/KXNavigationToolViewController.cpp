#include "tools/KXNavigationToolViewController.h"

#include "classes/classes.h"
#include "commands/KXUIValidator.h"
#include "document/RWCommon.h"
#include "hosts/KXSPluginModeManager.h"
#include "layers/KXLayer.h"
#include "plugins/pluginsMenu.h"
#include "resources/KXSLocalization.h"
#include "tables/ToolKind.h"
#include "theme/theme.h"
#include "views/KXAbstractBackgroundView.h"

static const bool registered = registerClass<KXNavigationToolViewController, KXViewController>();

// The panels of lens and perspective are closed first.
static bool canChooseTool(const KXAppStateService& state)
{
    return belongsTo(state.currentMode(),
        ModeFamily::Hand | ModeFamily::Mask | ModeFamily::Tool | ModeFamily::Effect);
}

static void shapeButton(KXButton& button, const char* picture)
{
    button.setPictogram(picture);
    button.setIconSize({20, 20});
    button.setFixedSize(32, 32);
}

QWidget* KXNavigationToolViewController::makeView()
{
    auto* view = new KXAbstractBackgroundView;
    view->setBackgroundColor(theme().panel);
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins(6, 8, 6, 8);
    rows->setSpacing(4);
    for (const ToolKind* tool : toolsWithButton()) {
        KXButton* button = nullptr;
        addOutlet(rows, button, tool->command.title);
        button->setCheckable(true);
        shapeButton(*button, tool->picture);
        QObject::connect(button, &QAbstractButton::clicked, button,
            [this, mode = tool->mode] { changeMode(mode); });
        m_buttons[tool->mode] = button;
    }
    if (RWCommon::pluginsMenuAvailable()) {
        rows->addSpacing(8);
        addPluginsButton(rows);
    }
    rows->addStretch();
    return view;
}

KXButton* KXNavigationToolViewController::buttonOfMode(quint64 mode) const
{
    return m_buttons.at(mode);
}

void KXNavigationToolViewController::addPluginsButton(QLayout* rows)
{
    addOutlet(rows, pluginsButton, "pluginsButton");
    shapeButton(*pluginsButton, "plugins_icon");
    pluginsButton->setToolTip(localized("Plugins"));
    pluginsButton->makeMenu
        = [this] { return pluginsMenu([document = mainModel] { return document.lock(); }); };
}

void KXNavigationToolViewController::viewDidLoad()
{
    buttonOfMode(KXModeCrop)->setHidden(KXSPluginModeManager::sharedManager().needsSameSize());
    validationButton();
}

void KXNavigationToolViewController::setMainModel(std::shared_ptr<KXDocument> model)
{
    KXViewController::setMainModel(std::move(model));
    validationButton();
}

std::vector<KXNotificationObserver>
KXNavigationToolViewController::notificationObserversForMainModel()
{
    const auto validate = [this] { validationButton(); };
    return {
        {kKXTransitEndNotification, mainModel->appState(), validate},
        {kKXImageProcessorActiveLayerDidChange, {}, validate}, // not each layer has a mask
        {kKXImageProcessorLayersListDidChange, {}, validate}, // some tools need room for one
        {kKXImageLayerEnableStateDidChange, {}, validate}, // one that is off isn't transformed
    };
}

void KXNavigationToolViewController::changeMode(quint64 mode)
{
    KXButton* button = buttonOfMode(mode);
    button->setChecked(!button->isChecked()); // back: the mode alone decides
    if (!mainModel || mainModel->appState()->isCurrentMode({KXModeTransit}))
        return;
    validationButton();
    if (button->isEnabled())
        mainModel->appState()->transitStartWithRelease(mode);
}

static QString toolTipOf(const Command& command, const KXUIValidator& validator)
{
    if (command.mark == KXUIIdNotFound)
        return localized(command.title);
    const QString toolTip = validator.toolTipMark(command.mark);
    const QString hint = validator.hintMark(command.mark);
    return hint.isEmpty() ? toolTip : toolTip + '\n' + hint;
}

void KXNavigationToolViewController::validationButton()
{
    if (!isViewLoaded())
        return;
    const auto state = mainModel ? mainModel->appState() : nullptr;
    const bool isPictureShown = state && canChooseTool(*state);
    if (pluginsButton)
        pluginsButton->setEnabled(isPictureShown);
    const bool isEffect // its mode goes on top of the tool
        = state && belongsTo(state->toMode(), ModeFamily::Effect);
    const KXUIValidator validator = state ? KXUIValidator(*mainModel) : KXUIValidator();
    for (const auto& [mode, button] : m_buttons) {
        const Command& command = toolOfMode(mode).command;
        button->setToolTip(toolTipOf(command, validator));
        button->setEnabled(isPictureShown
            && (command.mark == KXUIIdNotFound || validator.enabledMark(command.mark)));
        if (!isEffect)
            button->setChecked(state && state->isCurrentMode({mode}));
    }
}
