#pragma once

#include "keys/WindowPresses.h"
#include "popovers/PopoverView.h"

class KXBundleViewController;
class KXSuperPopoverController;

// A popover while it is open: stays at its place, and closes when the user wants it or when the
// view that the arrow points at hides.
class PopoverPresentation : public QObject {
public:
    PopoverPresentation(
        KXSuperPopoverController* popover, KXBundleViewController* content, QWidget* anchorView);
    ~PopoverPresentation() override; // hides it; the content's view goes on without a parent

    void begin(const QRect& rectInAnchorView, int direction, bool followsAnchorView);

private:
    void place();
    std::optional<QPoint> selectedPoint() const;
    void takeFocus();
    void giveFocusBack();
    bool isInFront() const;
    bool takePress(const QWidget* pressed, Qt::MouseButton button);
    bool takeKey(QKeyEvent* event);
    bool eventFilter(QObject* receiver, QEvent* event) override;

    KXSuperPopoverController* m_popover;
    KXBundleViewController* m_content;
    QPointer<QWidget> m_anchorView;
    QPointer<PopoverView> m_view;
    WindowPresses m_presses;

    PopoverWish m_wish; // its anchor in points of the view's parent, once it is known
    QRect m_rectInAnchorView;
    bool m_followsAnchorView = true;
    QPointer<QWidget> m_focusBefore;
};
