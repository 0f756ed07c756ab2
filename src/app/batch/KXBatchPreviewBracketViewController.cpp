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

int KXBatchPreviewBracketViewController::heightOfRow(int row, int width)
{
    return KXLyrafenBracketCellView::heightFor(int(m_brackets[row].size()), width);
}

QWidget* KXBatchPreviewBracketViewController::viewForRow(int row)
{
    auto* view = new KXLyrafenBracketCellView(m_brackets[row], m_model.selectedURLs(), m_thumbs);
    view->showViewCreateBracketAbove = row == 0;
    view->deletePicture = [this](const QUrl& url) { deleteUrls(m_model.selectionWith(url)); };
    view->deleteBracket = [this](const QList<QUrl>& urls) { deleteUrls(urls); };
    view->didReceive = [=, this](const QUrl& url, KXLyrafenBracketCellView::DropPlace place) {
        if (!m_model.URLs().contains(url))
            return; // of another program
        if (place == KXLyrafenBracketCellView::Above)
            m_model.createBracketAbove(row, url);
        else if (place == KXLyrafenBracketCellView::Below)
            m_model.createBracketBelow(row, url);
        else
            m_model.moveURL(url, row, tableView->window());
    };
    return view;
}
