#pragma once

#include "notifications/KXObservers.h"

#include <QWidget>

class KXSOutlineView;

// Lies over the top of a list while some rows are above.
class ListShadow : public QWidget {
public:
    explicit ListShadow(KXSOutlineView* list);

protected:
    void paintEvent(QPaintEvent* event) override;
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    KXObservers m_observers;
};
