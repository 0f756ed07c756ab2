#include "merge/KXHDRPreviewController.h"

#include "merge/KXHDRPreviewItem.h"
#include "picturefiles/KXImageUtils.h"
#include "time/threads.h"

QWidget* KXHDRPreviewController::makeView()
{
    auto* view = new QWidget;
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins({});
    addOutlet(rows, collectionView, "collectionView");
    collectionView->setDelegate(this);
    collectionView->setPassScrollWheelEvent(true);
    collectionView->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    collectionView->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    // There is nothing to select. The keyboard goes from one button of a cell to the next.
    collectionView->setFocusPolicy(Qt::NoFocus);
    return view;
}

void KXHDRPreviewController::setExposures(const QList<Exposure>& exposures)
{
    const QUrl first = m_exposures.isEmpty() ? QUrl() : m_exposures.front().url;
    m_exposures = exposures;
    if (!exposures.isEmpty() && exposures.front().url != first)
        findShape();
    view();
    collectionView->reloadData();
}

void KXHDRPreviewController::findShape()
{
    const QUrl url = m_exposures.front().url;
    performBackgroundBlock([=] { return KXImageUtils::sizeForImageWithPath(url.toLocalFile()); },
        m_guard([=, this](QSizeF size) {
            if (m_exposures.isEmpty() || m_exposures.front().url != url)
                return;
            m_imageSize = size.isEmpty() ? QSizeF(1, 1) : size;
            collectionView->reloadData();
        }));
}

PreviewGrid KXHDRPreviewController::grid() const
{
    return PreviewGrid::fitting(
        int(m_exposures.size()), m_imageSize, collectionView->viewport()->size());
}

// The view leaves the space between two cells beside the outer ones too.
QMargins KXHDRPreviewController::insets()
{
    return grid().insets - QMargins(PreviewGrid::spacing, 0, PreviewGrid::spacing, 0);
}

QWidget* KXHDRPreviewController::cellForItemAtIndex(int index, QWidget* reusable)
{
    auto* cell = reusable ? static_cast<KXHDRPreviewItem*>(reusable) : new KXHDRPreviewItem;
    cell->setExposure(m_exposures[index], m_exposures.size() > 1);
    cell->deleteHandler = [this](const QUrl& url) {
        if (const auto report = removeURL) // a copy: the receiver may replace it
            report(url);
    };
    return cell;
}

void KXHDRPreviewController::didUpdateLayoutOfCell(QWidget* cell, int)
{
    static_cast<KXHDRPreviewItem*>(cell)->loadThumbnail();
}
