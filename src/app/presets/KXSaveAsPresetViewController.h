#pragma once

#include "commands/commandItems.h"
#include "controls/KXButton.h"
#include "document/KXImageProcessorViewModel.h"
#include "document/KXViewController.h"

// The button below the filters that keeps them as a look, and the command of the same name.
class KXSaveAsPresetViewController : public KXViewController, public KXImageProcessorObserver {
public:
    static KXSuperMenuItem* menuItem(const MenuDocument& document);

    KXButton* saveButton = nullptr;

    void setMainModel(std::shared_ptr<KXDocument> model) override;
    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;
    void didChangeFiltersCount(KXImageProcessorViewModel*) override { validateButton(); }
    void didChangeActiveLayer(KXImageProcessorViewModel*) override { validateButton(); }

protected:
    QWidget* makeView() override;

private:
    void observePicture();
    void validateButton();
    void createNewPreset();

    std::shared_ptr<KXImageProcessorViewModel> m_imageProcessorModel;
};
