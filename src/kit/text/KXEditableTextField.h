#pragma once

#include "keys/WindowPresses.h"

#include <QLineEdit>

#include <memory>

// A text that can be changed in its place. A click or Tab begins editing; Return, Tab and a press
// elsewhere end it. Escape brings the old text back.
class KXEditableTextField : public QLineEdit {
public:
    explicit KXEditableTextField(QWidget* parent = nullptr);

    // At rest like a label: it leaves clicks to the view behind, and a double click begins editing.
    void setDoubleClickToEdit(bool isOn);

    void setEditingEnabled(bool isEditing); // begins with all text selected, or ends in any case
    bool isEditing() const { return m_presses != nullptr; }
    bool finishEditing(); // false: the text was refused and stays in editing, marked

    std::function<bool(const QString& text)>
        shouldEndEditing; // not asked when the old text is back
    std::function<void(const QString& text)> didEndEditing; // once at the end of each editing
    QPointer<QWidget> nextKeyView; // where Tab leads, otherwise to the next view

protected:
    bool event(QEvent* event) override;
    bool eventFilter(QObject* receiver, QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    bool focusNextPrevChild(bool isNext) override;

private:
    bool isLabel() const { return m_isDoubleClickToEdit && !isEditing(); }
    void begin();
    bool isTextAccepted();
    void setRefused(bool isRefused);
    void endWithOldText();
    void end();
    void reportEnd();
    void paintLabel();

    std::unique_ptr<WindowPresses> m_presses; // while editing
    QString m_oldText;
    bool m_isDoubleClickToEdit = false;
    bool m_isRefused = false;
    bool m_isBeginningPress = false; // the press that began editing is still held
};
