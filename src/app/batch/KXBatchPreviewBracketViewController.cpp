#include "batch/KXBatchPreviewBracketViewController.h"

#include "batch/KXLyrafenBracketCellView.h"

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
    view->didReceive = [=, this](const QUrl& url, KXLyrafenBracketCellView::DropPlace place) {
        if (!m_model.URLs().contains(url))
            return; // of another program
        if (place == KXLyrafenBracketCellView::Before)
            m_model.createBracketAbove(index, url);
        else if (place == KXLyrafenBracketCellView::After)
            m_model.createBracketBelow(index, url);
        else
            m_model.moveURL(url, index, tableView->window());
    };
    return view;
}
