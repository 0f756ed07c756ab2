#include "batch/KXBatchPreviewBracketViewController.h"

#include "batch/KXLyrafenBracketCellView.h"

#include <QMimeData>
#include <QScrollBar>

KXBatchPreviewBracketViewController::KXBatchPreviewBracketViewController(
    KXBatchPreviewModel& model, KXThumbBatchPreview& thumbs)
    : m_model(model)
    , m_thumbs(thumbs)
{
}

QWidget* KXBatchPreviewBracketViewController::makeView()
{
    auto* view = new QWidget;
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins({});
    addOutlet(rows, tableView, "tableView");
    tableView->setDelegate(this);
    return view;
}

void KXBatchPreviewBracketViewController::reloadData()
{
    view();
    m_brackets = m_model.brackets();
    tableView->reloadData();
}

void KXBatchPreviewBracketViewController::scrollTop()
{
    view();
    tableView->verticalScrollBar()->setValue(0);
}

int KXBatchPreviewBracketViewController::leastWidthOfBlocks()
{
    return KXLyrafenBracketCellView::leastWidth();
}

int KXBatchPreviewBracketViewController::heightOfBlock(int index, int width)
{
    return KXLyrafenBracketCellView::heightFor(int(m_brackets[index].size()), width);
}

QWidget* KXBatchPreviewBracketViewController::viewForBlock(int index)
{
    auto* view = new KXLyrafenBracketCellView(m_brackets[index], m_model.selectedURLs(), m_thumbs);
    view->deletePicture = [this](const QUrl& url) { deleteUrls(m_model.selectionWith(url)); };
    view->deleteBracket = [this](const QList<QUrl>& urls) { deleteUrls(urls); };
    return view;
}

// ---- a picture on its way to another set

static QUrl pictureIn(const QMimeData& content)
{
    return QUrl::fromEncoded(content.data(batchBracketCellType));
}

bool KXBatchPreviewBracketViewController::isWelcome(const QMimeData& content)
{
    return m_model.URLs().contains(pictureIn(content)); // else it is of another program
}

void KXBatchPreviewBracketViewController::dragDidMove(QWidget* block, QPoint point)
{
    auto* bracket = static_cast<KXLyrafenBracketCellView*>(block);
    if (m_draggedOver && m_draggedOver != bracket)
        m_draggedOver->showDropPlace({});
    m_draggedOver = bracket;
    if (bracket)
        bracket->showDropPlace(bracket->placeAt(point));
}

void KXBatchPreviewBracketViewController::didDrop(
    const QMimeData& content, int index, QWidget* block, QPoint point)
{
    const QUrl url = pictureIn(content);
    switch (static_cast<KXLyrafenBracketCellView*>(block)->placeAt(point)) {
    case KXLyrafenBracketCellView::Before:
        return m_model.createBracketAbove(index, url);
    case KXLyrafenBracketCellView::After:
        return m_model.createBracketBelow(index, url);
    case KXLyrafenBracketCellView::Into:
        return m_model.moveURL(url, index, tableView->window());
    }
}
