#include "sheets/WindowProgress.h"

#include "animation/alpha.h"
#include "notifications/KXNotification.h"
#include "sheets/KXProgress.h"
#include "sheets/KXSheet.h"

#include <QVBoxLayout>

static const double secondsUntilSeen = 0.2, secondsToAppear = 0.15;

static QList<WindowProgress*> active;

WindowProgress* WindowProgress::ofWindow(const QWidget* window)
{
    const auto found = std::ranges::find_if(active, [window](const auto* progress) {
        return window && progress->parent() == window->window();
    });
    return found == active.end() ? nullptr : *found;
}

bool WindowProgress::isAnyActive() { return !active.isEmpty(); }

WindowProgress::WindowProgress(QWidget* window, bool isAnimated)
    : QObject(window->window())
    , m_window(window->window())
    , m_pile(new QWidget)
    , m_sheet(new KXSheet(window, m_pile))
{
    (new QVBoxLayout(m_pile))->setContentsMargins({});
    active << this;
    m_sheet->begin();
    setAlpha(m_sheet, 0); // an invisible sheet takes clicks and keys already
    m_appearance.start(
        secondsUntilSeen, [=, this] { fadeTo(m_sheet, 1, isAnimated ? secondsToAppear : 0); });
}

// When the window ends before its work, this posts the end for those who wait for it.
WindowProgress::~WindowProgress()
{
    if (active.removeOne(this))
        callLater(0,
            [window = m_window] { postNotificationName(KXProgressEndProgressForWindow, window); });
}

void WindowProgress::add(KXProgressWindow* work)
{
    if (!m_works.isEmpty())
        m_works.first()->hide();
    m_works.prepend(work);
    m_pile->layout()->addWidget(work);
    work->show();
    work->setFocus(); // for its keys
}

void WindowProgress::remove(KXProgressWindow* work)
{
    m_works.removeOne(work);
    if (m_works.isEmpty())
        return end();
    work->hide();
    work->deleteLater();
    m_works.first()->show();
    m_works.first()->setFocus();
}

void WindowProgress::end()
{
    active.removeOne(this);
    m_appearance.cancel();
    deleteLater();
    m_sheet->end();
    postNotificationName(KXProgressEndProgressForWindow, m_window); // the window is free by now
}
