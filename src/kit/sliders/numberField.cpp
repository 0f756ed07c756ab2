#include "sliders/numberField.h"

#include "text/KXEditableTextField.h"

#include <QAccessible>

KXEditableTextField* typeNumber(QWidget* view, const QRect& place, double value,
    const KXNumberFormatter& formatter, std::function<void(double value)> didType)
{
    auto* field = new KXEditableTextField(view);
    field->setAlignment(Qt::AlignRight);
    field->setText(formatter.textOf(value));
    field->setGeometry(place);
    if (const QAccessibleInterface* spoken = QAccessible::queryAccessibleInterface(view))
        field->setAccessibleName(spoken->text(QAccessible::Name));

    field->shouldEndEditing
        = [formatter](const QString& text) { return text.isEmpty() || formatter.valueOf(text); };
    field->didEndEditing
        = [=, shown = field->text(), wasFocused = view->hasFocus()](const QString& text) {
              field->setFocusPolicy(Qt::NoFocus); // else Tab might lead back to this field
              field->deleteLater();
              if (wasFocused)
                  view->setFocus(Qt::OtherFocusReason);
              const auto typed = formatter.valueOf(text);
              if (typed && text != shown) // what is shown may be rounded
                  didType(*typed);
          };
    QWidget::setTabOrder(view, field);
    field->show();
    field->setEditingEnabled(true);
    return field;
}

bool endTyping(const QWidget* window)
{
    auto* field = dynamic_cast<KXEditableTextField*>(window ? window->focusWidget() : nullptr);
    return !field || field->finishEditing();
}
