#include "batch/KXLyrafenBracketCellView.h"

#include "batch/BatchItem.h"
#include "batch/KXBatchPreviewCell.h"
#include "controls/RemoveButton.h"
#include "resources/KXSLocalization.h"
#include "theme/painting.h"
#include "theme/theme.h"

#include <QPainter>

static constexpr int headerHeight = 30, margin = 16, spacing = 4, gapBelow = 14;
static constexpr int edgeWidth = 24; // where a drop begins a set of its own

static int columnsFor(int width)
{
    const int cell = KXBatchPreviewCell::usualSize.width() + spacing;
    return std::max(1, (width - 2 * margin + spacing) / cell);
}

int KXLyrafenBracketCellView::leastWidth()
{
    return 3 * (KXBatchPreviewCell::usualSize.width() + spacing) - spacing + 2 * margin;
}

int KXLyrafenBracketCellView::heightFor(int pictures, int width)
{
    const int columns = columnsFor(width), rows = (pictures + columns - 1) / columns;
    return headerHeight + rows * (KXBatchPreviewCell::usualSize.height() + spacing) + gapBelow;
}

KXLyrafenBracketCellView::KXLyrafenBracketCellView(
    const QList<QUrl>& urls, const QSet<QUrl>& selectedURLs, KXThumbBatchPreview& thumbs)
    : m_urls(urls)
{
    setAttribute(Qt::WA_Hover);
    setAccessibleName(BatchItem{urls}.title());
    for (const QUrl& url : urls) {
        auto* cell = new KXBatchPreviewCell(this);
        cell->draggable = true;
        cell->showPicture(url, thumbs);
        cell->setSelected(selectedURLs.contains(url));
        cell->deleteCallback = [this](const QUrl& deleted) { deletePicture(deleted); };
        m_cells << cell;
    }
    m_deleteButton = new RemoveButton(this);
    m_deleteButton->hidesAtRest = true;
    m_deleteButton->setFocusPolicy(Qt::TabFocus);
    m_deleteButton->setToolTip(localized("Remove this set"));
    m_deleteButton->setAccessibleName(m_deleteButton->toolTip());
    connect(m_deleteButton, &QAbstractButton::clicked, this, [this] { deleteBracket(m_urls); });
}

void KXLyrafenBracketCellView::resizeEvent(QResizeEvent*)
{
    const int columns = columnsFor(width());
    const QSize size = KXBatchPreviewCell::usualSize;
    for (int i = 0; i < m_cells.size(); ++i)
        m_cells[i]->setGeometry(margin + i % columns * (size.width() + spacing),
            headerHeight + i / columns * (size.height() + spacing), size.width(), size.height());
    m_deleteButton->move(width() - margin - m_deleteButton->width(), 3);
}

KXLyrafenBracketCellView::DropPlace KXLyrafenBracketCellView::placeAt(QPoint point) const
{
    return point.x() < edgeWidth ? Before : point.x() >= width() - edgeWidth ? After : Into;
}

void KXLyrafenBracketCellView::showDropPlace(std::optional<DropPlace> place)
{
    m_dropPlace = place;
    update();
}

void KXLyrafenBracketCellView::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.setFont(kitFont(12));
    painter.setPen(underMouse() ? theme().text : theme().secondaryText);
    const QRect header(margin + 2, 0, width() - 2 * margin - 34, headerHeight);
    painter.drawText(header, Qt::AlignVCenter | Qt::TextSingleLine,
        painter.fontMetrics().elidedText(accessibleName(), Qt::ElideMiddle, header.width()));
    if (!m_dropPlace)
        return;
    const QRectF room(margin - 6, 2, width() - 2 * margin + 12, height() - gapBelow - 1);
    if (*m_dropPlace == Into)
        return paintShape(painter, room, 2 * theme().cornerRadius, {}, theme().accent, 1.5);
    const double x = *m_dropPlace == Before ? 2 : width() - 4;
    paintShape(painter, {x, room.y(), 3, room.height()}, 1.5, theme().accent);
}
