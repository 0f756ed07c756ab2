#pragma once

#include <QLineEdit>

#include <functional>

// A text to look for, with a button that empties it.
class KXSearchField : public QLineEdit {
public:
    explicit KXSearchField(QWidget* parent = nullptr);

    std::function<void()> cancelled; // by Escape

protected:
    void keyPressEvent(QKeyEvent* event) override;
};
