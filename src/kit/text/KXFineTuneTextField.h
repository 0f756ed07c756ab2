#pragma once

#include <QCursor>
#include <QLabel>

#include <functional>
#include <optional>

// A text that is dragged sideways, or moved with the arrow keys, to change a value a little.
class KXFineTuneTextField : public QLabel {
public:
    explicit KXFineTuneTextField(QWidget* parent = nullptr);

    std::function<void(double delta)> valueDidChangeHandler; // 1 for each pixel, right is more
    std::function<void()> valueDidEndChangingHandler; // once after the steps of a drag

    void setCustomCursor(const QCursor& cursor); // over the text; arrows to both sides at first
    void setCustomCursorEnabled(bool isEnabled); // off while something lies over the panel

    void dragBy(double delta); // (tests) press, one step, release

protected:
    bool event(QEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    void begin(double x);
    void moveTo(double x);
    void end();
    void updateLook();

    QCursor m_cursor{Qt::SizeHorCursor};
    bool m_isCursorEnabled = true;
    std::optional<double> m_x; // of the pointer on the screen, during a drag
    bool m_hasMoved = false;
};
