/*
 * Shows the content view of an item at its place plus a vertical shift, which stand() joins into
 * the geometry. The list sets the place; a drag or a drop sets the shift or lets it glide. A
 * lifted row lies above the others with a shadow that is its sibling, so the row has to move, size
 * and delete it itself.
 */
#include "lists/OutlineRow.h"

#include "controllers/KXBundleViewController.h"
#include "lists/FocusRing.h"
#include "theme/painting.h"
#include "theme/theme.h"
#include "views/subviews.h"

#include <QContextMenuEvent>
#include <QLayout>
#include <QPainter>

static const double secondsToGlide = 0.18;

namespace {

// What a lifted row lies on: its shadow, and a plate for rows that paint no background.
class RowShadow : public QWidget {
public:
    static const int reach = 16;

    explicit RowShadow(QWidget* content)
        : QWidget(content)
    {
        // Also keeps the shadow out of the items that screen readers find in the list.
        setAttribute(Qt::WA_TransparentForMouseEvents);
        show();
    }

protected:
    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        const QRectF row = QRectF(rect()).adjusted(reach, reach, -reach, -reach);
        // The alpha grows from 0 in the outermost ring to 15 in the innermost.
        for (int distance = reach; distance > 0; --distance) { // the layers add up towards the row
            const QRectF ring = row.adjusted(-distance, -distance + 2, distance, distance);
            paintShape(painter, ring, distance, QColor(0, 0, 0, reach - distance));
        }
        paintShape(painter, row, 0, theme().raised);
    }
};

} // namespace

OutlineRow::OutlineRow(std::shared_ptr<KXBundleViewController> item, QWidget* content)
    : QWidget(content)
    , m_item(std::move(item))
    , m_itemView(m_item->contentView())
    , m_focusRing(new FocusRing(this, this))
{
    embedInContainer(m_itemView, this);
}

OutlineRow::~OutlineRow()
{
    delete m_shadow;
    // Tells whether anybody else still holds the item once this row lets go. If so, the view is
    // taken out before the row deletes its children.
    const std::weak_ptr<KXBundleViewController> item = m_item;
    m_item.reset();
    if (m_itemView && !item.expired())
        m_itemView->setParent(nullptr); // somebody else goes on using the item
}

int OutlineRow::heightAt(int width) const
{
    const int preferredHeight = m_item->preferredContentSize().height();
    if (preferredHeight > 0)
        return preferredHeight;
    return layout()->hasHeightForWidth() ? layout()->totalHeightForWidth(width)
                                         : layout()->totalSizeHint().height();
}

void OutlineRow::setPlace(const QRect& place)
{
    // The shift stays, so a layout during a glide doesn't make the row jump.
    m_place = place;
    stand();
}

void OutlineRow::setShift(int shift)
{
    m_gliding.stop();
    m_shift = m_goal = shift;
    stand();
}

void OutlineRow::glideTo(int shift)
{
    // A drag asks for the same goal at each move, and a running glide must not start over.
    if (shift == m_goal) {
        if (!m_gliding.isRunning())
            sink();
        return;
    }
    const int start = m_shift;
    m_goal = shift;
    m_gliding.start(secondsToGlide, [this, start](double progress) {
        m_shift = start + int(std::lround(progress * (m_goal - start)));
        stand();
        // A dropped row that has glided to another place stays lifted until it is answered or sent
        // back.
        if (progress == 1 && m_goal == 0)
            sink();
    });
}

void OutlineRow::stand() { setGeometry(m_place.translated(0, m_shift)); }

void OutlineRow::lift()
{
    if (m_shadow)
        return;
    const QObjectList& views = parentWidget()->children();
    // The order of the children is the stacking order, so the next sibling marks where sink() puts
    // the row back.
    m_viewAbove = qobject_cast<QWidget*>(views.value(views.indexOf(this) + 1));
    m_shadow = new RowShadow(parentWidget());
    raise();
    updateShadow();
}

void OutlineRow::sink()
{
    delete m_shadow;
    if (m_viewAbove)
        stackUnder(m_viewAbove);
    m_viewAbove = nullptr;
}

void OutlineRow::updateShadow()
{
    const int reach = RowShadow::reach;
    if (m_shadow)
        m_shadow->setGeometry(geometry().adjusted(-reach, -reach, reach, reach));
}

// The menu key, pressed on the row, opens the context menu of the content.
void OutlineRow::contextMenuEvent(QContextMenuEvent* event)
{
    event->ignore();
    // QObject::event() is public, unlike the one of QWidget. A direct call doesn't travel up
    // through the parents.
    if (hasFocus() && event->reason() == QContextMenuEvent::Keyboard)
        static_cast<QObject*>(m_itemView)->event(event); // and not back to this row
}

void OutlineRow::focusInEvent(QFocusEvent*) { m_focusRing->showAround(rect()); }

void OutlineRow::focusOutEvent(QFocusEvent*) { m_focusRing->showAround({}); }

void OutlineRow::moveEvent(QMoveEvent*) { updateShadow(); }

void OutlineRow::resizeEvent(QResizeEvent*)
{
    updateShadow();
    if (hasFocus())
        m_focusRing->showAround(rect());
}
