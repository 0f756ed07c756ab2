#include "presets/KXSaveAsPresetViewController.h"

#include "classes/classes.h"
#include "commands/KXUIReaction.h"
#include "menus/KXAppStyleMenuItem.h"
#include "presets/KXPresetHelpers.h"
#include "resources/KXSLocalization.h"
#include "theme/theme.h"
#include "theme/uiProperties.h"
#include "views/KXAbstractBackgroundView.h"

static const bool registered = registerClass<KXSaveAsPresetViewController, KXViewController>();

static constexpr int buttonWidth = 175;

static bool hasFilters(const KXImageProcessorViewModel* picture)
{
    return picture && picture->filtersCount() > 0;
}

KXSuperMenuItem* KXSaveAsPresetViewController::menuItem(const MenuDocument& document)
{
    auto* item = KXAppStyleMenuItem::itemWithTitle(
        localized("KXCustKeySaveFiltersPreset"), [=](KXSuperMenuItem*) {
            if (const auto held = document())
                held->appState()->createNewPreset();
        });
    item->validate = [=](KXSuperMenuItem*) {
        const auto held = document();
        return held && held->appState()->canShowPanels()
            && hasFilters(held->imageProcessorWrapper().get());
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
    didChangeFiltersCount(m_imageProcessorModel.get());
}

void KXSaveAsPresetViewController::didChangeFiltersCount(KXImageProcessorViewModel* model)
{
    view();
    saveButton->setEnabled(hasFilters(model));
}

void KXSaveAsPresetViewController::createNewPreset()
{
    mainModel->reaction()->reactionMark(KXUIIdChangeModeReaction);
    KXPresetHelpers::create(m_imageProcessorModel->activeLayer(), view()->window());
}
