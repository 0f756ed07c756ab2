#pragma once

#include "commands/KXUIMark.h"
#include "controls/MenuButton.h"
#include "document/KXViewController.h"

// The strip of tools beside the canvas. The tool in use is pushed; one that can't be used now, or
// whose command does nothing yet, is disabled.
class KXNavigationToolViewController : public KXViewController {
public:
    // The tag of each is the mode that it starts.
    KXButton *handButton = nullptr, *brushButton = nullptr, *gradientButton = nullptr,
             *radialButton = nullptr, *cloneButton = nullptr, *eraseButton = nullptr,
             *transformButton = nullptr, *denoiseButton = nullptr, *cropButton = nullptr;
    MenuButton* pluginsButton = nullptr; // missing while a host program waits for the picture

    void setMainModel(std::shared_ptr<KXDocument> model) override;
    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

protected:
    QWidget* makeView() override;
    void viewDidLoad() override;

private:
    void addPluginsButton(QLayout* rows);
    void changeMode(KXButton* sender);
    void validationButton();

    struct Tool {
        KXButton* button;
        KXUIMark mark; // of the command that starts it; the hand has none
    };
    std::vector<Tool> m_tools;
};
