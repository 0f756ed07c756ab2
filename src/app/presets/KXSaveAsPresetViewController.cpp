#include "presets/KXSaveAsPresetViewController.h"

#include "classes/classes.h"
#include "commands/KXUIReaction.h"
#include "defaults/KXUserDefaults.h"
#include "presets/KXPresetCreationWindow.h"
#include "processor/KXPresetHelpers.h"
#include "reports/events.h"
#include "resources/KXSLocalization.h"
#include "theme/theme.h"
#include "theme/uiProperties.h"
#include "views/KXAbstractBackgroundView.h"

static const bool registered = registerClass<KXSaveAsPresetViewController, KXViewController>();

static constexpr int buttonWidth = 175;

// Of the development of a photograph, a look keeps only what camera files have.
static bool canSaveLook(const KXImageProcessorViewModel* picture)
{
    return picture && std::ranges::any_of(picture->visibleLayers(), [&](const auto& filter) {
        return !filter->kind().isDevelopment || picture->activeLayer()->isRaw();
    });
}

KXSuperMenuItem* KXSaveAsPresetViewController::menuItem(const MenuDocument& document)
{
    auto* item = KXSuperMenuItem::itemWithTitle(
        localized("KXCustKeySaveFiltersPreset"), [=](KXSuperMenuItem*) {
            if (const auto held = document())
                held->appState()->createNewPreset();
        });
    item->validate = [=](KXSuperMenuItem*) {
        const auto held = document();
        return held && held->appState()->canShowPanels()
            && canSaveLook(held->imageProcessorWrapper().get());
    };
    return item;
}

QWidget* KXSaveAsPresetViewController::makeView()
{
    auto* view = new KXAbstractBackgroundView;
    view->setBackgroundColor(
        uiPropertiesColorForKey("KXSaveAsPresetViewControllerBackgroundColorKey"));
    auto* columns = new QHBoxLayout(view);
    columns->setContentsMargins(theme().margin, theme().spacing, theme().margin, theme().spacing);
    columns->addStretch();
    addOutlet(columns, saveButton, "saveButton");
    columns->addStretch();
    saveButton->setText(localized("KXCustKeySaveFiltersPreset"));
    saveButton->setFixedWidth(buttonWidth);
    QObject::connect(
        saveButton, &QAbstractButton::clicked, saveButton, [this] { createNewPreset(); });
    return view;
}

void KXSaveAsPresetViewController::setMainModel(std::shared_ptr<KXDocument> model)
{
    KXViewController::setMainModel(model);
    observePicture();
}

std::vector<KXNotificationObserver>
KXSaveAsPresetViewController::notificationObserversForMainModel()
{
    return {
        {KXDocumentNotification::didChangeImageProcessorWrapper, mainModel,
            [this] { observePicture(); }},
        {kKXToolbarCreateNewPresetNotification, mainModel->appState(),
            [this] { createNewPreset(); }},
    };
}

void KXSaveAsPresetViewController::observePicture()
{
    if (m_imageProcessorModel)
        m_imageProcessorModel->removeObserver(this);
    m_imageProcessorModel = mainModel ? mainModel->imageProcessorWrapper() : nullptr;
    if (m_imageProcessorModel)
        m_imageProcessorModel->addObserver(this);
    validateButton();
}

void KXSaveAsPresetViewController::validateButton()
{
    view();
    saveButton->setEnabled(canSaveLook(m_imageProcessorModel.get()));
}

static constexpr char savesProfileKey[] = "KXPresetShouldSaveDCPFlagKey";

// Asks for a name, over this window, and keeps the filters of the layer as a look of the user.
static void createLook(const std::shared_ptr<KXLayer>& layer, QWidget* window)
{
    KXPresetCreationWindow::Question question{.title = localized("KXCustKeyNewPresetName"),
        .text = localized("Untitled"),
        .okButtonTitle = localized("KXCustKeyCreateNewPreset")};
    if (layer->isRaw() && !layer->hasVeltrixDefaultDCP())
        question.savesDCP = KXUserDefaults::standardUserDefaults().boolForKey(savesProfileKey);

    const auto keep = [=](const QString& name, std::optional<bool> savesDCP) {
        KXEditImageScreenAction::presetCreation().fire();
        QVariantMap options;
        if (savesDCP) {
            KXUserDefaults::standardUserDefaults().setObject(*savesDCP, savesProfileKey);
            options[kKXSerializationOptionsSaveDCPKey] = *savesDCP;
        }
        return KXPresetHelpers::createPresetWithName(name, layer, options);
    };
    KXPresetCreationWindow::executeForWindow(window, question, keep);
}

void KXSaveAsPresetViewController::createNewPreset()
{
    KXUIReaction(*mainModel).reactionMark(KXUIIdChangeModeReaction);
    createLook(m_imageProcessorModel->activeLayer(), view()->window());
}
