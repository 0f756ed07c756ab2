#pragma once

#include "batch/KXBatchPreviewModel.h"
#include "batch/KXThumbBatchPreview.h"
#include "controllers/KXBundleViewController.h"
#include "lists/KXSCollectionView.h"

// All pictures of a batch side by side.
class KXBatchPreviewCollectionViewConrtoller : public KXBundleViewController,
                                               KXSCollectionViewDelegate {
public:
    KXBatchPreviewCollectionViewConrtoller(KXBatchPreviewModel& model, KXThumbBatchPreview& thumbs);

    std::function<void(const QList<QUrl>& urls)> deleteUrls;
    void reloadData();
    void scrollTop();

    KXBatchCollectionView* collectionView = nullptr;

protected:
    QWidget* makeView() override;

private:
    int numberOfCells() override { return int(m_urls.size()); }
    QWidget* cellForItemAtIndex(int index, QWidget* reusable) override;
    QSize sizeForCell() override { return KXBatchPreviewCell::usualSize; }
    QSize spacingBetweenCells() override { return {4, 4}; }
    QMargins insets() override { return {12, 15, 12, 15}; }

    KXBatchPreviewModel& m_model;
    KXThumbBatchPreview& m_thumbs;
    QList<QUrl> m_urls;
};
