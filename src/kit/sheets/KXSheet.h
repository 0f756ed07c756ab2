#pragma once

#include <QPointer>
#include <QWidget>

// Covers its window, so that nothing behind it can be used, and shows its content on a panel in the
// middle. A drag that began before goes on to its view. Only the keys that quit still do so.
class KXSheet : public QWidget {
public:
    KXSheet(QWidget* window, QWidget* content); // both belong to the window
    void begin();
    void end(); // gives the focus back and deletes the sheet

    static KXSheet* attachedSheet(QWidget* window); // the one in front; null without a window

protected:
    bool event(QEvent* event) override;
    bool focusNextPrevChild(bool next) override;
    void paintEvent(QPaintEvent* event) override;

private:
    void keepFocus(QWidget* old, QWidget* now);

    QWidget* m_content;
    QPointer<QWidget> m_focusBehind; // gets it back
};
