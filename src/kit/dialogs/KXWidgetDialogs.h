#pragma once

#include "dialogs/FileThumbnails.h"
#include "dialogs/KXDialogs.h"

// Shows every question in a window of its own, without waiting for the answer.
class KXWidgetDialogs : public KXDialogs {
public:
    explicit KXWidgetDialogs(ThumbnailReader reader = {}); // for the file panel

    void alert(const KXAlert& alert, QWidget* window,
        std::function<void(KXAlertAnswer)> completion) override;
    void filePanel(std::shared_ptr<KXFilePanel> panel, QWidget* window,
        std::function<void(bool ok)> completion) override;
    std::shared_ptr<void> colorPanel(
        QColor color, QWidget* window, std::function<void(QColor)> colorDidChange) override;
    void beep() override;

private:
    const ThumbnailReader m_thumbnailReader;
};
