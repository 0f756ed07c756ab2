#pragma once

#include "controls/KXButton.h"
#include "document/KXViewController.h"
#include "editors/HistoryGesture.h"
#include "menus/KXSuperMenu.h"

class KXSingleSliderPopoverController;

// The head of the layer list: adds and deletes layers, and mixes the active one.
class KXLayersListHeaderController : public KXViewController {
public:
    void setMainModel(std::shared_ptr<KXDocument> model) override;
    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

    KXButton *layerButton = nullptr, *addLayerButton = nullptr, *deleteLayerButton = nullptr,
             *blendModeButton = nullptr, *opacityButton = nullptr, *listButton = nullptr;

protected:
    QWidget* makeView() override;

private:
    KXButton* addButton(QLayout* columns, KXButton*& button, const char* name, const char* title,
        void (KXLayersListHeaderController::*action)());
    void showMenu(KXButton* button, const std::shared_ptr<KXSuperMenu>& menu);

    void onAddLayer();
    void onDeleteLayer();
    void opacityButtonPressed();
    void blendModeAction();
    void listButtonPressed();
    void layerButtonPressed();

    std::shared_ptr<KXLayer> activeLayer() const; // or null
    void observePicture();
    void validateActiveLayer();
    void validateButtons();
    void showMix();

    KXObservers m_pictureObservers, m_layerObservers;
    HistoryGesture m_opacityGesture;
    std::weak_ptr<KXSingleSliderPopoverController> m_opacitySlider; // while it is open
};
