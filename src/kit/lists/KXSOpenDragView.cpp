#include "lists/KXSOpenDragView.h"

#include "theme/painting.h"
#include "theme/theme.h"

#include <QDropEvent>
#include <QMimeData>
#include <QPainter>

static QList<QUrl> localFiles(const QDropEvent& event)
{
    QList<QUrl> urls = event.mimeData()->urls();
    urls.removeIf([](const QUrl& url) { return !url.isLocalFile(); });
    return urls;
}

KXSOpenDragView::KXSOpenDragView(QWidget* parent)
    : QWidget(parent)
{
    setAttribute(Qt::WA_TransparentForMouseEvents);
    setAcceptDrops(true);
    observeParent();
}

// A view that lets the mouse through gets no drags either, so this one takes those of its parent.
void KXSOpenDragView::observeParent()
{
    if (!parentWidget())
        return;
    parentWidget()->setAcceptDrops(true);
    parentWidget()->installEventFilter(this);
}

bool KXSOpenDragView::event(QEvent* event)
{
    if (event->type() == QEvent::ParentAboutToChange && parentWidget())
        parentWidget()->removeEventFilter(this);
    if (event->type() == QEvent::ParentChange)
        observeParent();
    return handleDrag(event, {}) || QWidget::event(event);
}

bool KXSOpenDragView::eventFilter(QObject*, QEvent* event)
{
    return isVisible() && handleDrag(event, pos());
}

bool KXSOpenDragView::handleDrag(QEvent* event, QPoint offset)
{
    switch (event->type()) {
    case QEvent::DragEnter:
        m_accepts = accepts(localFiles(*static_cast<QDropEvent*>(event)));
        [[fallthrough]];
    case QEvent::DragMove:
        return m_accepts && answer(static_cast<QDropEvent*>(event), offset);
    case QEvent::DragLeave:
        setWelcoming(false);
        return false;
    case QEvent::Drop:
        return receive(static_cast<QDropEvent*>(event), offset);
    default:
        return false;
    }
}

bool KXSOpenDragView::accepts(const QList<QUrl>& urls) const
{
    const auto validate = validateURLs;
    return !urls.isEmpty() && (!validate || validate(urls));
}

// Always a copy: a file manager deletes what was moved.
bool KXSOpenDragView::answer(QDropEvent* drag, QPoint offset)
{
    const bool isInside = rect().contains(drag->position().toPoint() - offset);
    setWelcoming(isInside);
    drag->setDropAction(isInside ? Qt::CopyAction : Qt::IgnoreAction);
    drag->accept(); // else no moves would follow from outside
    return true;
}

bool KXSOpenDragView::receive(QDropEvent* drop, QPoint offset)
{
    setWelcoming(false);
    const QList<QUrl> urls = localFiles(*drop);
    if (!rect().contains(drop->position().toPoint() - offset) || !accepts(urls))
        return false;
    drop->setDropAction(Qt::CopyAction);
    drop->accept();
    if (const auto report = didReceiveURLs)
        report(urls);
    return true;
}

void KXSOpenDragView::setWelcoming(bool isWelcoming)
{
    if (isWelcoming == m_isWelcoming)
        return;
    m_isWelcoming = isWelcoming;
    if (isWelcoming)
        raise();
    update();
}

void KXSOpenDragView::paintEvent(QPaintEvent*)
{
    if (!m_isWelcoming)
        return;
    QPainter painter(this);
    QColor tint = theme().accent;
    tint.setAlphaF(0.1F);
    const QRectF frame = QRectF(rect()).adjusted(4, 4, -4, -4);
    paintShape(painter, frame, 2 * theme().cornerRadius, tint, theme().accent, 1.5);
}
