/*
 * Holds the content of a popover in a layout and moves, shows and hides it together with its
 * backdrop. The two are siblings under one parent, so each step has to be done for both. The
 * content is only borrowed: disappear() lets go of it before this view is deleted.
 */
#include "popovers/PopoverView.h"

#include "animation/alpha.h"
#include "sheets/KXSheet.h"
#include "sheets/innerFocus.h"
#include "views/spokenDialog.h"

#include <QApplication>
#include <QKeyEvent>
#include <QVBoxLayout>

static const double secondsToFadeIn = 0.12;

PopoverView::PopoverView(QWidget* parent, QWidget* content, const KXSuperMenuSettings& settings)
    : QWidget(parent)
    , m_content(content)
    , m_backdrop(new PopoverBackdrop(parent, settings))
{
    speakAsDialog(this);
    // Presses that the content leaves unused stop here instead of reaching the parent.
    setAttribute(Qt::WA_NoMousePropagation);
    setCursor(Qt::ArrowCursor);
    const int border = settings.borderWidth;
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(
        settings.contentEdgeInsets + QMargins(border, border, border, border));
    layout->addWidget(content);
    content->show();
}

// The backdrop is a child of the parent, not of this view. If the parent has deleted it already,
// the pointer is null and nothing happens.
PopoverView::~PopoverView() { delete m_backdrop; }

void PopoverView::appear()
{
    QWidget* sheet = KXSheet::attachedSheet(this);
    const bool isBehindSheet = sheet && !sheet->isAncestorOf(this);
    // The order matters: the backdrop goes first, so this view ends up above it, also when both
    // are put under a sheet.
    for (QWidget* view : {static_cast<QWidget*>(m_backdrop), static_cast<QWidget*>(this)}) {
        setAlpha(view, 0);
        view->raise();
        if (isBehindSheet)
            view->stackUnder(sheet);
        view->show();
        fadeTo(view, 1, secondsToFadeIn);
    }
}

void PopoverView::disappear()
{
    hide();
    m_backdrop->hide();
    if (m_content)
        m_content->setParent(nullptr);
    deleteLater();
}

// Each direction is decided alone. A preferred size of 200 by 0 with margins of 10 gives a width
// of 220 and the height of the layout.
QSize PopoverView::sizeForContent(QSize preferredSize) const
{
    const QSize laidOut = sizeHint();
    const QSize preferred = preferredSize.grownBy(layout()->contentsMargins());
    return {preferredSize.width() > 0 ? preferred.width() : laidOut.width(),
        preferredSize.height() > 0 ? preferred.height() : laidOut.height()};
}

void PopoverView::setPlace(const PopoverPlace& place)
{
    m_backdrop->setPlace(place);
    setGeometry(place.body);
}

bool PopoverView::takeKey(QKeyEvent* event)
{
    m_offeredKey = event;
    // A key that the control ignores travels up its parents to this view, where event() clears
    // m_offeredKey. If it is still set afterwards, something inside took the key. The caller makes
    // sure that a widget inside has the focus.
    QApplication::sendEvent(QApplication::focusWidget(), event);
    return std::exchange(m_offeredKey, nullptr);
}

bool PopoverView::event(QEvent* event)
{
    if (event == m_offeredKey) {
        m_offeredKey = nullptr;
        return true; // else the key would go on to the window
    }
    return QWidget::event(event);
}

bool PopoverView::focusNextPrevChild(bool next)
{
    moveFocusInside(this, next);
    return true; // never out to the views behind
}
