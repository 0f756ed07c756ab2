#include "canvas/KXNavigationToolViewController.h"

#include "classes/classes.h"
#include "commands/KXUIValidator.h"
#include "document/RWCommon.h"
#include "hosts/KXSPluginModeManager.h"
#include "layers/KXLayer.h"
#include "plugins/pluginsMenu.h"
#include "resources/KXSLocalization.h"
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
    const struct {
        KXButton*& button;
        const char *name, *picture;
        KXMode mode;
        KXUIMark mark;
    } tools[] = {
        {handButton, "handButton", "hand", KXModeHand, KXUIIdNotFound},
        {brushButton, "brushButton", "btn_brush", KXModeBrush, KXUIIdSelectBrush},
        {gradientButton, "gradientButton", "gradient_mask", KXModeGradient, KXUIIdSelectGradient},
        {radialButton, "radialButton", "radial_mask", KXModeRadial, KXUIIdSelectRadial},
        {cloneButton, "cloneButton", "clone_icon", KXModeClone, KXUIIdSelectClone},
        {eraseButton, "eraseButton", "erase_icon", KXModeErase, KXUIIdSelectErase},
        {transformButton, "transformButton", "transform_icon", KXModeTransform,
            KXUIIdSelectTransform},
        {denoiseButton, "denoiseButton", "denoise_icon", KXModeDenoise, KXUIIdSelectDenoise},
        {cropButton, "cropButton", "crop_icon", KXModeCrop, KXUIIdCrop},
    };
    auto* view = new KXAbstractBackgroundView;
    view->setBackgroundColor(theme().panel);
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins(6, 8, 6, 8);
    rows->setSpacing(4);
    for (const auto& [button, name, picture, mode, mark] : tools) {
        addOutlet(rows, button, name);
        button->tag = mode;
        button->setCheckable(true);
        shapeButton(*button, picture);
        button->setToolTip(KXUIValidator().toolTipMark(mark));
        QObject::connect(button, &QAbstractButton::clicked, button,
            [this, pressed = button] { changeMode(pressed); });
        m_tools.push_back({button, mark});
    }
    handButton->setToolTip(localized("Hand"));
    if (RWCommon::pluginsMenuAvailable()) {
        rows->addSpacing(8);
        addPluginsButton(rows);
    }
    rows->addStretch();
    return view;
}

void KXNavigationToolViewController::addPluginsButton(QLayout* rows)
{
    addOutlet(rows, pluginsButton, "pluginsButton");
    shapeButton(*pluginsButton, "plugins_icon");
    pluginsButton->setToolTip(localized("Plug-ins"));
    pluginsButton->makeMenu
        = [this] { return pluginsMenu([document = mainModel] { return document.lock(); }); };
}

void KXNavigationToolViewController::viewDidLoad()
{
    cropButton->setHidden(KXSPluginModeManager::sharedManager().needsSameSize());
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
        {kKXImageLayerEnableStateDidChange, {}, validate}, // one that is off isn't transformed
    };
}

void KXNavigationToolViewController::changeMode(KXButton* sender)
{
    sender->setChecked(!sender->isChecked()); // back: the mode alone decides
    if (!mainModel || mainModel->appState()->isCurrentMode({KXModeTransit}))
        return;
    validationButton();
    if (sender->isEnabled())
        mainModel->appState()->transitStartWithRelease(quint64(sender->tag));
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
    for (const auto& [button, mark] : m_tools) {
        button->setEnabled(
            isPictureShown && (button == handButton || mainModel->validator()->enabledMark(mark)));
        if (!isEffect)
            button->setChecked(state && state->isCurrentMode({quint64(button->tag)}));
    }
}
