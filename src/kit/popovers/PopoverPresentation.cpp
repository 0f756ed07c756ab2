#include "popovers/PopoverPresentation.h"

#include "popovers/KXSuperPopoverController.h"
#include "popovers/PopoverView.h"
#include "sheets/KXSheet.h"
#include "sheets/innerFocus.h"

#include <QApplication>
#include <QWindow>

static bool isText(const QWidget* view)
{
    return view && view->testAttribute(Qt::WA_InputMethodEnabled);
}

// What lies over a view of a sheet is a part of the sheet.
static QWidget* parentOver(QWidget* view)
{
    QWidget* sheet = KXSheet::attachedSheet(view);
    return sheet && sheet->isAncestorOf(view) ? sheet : view->window();
}

PopoverPresentation::PopoverPresentation(
    KXSuperPopoverController* popover, KXBundleViewController* content, QWidget* anchorView)
    : m_popover(popover)
    , m_content(content)
    , m_anchorView(anchorView)
    , m_view(new PopoverView(parentOver(anchorView), content->contentView(), popover->settings))
    , m_presses(m_view, [this](auto* pressed, auto button) { return takePress(pressed, button); })
{
    connect(anchorView, &QObject::destroyed, this, [this] { m_popover->closePopover(); });
    qApp->installEventFilter(this); // for the keys of the window and all around the anchor view
}

PopoverPresentation::~PopoverPresentation()
{
    if (!m_view)
        return; // the view ended with its window, and so did the content
    giveFocusBack();
    m_view->disappear();
}

void PopoverPresentation::begin(const QRect& rect, int direction, bool followsAnchorView)
{
    m_rectInAnchorView = rect;
    m_wish.direction = direction;
    m_followsAnchorView = followsAnchorView;
    m_wish.anchor = QRect(m_anchorView->mapTo(m_view->parentWidget(), rect.topLeft()), rect.size());

    m_view->appear();
    place();
    m_wish.pointAtArrow = selectedPoint(); // known once the content is laid out
    place();
    takeFocus();
}

// Where the arrow is to point at, in the body.
std::optional<QPoint> PopoverPresentation::selectedPoint() const
{
    const auto selectedRect = m_popover->selectedItemRectForSuperPopover;
    const QRect selected = selectedRect ? selectedRect() : QRect();
    if (selected.isEmpty())
        return {};
    return selected.center() + m_content->contentView()->pos();
}

void PopoverPresentation::place()
{
    QWidget* parent = m_view->parentWidget();
    if (m_followsAnchorView)
        m_wish.anchor.moveTopLeft(m_anchorView->mapTo(parent, m_rectInAnchorView.topLeft()));
    m_wish.size = m_view->sizeForContent(m_content->preferredContentSize());
    m_view->setPlace(popoverPlace(m_wish, m_popover->settings, parent->rect()));
}

// Gives the content the keys. A text that is being edited keeps the focus, and a text in the
// content doesn't get it unasked.
void PopoverPresentation::takeFocus()
{
    QWidget* focused = m_view->window()->focusWidget();
    QWidget* first = nextFocusInside(m_view);
    if (isText(focused) || isText(first))
        return;
    m_focusBefore = focused;
    if (first)
        first->setFocus(Qt::PopupFocusReason);
}

void PopoverPresentation::giveFocusBack()
{
    QWidget* focused = m_view->window()->focusWidget();
    if (!focused || !m_view->isAncestorOf(focused))
        return;
    focused->clearFocus();
    if (m_focusBefore)
        m_focusBefore->setFocus(Qt::PopupFocusReason);
}

bool PopoverPresentation::isInFront() const
{
    const QWidget* sheet = KXSheet::attachedSheet(m_view);
    return !QApplication::activePopupWidget() && (!sheet || sheet->isAncestorOf(m_view))
        && KXSuperPopoverController::popoverControllerIfAvailable(m_view) == m_popover;
}

bool PopoverPresentation::takePress(const QWidget* pressed, Qt::MouseButton button)
{
    if (!m_popover->closesWhenPopoverResignsKey || m_popover->skipMouseAndKeyEventsHandling
        || !isInFront() || m_view->isAncestorOf(pressed)
        || (button != Qt::LeftButton && button != Qt::RightButton))
        return false;

    m_popover->closePopover(); // ends this
    return button == Qt::LeftButton; // or the button that opened it would open it again
}

bool PopoverPresentation::takeKey(QKeyEvent* event)
{
    if (m_popover->skipMouseAndKeyEventsHandling || !isInFront())
        return false;

    const bool isPress = event->type() == QEvent::KeyPress;
    if (event->key() == Qt::Key_Escape) {
        event->accept();
        if (isPress)
            m_popover->closePopover(); // ends this
        return true;
    }
    const QWidget* focused = QApplication::focusWidget();
    return isPress && m_view->isAncestorOf(focused) && !isText(focused) && m_view->takeKey(event);
}

bool PopoverPresentation::eventFilter(QObject* receiver, QEvent* event)
{
    switch (event->type()) {
    case QEvent::KeyPress:
    case QEvent::ShortcutOverride:
        return receiver == m_view->window()->windowHandle()
            && takeKey(static_cast<QKeyEvent*>(event));
    case QEvent::Move:
    case QEvent::Resize:
        if (receiver->isWidgetType() && static_cast<QWidget*>(receiver)->isAncestorOf(m_anchorView))
            place();
        return false;
    case QEvent::LayoutRequest:
        if (receiver == m_view) // the content has another size
            place();
        return false;
    case QEvent::Hide:
        if (receiver == m_anchorView && !event->spontaneous())
            m_popover->closePopover(); // ends this
        return false;
    default:
        return false;
    }
}
