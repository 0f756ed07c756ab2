#pragma once

#include "dialogs/KXDialogs.h"

// Shows every question in a window of its own, without waiting for the answer.
class KXWidgetDialogs : public KXDialogs {
public:
    void alert(const KXAlert& alert, QWidget* window,
        std::function<void(KXAlertAnswer)> completion) override;
    void filePanel(std::shared_ptr<KXFilePanel> panel, QWidget* window,
        std::function<void(bool ok)> completion) override;
    void colorPanel(
        QColor color, QWidget* window, std::function<void(QColor)> colorDidChange) override;
    void beep() override;
};
