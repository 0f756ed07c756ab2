#pragma once

#include "controls/KXButton.h"
#include "document/KXViewController.h"
#include "menus/KXSuperMenu.h"

// The head of the filter list: what concerns all filters of the active layer, and the panels for
// lens and perspective of photographs.
class KXAdjustHeaderViewController : public KXViewController {
public:
    void setMainModel(std::shared_ptr<KXDocument> model) override;
    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

    KXButton *btnName = nullptr, *addFiltersButton = nullptr, *lensButton = nullptr,
             *transformButton = nullptr, *restartEffectsButton = nullptr;

protected:
    QWidget* makeView() override;

private:
    void addButton(
        QLayout* columns, KXButton*& button, const char* name, qint64 mark, const char* picture);
    void btnNamePressed();
    std::shared_ptr<KXSuperMenu> makeMenu();

    void observePicture();
    void activeLayerDidChange();
    void validateButtons();

    std::shared_ptr<KXViewController> m_workspace;
    KXObservers m_pictureObservers, m_layerObservers;
    std::shared_ptr<KXSuperMenu> m_menu;
};
