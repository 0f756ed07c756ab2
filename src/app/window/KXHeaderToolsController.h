#pragma once

#include "controls/KXButton.h"
#include "document/KXViewController.h"

class QLabel;

// The head of the side panel: shows and hides the histogram, the layers and the data of the
// picture, and tells how large and how deep that is.
class KXHeaderToolsController : public KXViewController {
public:
    void setMainModel(std::shared_ptr<KXDocument> model) override;
    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

    KXButton *histogramButton = nullptr, *layersButton = nullptr, *infoButton = nullptr;
    QLabel *sizeLabel = nullptr, *bitsLabel = nullptr;

protected:
    QWidget* makeView() override;

private:
    void addButton(QLayout* columns, KXButton*& button, const char* name, const char* picture,
        const char* title, std::function<void(KXAppStateService&)> toggle);
    void updateButtonState();
    void updateLabels();
};
