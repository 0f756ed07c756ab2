#include "keys/WindowPresses.h"

#include <QApplication>
#include <QMouseEvent>
#include <QWindow>

// One for all watches, so that one that begins during a press doesn't disturb the others.
class WindowPresses::Filter : public QObject {
public:
    Filter() { qApp->installEventFilter(this); }

    QList<WindowPresses*> watches; // who began last is first

    bool eventFilter(QObject* receiver, QEvent* event) override
    {
        if (!receiver->isWindowType() || !swallows(receiver, event))
            return false;
        event->accept(); // else Qt would repeat the press of a pen as one of the mouse
        return true;
    }

private:
    bool swallows(const QObject* window, const QEvent* event)
    {
        if (!event->isSinglePointEvent())
            return false;
        const auto* point = static_cast<const QSinglePointEvent*>(event);
        switch (event->type()) {
        case QEvent::MouseButtonPress:
        case QEvent::TabletPress:
            m_swallowed.setFlag(point->button(), isTaken(window, *point));
            return m_swallowed & point->button();
        case QEvent::MouseButtonDblClick: // follows the press that it belongs to
            return m_swallowed & point->button();
        case QEvent::MouseButtonRelease:
        case QEvent::TabletRelease: {
            const bool wasSwallowed = m_swallowed & point->button();
            m_swallowed.setFlag(point->button(), false);
            return wasSwallowed;
        }
        case QEvent::MouseMove:
        case QEvent::TabletMove:
            return m_swallowed & point->buttons();
        default:
            return false;
        }
    }

    bool isTaken(const QObject* pressedWindow, const QSinglePointEvent& press) const
    {
        if (QApplication::activePopupWidget())
            return false;

        const auto asked = watches; // a copy: handlers begin and end watches
        return std::ranges::any_of(asked, [&](WindowPresses* watch) {
            if (!watches.contains(watch) || !watch->m_view)
                return false;
            QWidget* window = watch->m_view->window();
            if (window->windowHandle() != pressedWindow)
                return false;
            QWidget* pressed = window->childAt(press.position().toPoint());
            const Handler handler = watch->m_handler;
            return handler(pressed ? pressed : window, press.button());
        });
    }

    Qt::MouseButtons m_swallowed; // until they are released
};

WindowPresses::Filter& WindowPresses::filter()
{
    static Filter shared;
    return shared;
}

WindowPresses::WindowPresses(QWidget* view, Handler handler)
    : m_view(view)
    , m_handler(std::move(handler))
{
    filter().watches.prepend(this);
}

WindowPresses::~WindowPresses() { filter().watches.removeOne(this); }
