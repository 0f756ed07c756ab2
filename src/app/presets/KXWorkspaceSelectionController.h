#pragma once

#include "controls/KXButton.h"
#include "document/KXViewController.h"
#include "looks/KXWorkspaceService.h"
#include "menus/KXSuperMenu.h"

// Names the workspace whose filters the active layer shows, and offers the others.
class KXWorkspaceSelectionController : public KXViewController {
public:
    KXButton* workspaceButton = nullptr;

    void setMainModel(std::shared_ptr<KXDocument> model) override;
    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

protected:
    QWidget* makeView() override;

private:
    using Workspace = KXWorkspaceService::Workspace;

    std::shared_ptr<KXLayer> activeLayer() const;
    Workspace currentWorkspace() const; // null: filters of no workspace
    void observePicture();
    void showCurrentWorkspace();

    void workspaceAction();
    std::shared_ptr<KXSuperMenu> makeMenu();
    void addWorkspaces(KXSuperMenu& menu, const QString& current);
    void addCommands(KXSuperMenu& menu, const Workspace& current);
    void selectWorkspace(const QString& identifier);
    void createNewWorkspace();
    void askToDelete(const Workspace& workspace);

    std::shared_ptr<KXSuperMenu> m_workspaceMenu;
    KXObservers m_pictureObservers;
    KXDelayedCall m_filtersDidChange;
};
