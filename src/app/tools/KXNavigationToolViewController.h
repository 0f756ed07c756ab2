#pragma once

#include "controls/MenuButton.h"
#include "document/KXViewController.h"

// The strip of tools beside the canvas. The tool in use is pushed; one that can't be used now, or
// whose command does nothing yet, is disabled.
class KXNavigationToolViewController : public KXViewController {
public:
    KXButton* buttonOfMode(quint64 mode) const; // that chooses the tool of this mode
    MenuButton* pluginsButton = nullptr; // missing while a host program waits for the picture

    void setMainModel(std::shared_ptr<KXDocument> model) override;
    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

protected:
    QWidget* makeView() override;
    void viewDidLoad() override;

private:
    void addPluginsButton(QLayout* rows);
    void changeMode(quint64 mode);
    void validationButton();

    std::map<quint64, KXButton*> m_buttons; // by mode
};
