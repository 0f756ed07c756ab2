#pragma once

#include <QLineEdit>

#include <functional>

// Follows the text fields of a page. Return and Escape end the editing.
class TextFieldEvents : public QObject {
public:
    using QObject::QObject;

    std::function<void(QLineEdit*)> didChange; // while typing, and again after Return
    std::function<void(QLineEdit*)> didEndEditing;
    void follow(QLineEdit* field);

protected:
    bool eventFilter(QObject* field, QEvent* event) override;

private:
    void finishEditing(QLineEdit* field);
};
