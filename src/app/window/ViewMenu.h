#pragma once

#include "commands/KXUIMark.h"
#include "notifications/KXObservers.h"

#include <QMenu>

// How the picture is looked at: its zoom, the comparison with the original, marks on clipped
// pixels.
class ViewMenu : public QMenu {
public:
    explicit ViewMenu(QWidget* window);

protected:
    bool eventFilter(QObject* receiver, QEvent* event) override;

private:
    QAction* addCommand(const QString& title, KXUIMark mark);
    void addClippedPixels();
    void addHeldKey(QWidget* window);
    void validate();

    std::vector<std::function<void()>> m_validations; // one for each item
    KXObservers m_observers;
};
