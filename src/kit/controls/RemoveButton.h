#pragma once

#include <QAbstractButton>

// A cross on a dark disk that takes a picture away. It can be seen on every picture.
class RemoveButton : public QAbstractButton {
public:
    explicit RemoveButton(QWidget* parent = nullptr);

    // Painted only while the pointer is over its parent or the keyboard has led here. Unlike a
    // hidden one it is found by Tab.
    bool hidesAtRest = false;

protected:
    void paintEvent(QPaintEvent* event) override;
};
