#pragma once

#include <QLineEdit>

#include <functional>

// A text to look for, with a button that empties it.
class KXSearchField : public QLineEdit {
public:
    explicit KXSearchField(QWidget* parent = nullptr);

    std::function<void()> cancelled; // by Escape

    // What was looked for is found: typing replaces it, and Undo is the picture's again.
    void beginAnew();

protected:
    bool event(QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
};
