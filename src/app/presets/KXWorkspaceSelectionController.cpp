#include "presets/KXWorkspaceSelectionController.h"

#include "classes/classes.h"
#include "controls/DeletableMenuItem.h"
#include "document/failures.h"
#include "presets/KXPresetCreationWindow.h"
#include "resources/KXSLocalization.h"
#include "resources/pictures.h"
#include "theme/theme.h"

using Service = KXWorkspaceService;

static const bool registered = registerClass<KXWorkspaceSelectionController, KXViewController>();

static constexpr double secondsOfQuiet = 0.1; // changes of filters come in bursts

// ---- the name

QWidget* KXWorkspaceSelectionController::makeView()
{
    workspaceButton = new KXButton;
    workspaceButton->setObjectName("workspaceButton");
    workspaceButton->setFlat(true);
    workspaceButton->setCheckable(true);
    workspaceButton->setPictogram("arrow_down");
    workspaceButton->setPictogramPosition(KXButton::Right);
    workspaceButton->setFontColor(theme().secondaryText);
    workspaceButton->setToolTip(localized("Workspace: the filters that are listed"));
    QObject::connect(
        workspaceButton, &QAbstractButton::clicked, workspaceButton, [this] { workspaceAction(); });
    return workspaceButton;
}

void KXWorkspaceSelectionController::setMainModel(std::shared_ptr<KXDocument> model)
{
    KXViewController::setMainModel(model);
    observePicture();
}

std::vector<KXNotificationObserver>
KXWorkspaceSelectionController::notificationObserversForMainModel()
{
    return {
        {KXDocumentNotification::didChangeImageProcessor, mainModel, [this] { observePicture(); }}};
}

void KXWorkspaceSelectionController::observePicture()
{
    m_pictureObservers.clear();
    if (const auto processor = mainModel ? mainModel->imageProcessor() : nullptr) {
        m_pictureObservers.add(
            kKXImageProcessorActiveLayerDidChange, processor, [this] { showCurrentWorkspace(); });
        m_pictureObservers.add(kKXImageProcessorStateDidChange, processor, [this] {
            m_filtersDidChange.start(secondsOfQuiet, [this] { showCurrentWorkspace(); });
        });
    }
    showCurrentWorkspace();
}

std::shared_ptr<KXLayer> KXWorkspaceSelectionController::activeLayer() const
{
    const auto processor = mainModel ? mainModel->imageProcessor() : nullptr;
    return processor ? processor->activeLayer() : nullptr;
}

Service::Workspace KXWorkspaceSelectionController::currentWorkspace() const
{
    const auto layer = activeLayer();
    return layer ? Service::workspaceOfLayer(*layer) : nullptr;
}

static bool isOfProgram(const KXWorkspace& workspace)
{
    return Service::loadBundleWorkspaceWithIdentifier(workspace.identifier()) != nullptr;
}

static QString shownName(const KXWorkspace& workspace)
{
    return isOfProgram(workspace) ? localized(workspace.name().toUtf8()) : workspace.name();
}

void KXWorkspaceSelectionController::showCurrentWorkspace()
{
    view();
    const Workspace current = currentWorkspace();
    workspaceButton->setText(current ? shownName(*current) : localized("Custom Workspace"));
    workspaceButton->setVisible(activeLayer() != nullptr);
}

// ---- the menu

void KXWorkspaceSelectionController::workspaceAction()
{
    Service::reloadLocalWorkspaceInfos();
    m_workspaceMenu = makeMenu();
    m_workspaceMenu->closeCallback = m_guard([this] { workspaceButton->setChecked(false); });
    m_workspaceMenu->show(workspaceButton);
}

std::shared_ptr<KXSuperMenu> KXWorkspaceSelectionController::makeMenu()
{
    auto menu = KXSuperMenu::menu(applicationToolBarStyle());
    menu->settings.senderPosition = 1;
    const Workspace current = currentWorkspace();
    addWorkspaces(*menu, current ? current->identifier() : QString());
    addCommands(*menu, current);
    return menu;
}

