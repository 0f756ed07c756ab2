#pragma once

#include "popovers/PopoverBackdrop.h"

#include <QPointer>

// The panel of a popover around the content, over the other views of its parent.
class PopoverView : public QWidget {
public:
    PopoverView(QWidget* parent, QWidget* content, const KXSuperMenuSettings& settings);
    ~PopoverView() override;

    void appear();
    void disappear(); // the content's view goes on without a parent

    QSize sizeForContent(QSize preferredSize) const; // 0 = as laid out
    void setPlace(const PopoverPlace& place);

    // Gives a key to the focused control of the content, before anything else in the window takes
    // it. False when the control has no use for the key.
    bool takeKey(QKeyEvent* event);

protected:
    bool event(QEvent* event) override;
    bool focusNextPrevChild(bool next) override;

private:
    QPointer<QWidget> m_content;
    QPointer<PopoverBackdrop> m_backdrop; // beside this view, because the mouse passes through it
    QEvent* m_offeredKey = nullptr; // until the content takes or leaves it
};
