#pragma once

#include "notifications/KXSender.h"
#include "time/KXDelayedCall.h"

#include <QWidget>

class KXProgressWindow;
class KXSheet;

// The work that goes on in one window, which is blocked meanwhile. Each work has a sheet of its
// own, and the latest shows. Ends with the last one.
class WindowProgress : public QObject {
public:
    static WindowProgress* ofWindow(const QWidget* window); // null when the window is free
    static bool isAnyActive();

    WindowProgress(QWidget* window, bool isAnimated);
    ~WindowProgress() override;

    void add(KXProgressWindow* work);
    void remove(KXProgressWindow* work);
    const QList<KXProgressWindow*>& works() const { return m_works; } // the latest first

private:
    void end();

    const KXSender m_window; // can still be named while it ends
    QWidget* m_pile;
    KXSheet* m_sheet;
    QList<KXProgressWindow*> m_works;
    KXDelayedCall m_appearance;
};
