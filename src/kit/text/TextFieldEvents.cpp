#include "text/TextFieldEvents.h"

#include "time/KXDelayedCall.h"

#include <QKeyEvent>
#include <QPointer>

void TextFieldEvents::follow(QLineEdit* field)
{
    field->installEventFilter(this);
    connect(field, &QLineEdit::textEdited, this, [=, this] { didChange(field); });
}

bool TextFieldEvents::eventFilter(QObject* object, QEvent* event)
{
    auto* field = qobject_cast<QLineEdit*>(object);
    if (!field) // the field is being destroyed
        return false;
    if (event->type() == QEvent::KeyPress) {
        const int key = static_cast<QKeyEvent*>(event)->key();
        const bool isEnd = key == Qt::Key_Return || key == Qt::Key_Enter || key == Qt::Key_Escape;
        if (isEnd) // the key must not press the default button or close the window
            finishEditing(field);
        return isEnd;
    }

    if (event->type() != QEvent::FocusIn && event->type() != QEvent::FocusOut)
        return false;
    const Qt::FocusReason reason = static_cast<QFocusEvent*>(event)->reason();
    if (reason == Qt::PopupFocusReason || reason == Qt::ActiveWindowFocusReason)
        return false; // the editing goes on
    if (event->type() == QEvent::FocusOut)
        didEndEditing(field);
    else // later, when the press that led here has placed the caret
        callLater(0, [field = QPointer(field)] {
            if (field && field->hasFocus() && !field->isModified())
                field->selectAll();
        });
    return false;
}

void TextFieldEvents::finishEditing(QLineEdit* field)
{
    callLater(0, [this, page = QPointer(this), field = QPointer(field)] {
        if (!page || !field)
            return;
        field->clearFocus();
        field->deselect();
        didChange(field);
    });
}
