#pragma once

#include <QKeyEvent>

#include <functional>

// Return and Escape in a dialog that is no window of its own, where no control takes them.
class DialogKeys : public QObject {
public:
    DialogKeys(QWidget* dialog, std::function<void()> accept, std::function<void()> cancel)
        : QObject(dialog)
        , m_accept(std::move(accept))
        , m_cancel(std::move(cancel))
    {
        dialog->installEventFilter(this);
    }

    bool eventFilter(QObject*, QEvent* event) override
    {
        if (event->type() != QEvent::KeyPress)
            return false;
        const auto* press = static_cast<QKeyEvent*>(event);
        const bool isReturn = press->key() == Qt::Key_Return || press->key() == Qt::Key_Enter;
        if (press->isAutoRepeat() || (!isReturn && press->key() != Qt::Key_Escape))
            return false;
        isReturn ? m_accept() : m_cancel();
        return true;
    }

private:
    const std::function<void()> m_accept, m_cancel;
};
