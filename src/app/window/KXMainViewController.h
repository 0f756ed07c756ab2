#pragma once

#include "controllers/KXContainer.h"
#include "document/KXViewController.h"

class CanvasBar;

// What fills the window: the picture with its tools, or the start screen while there is none.
class KXMainViewController : public KXViewController {
public:
    KXContainer* previewContainer = nullptr;

    void setMainModel(std::shared_ptr<KXDocument> model) override;
    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

protected:
    QWidget* makeView() override;

private:
    void openImageShow(bool isShown);
    QWidget* panel(const char* protocol);

    std::shared_ptr<KXViewController> m_openImageHandler; // the start screen, only while shown
    std::vector<std::shared_ptr<KXViewController>> m_panels;
    CanvasBar* m_canvasBar = nullptr;
};
