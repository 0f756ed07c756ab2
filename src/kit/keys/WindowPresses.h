#pragma once

#include <QPointer>
#include <QWidget>

#include <functional>

// Hears of every press in a view's window before any view does and before the focus moves, as long
// as it lives. Who began last is asked first. Presses that an open menu takes don't count; the
// second press of a double click does.
class WindowPresses {
public:
    // Gets the view that is about to be pressed, never null. True swallows the press, and the drag
    // and the release that follow it. May end this watch.
    using Handler = std::function<bool(QWidget* pressed, Qt::MouseButton button)>;

    WindowPresses(QWidget* view, Handler handler);
    ~WindowPresses();
    WindowPresses(const WindowPresses&) = delete;
    WindowPresses& operator=(const WindowPresses&) = delete;

private:
    class Filter;
    static Filter& filter();

    QPointer<QWidget> m_view;
    Handler m_handler;
};
