#pragma once

#include <QAbstractButton>

// A zone of light: its number on its own gray, from 0 (black) to 10 (white). A click chooses it.
class KXLuminocityMaskCell : public QAbstractButton {
public:
    static constexpr int lastNumber = 10;

    explicit KXLuminocityMaskCell(int number);

    int number() const { return m_number; }
    QSize sizeHint() const override;

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    const int m_number;
};
