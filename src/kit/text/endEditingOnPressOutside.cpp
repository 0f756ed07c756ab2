#include "text/endEditingOnPressOutside.h"

#include "keys/WindowPresses.h"
#include "text/KXEditableTextField.h"

#include <QApplication>

static QLineEdit* editedPlainField(const QWidget* page)
{
    QWidget* focused = QApplication::focusWidget();
    if (!page->isAncestorOf(focused) || dynamic_cast<KXEditableTextField*>(focused))
        return nullptr;
    return qobject_cast<QLineEdit*>(focused);
}

void endEditingOnPressOutside(QWidget* page)
{
    const auto endEditing = [page](QWidget* pressed, Qt::MouseButton) {
        QLineEdit* field = editedPlainField(page);
        if (field && field != pressed && !field->isAncestorOf(pressed))
            field->clearFocus();
        return false;
    };
    const auto presses = std::make_shared<WindowPresses>(page, endEditing);
    QObject::connect(page, &QObject::destroyed, [presses] {});
}
