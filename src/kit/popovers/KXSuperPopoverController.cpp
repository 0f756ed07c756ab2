/*
 * Opens and closes popovers and keeps a list of the open ones for the whole program. A popover
 * counts as shown just as long as it has a PopoverPresentation, which does the work on screen.
 * Each way of closing goes through hide() first and tellOfEnd() after it, so listeners find the
 * popover already gone.
 */
#include "popovers/KXSuperPopoverController.h"

#include "notifications/KXNotification.h"
#include "popovers/PopoverPresentation.h"
#include "time/KXDelayedCall.h"

static QList<KXSuperPopoverController*>& shownPopovers() // the latest last
{
    static QList<KXSuperPopoverController*> all;
    return all;
}

static void tellOfEnd(const std::function<void()>& closeCallback)
{
    if (closeCallback)
        closeCallback();
    postNotificationName(kKXSuperPopoverDidClose);
}

KXSuperPopoverController::KXSuperPopoverController(
    std::shared_ptr<KXBundleViewController> contentViewController, QWidget*)
    : m_contentViewController(std::move(contentViewController))
{
}

KXSuperPopoverController::~KXSuperPopoverController()
{
    // A popover that was closed before has already told of its end.
    if (!isShown())
        return;
    hide();
    // The callback moves into the delayed call, because this object no longer exists when that
    // runs.
    callLater(0, [callback = std::move(closeCallback)] { tellOfEnd(callback); });
}

void KXSuperPopoverController::presentPopoverFromRect(
    QRect rect, QWidget* inView, int preferredArrowDirection, bool anchorsToPositionView)
{
    // Presenting again while open ends the first showing, with its notification but without the
    // close callback.
    forceClosePopover();
    m_window = inView->window();
    shownPopovers() << this;
    m_presentation
        = std::make_unique<PopoverPresentation>(this, m_contentViewController.get(), inView);
    m_presentation->begin(rect, preferredArrowDirection, anchorsToPositionView);
    postNotificationName(kKXSuperPopoverDidShow);
}

void KXSuperPopoverController::hide()
{
    shownPopovers().removeOne(this);
    // A control of the content may be what closes it, and needs to come to its end.
    callLater(0, [content = m_contentViewController] {});
    // Moved out first, so isShown() is already false while the presentation is torn down, and a
    // closePopover() called from there returns at once.
    const auto ending = std::move(m_presentation);
}

void KXSuperPopoverController::closePopover()
{
    if (!isShown())
        return;
    const auto callback = closeCallback; // a copy: it may end this popover
    hide();
    tellOfEnd(callback);
}

void KXSuperPopoverController::forceClosePopover()
{
    if (!isShown())
        return;
    hide();
    tellOfEnd({});
}

bool KXSuperPopoverController::isShown() const { return m_presentation != nullptr; }

KXSuperPopoverController* KXSuperPopoverController::popoverControllerIfAvailable(QWidget* window)
{
    // Searched from the back, so the popover opened last in the window is found first.
    const QList<KXSuperPopoverController*> all = shownPopovers();
    const auto latest = std::find_if(all.rbegin(), all.rend(),
        [window](const auto* popover) { return popover->m_window == window->window(); });
    return latest == all.rend() ? nullptr : *latest;
}
