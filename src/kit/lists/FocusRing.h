#pragma once

#include <QWidget>

// Lies over a part of its parent and shows that the keyboard is there.
class FocusRing : public QWidget {
public:
    FocusRing(QWidget* parent, const QWidget* owner); // the owner has the focus

    void showAround(const QRect& rect); // an empty one hides it

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    const QWidget* m_owner;
};
