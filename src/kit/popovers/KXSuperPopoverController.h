#pragma once

#include "controllers/KXBundleViewController.h"
#include "menus/KXSuperMenuSettings.h"

class PopoverPresentation;

// Posted without an object.
inline constexpr char kKXSuperPopoverDidShow[] = "kKXSuperPopoverDidShow";
inline constexpr char kKXSuperPopoverDidClose[] = "kKXSuperPopoverDidClose";

// Shows a panel with an arrow that points at a place of the window, over all its views. It closes
// by Escape, by a press beside it, which then does nothing else, and when the view it points at
// hides.
class KXSuperPopoverController {
public:
    // The owner window isn't used: the popover opens in the window of its anchor view.
    KXSuperPopoverController(
        std::shared_ptr<KXBundleViewController> contentViewController, QWidget* ownerWindow);
    // Closes. The close callback and the notification follow in the next turn of the main loop,
    // because whoever holds the popover may be ending too.
    ~KXSuperPopoverController();
    KXSuperPopoverController(const KXSuperPopoverController&) = delete;
    KXSuperPopoverController& operator=(const KXSuperPopoverController&) = delete;

    KXSuperMenuSettings settings; // look, insets, offsets; before presenting
    std::function<void()> closeCallback; // once it is hidden; may end this popover
    // This place of the content comes to stand at the arrow, if not empty.
    std::function<QRect()> selectedItemRectForSuperPopover;
    bool closesWhenPopoverResignsKey = true; // closes by a press beside it
    bool skipMouseAndKeyEventsHandling = false; // true: neither a press nor Escape closes it

    // Directions: 2 right of the rectangle, 4 left, 16 above, every other below; the other side
    // where there is no room. The popover goes along with its view or stays where it is.
    void presentPopoverFromRect(QRect rect, QWidget* inView, int preferredArrowDirection,
        bool anchorsToPositionView = true);
    void closePopover();
    void forceClosePopover(); // without the close callback
    bool isShown() const;

    // The open popover of a window, the latest if there are several.
    static KXSuperPopoverController* popoverControllerIfAvailable(QWidget* window);

private:
    void hide();

    std::shared_ptr<KXBundleViewController> m_contentViewController;
    QPointer<QWidget> m_window; // of the view that it points at
    std::unique_ptr<PopoverPresentation> m_presentation; // while shown
};