void KXWorkspaceSelectionController::addWorkspaces(KXSuperMenu& menu, const QString& current)
{
    const auto choose
        = [this](const KXSuperMenuItem* item) { selectWorkspace(item->data().toString()); };
    const auto add = [&](KXSuperMenuItem* item, const QString& identifier, const QString& picture) {
        item->setData(identifier);
        item->setChecked(identifier == current);
        item->setIcon(properImageNamed(picture));
        menu.addItem(item);
    };
    for (const QVariantMap& info : Service::bundleWorkspaceInfos()) {
        const QString identifier = info[KXWorkspaceInfoIdKey].toString();
        const Workspace workspace = Service::loadWorkspaceWithIdentifier(identifier);
        add(KXAppStyleMenuItem::itemWithTitle(shownName(*workspace), choose), identifier,
            identifier);
        if (identifier == "empty")
            menu.addItem(KXSuperMenuItem::separatorItem());
    }
    menu.addItem(KXSuperMenuItem::separatorItem());
    for (const QVariantMap& info : Service::localWorkspaceInfos()) {
        const QString identifier = info[KXWorkspaceInfoIdKey].toString();
        const Workspace workspace = Service::loadWorkspaceWithIdentifier(identifier);
        const auto remove = [=, this](KXSuperMenuItem*) { askToDelete(workspace); };
        add(new DeletableMenuItem(workspace->name(), 21, choose, remove), identifier, "user");
    }
    if (!Service::localWorkspaceInfos().isEmpty())
        menu.addItem(KXSuperMenuItem::separatorItem());
}

void KXWorkspaceSelectionController::addCommands(KXSuperMenu& menu, const Workspace& current)
{
    menu.addItem(KXAppStyleMenuItem::itemWithTitle(localized("CURRENT WORKSPACE")));
    auto* save = KXAppStyleMenuItem::itemWithTitle(
        localized("Save As New Workspace..."), [this](KXSuperMenuItem*) { createNewWorkspace(); });
    save->setEnabled(!activeLayer()->visibleLayers().empty());
    menu.addItem(save);
    auto* setDefault
        = KXAppStyleMenuItem::itemWithTitle(localized("Set as Default"), [=](KXSuperMenuItem*) {
              Service::saveDefaultWorkspaceByIdentifier(current->identifier());
          });
    setDefault->setEnabled(current != nullptr);
    setDefault->setChecked(
        current && current->identifier() == Service::defaultWorkspaceIdentifier());
    menu.addItem(setDefault);
}

void KXWorkspaceSelectionController::selectWorkspace(const QString& identifier)
{
    const Workspace workspace = Service::loadWorkspaceWithIdentifier(identifier);
    if (const auto layer = activeLayer(); layer && workspace)
        layer->showWorkspace(workspace);
    showCurrentWorkspace();
}

// ---- those of the user

static bool hasWorkspaceName(const QString& name)
{
    const auto infos = Service::localWorkspaceInfos() + Service::bundleWorkspaceInfos();
    return std::ranges::any_of(infos, [&](const QVariantMap& info) {
        return info[KXWorkspaceInfoNameKey].toString().compare(name, Qt::CaseInsensitive) == 0;
    });
}

void KXWorkspaceSelectionController::createNewWorkspace()
{
    const Workspace current = currentWorkspace();
    const auto keep
        = [this, layer = activeLayer()](const QString& name, std::optional<bool>) -> Result<> {
        if (hasWorkspaceName(name))
            return Failure{localized("This name is already taken")};
        const Workspace workspace = Service::createWithName(name, layer->subLayers());
        if (const Result<> saved = Service::save(workspace); !saved)
            return saved;
        const auto history = layer->historyManager();
        history->setDisableHistoryRegistration(true); // the picture stays as it is
        layer->showWorkspace(workspace);
        history->setDisableHistoryRegistration(false);
        showCurrentWorkspace();
        return {};
    };
    KXPresetCreationWindow::executeForWindow(view()->window(),
        {.title = localized("New workspace name:"),
            .text = current && !isOfProgram(*current) ? current->name() : localized("Untitled"),
            .okButtonTitle = localized("Save New Workspace")},
        keep);
}

void KXWorkspaceSelectionController::askToDelete(const Workspace& workspace)
{
    const KXAlert question{
        QString("%1 '%2'?")
            .arg(localized("Are you sure you want to delete the workspace"), workspace->name()),
        {}, {localized("Delete"), localized("Cancel")}};
    QWidget* window = view()->window();
    KXDialogs::shared().alert(question, window, m_guard([=, this](KXAlertAnswer answer) {
        if (answer.button != 0)
            return;
        succeeded(Service::deleteById(workspace->identifier()),
            "The workspace could not be deleted.", window);
        showCurrentWorkspace();
    }));
}
