#pragma once

#include "canvas/KXHistogramView.h"
#include "controls/KXButton.h"
#include "document/KXViewController.h"

// The histogram of the finished picture, and beside it the buttons that mark on the canvas what is
// clipped to black or to white. They show under the mouse, while on, and for the keyboard.
class KXHistogramViewController : public KXViewController {
public:
    void setMainModel(std::shared_ptr<KXDocument> model) override;
    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

    void setHistogramEnabled(bool isEnabled); // true at first

    KXHistogramView* histogramView = nullptr;
    KXButton *shadowsClipButton = nullptr, *highlightsClipButton = nullptr;

protected:
    QWidget* makeView() override;
    void viewDidLoad() override;

private:
    void addClipButton(QLayout* columns, KXButton*& button, const char* name);
    void thumbnailDidChange();
    void validateClippingButtons();
    void mouseDidCross(bool isEntering);

    bool m_isHistogramEnabled = true;
    bool m_isMouseInside = false;
};
