#include "batch/KXBatchPreviewCollectionViewConrtoller.h"

KXBatchPreviewCollectionViewConrtoller::KXBatchPreviewCollectionViewConrtoller(
    KXBatchPreviewModel& model, KXThumbBatchPreview& thumbs)
    : m_model(model)
    , m_thumbs(thumbs)
{
}

QWidget* KXBatchPreviewCollectionViewConrtoller::makeView()
{
    auto* view = new QWidget;
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins({});
    addOutlet(rows, collectionView, "collectionView");
    collectionView->setAllowsMultipleSelection(true);
    collectionView->setDelegate(this);
    return view;
}

void KXBatchPreviewCollectionViewConrtoller::reloadData()
{
    view();
    m_urls = m_model.URLs();
    collectionView->reloadData();
}

void KXBatchPreviewCollectionViewConrtoller::scrollTop()
{
    view();
    collectionView->scrollToPoint({0, 0});
}

QWidget* KXBatchPreviewCollectionViewConrtoller::cellForItemAtIndex(int index, QWidget* reusable)
{
    auto* cell = reusable ? static_cast<KXBatchPreviewCell*>(reusable) : new KXBatchPreviewCell;
    cell->prepareForReuse();
    cell->showPicture(m_urls[index], m_thumbs);
    cell->setSelected(m_model.selectedURLs().contains(m_urls[index]));
    cell->deleteCallback = [this](const QUrl& url) { deleteUrls(m_model.selectionWith(url)); };
    return cell;
}
