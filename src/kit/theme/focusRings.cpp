#include "theme/focusRings.h"

#include <QApplication>

namespace {

class PressFilter : public QObject {
public:
    using QObject::QObject;

    bool eventFilter(QObject* receiver, QEvent* event) override
    {
        // What isn't spontaneous is a key that works like a click.
        if (event->type() != QEvent::MouseButtonPress || !event->spontaneous()
            || !receiver->isWidgetType())
            return false;
        QWidget* window = static_cast<QWidget*>(receiver)->window();
        if (!window->testAttribute(Qt::WA_KeyboardFocusChange))
            return false;
        window->setAttribute(Qt::WA_KeyboardFocusChange, false);
        if (QWidget* focused = window->focusWidget())
            focused->update();
        return false;
    }
};

} // namespace

void hideFocusRingsWhenPressed() { qApp->installEventFilter(new PressFilter(qApp)); }
