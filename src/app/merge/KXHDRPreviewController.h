#pragma once

#include "document/Exposure.h"
#include "document/KXViewController.h"
#include "lists/KXSCollectionView.h"
#include "merge/PreviewGrid.h"

// Shows all exposures of the merge dialog at once, as large as they fit.
class KXHDRPreviewController : public KXViewController, private KXSCollectionViewDelegate {
public:
    void setExposures(const QList<Exposure>& exposures);
    std::function<void(const QUrl& url)> removeURL; // the user doesn't want it in the picture

    KXSCollectionView* collectionView = nullptr;

protected:
    QWidget* makeView() override;

private:
    void findShape(); // of the first picture, which all cells have

    int numberOfCells() override { return int(m_exposures.size()); }
    QWidget* cellForItemAtIndex(int index, QWidget* reusable) override;
    QSize sizeForCell() override { return grid().cell; }
    QSize spacingBetweenCells() override { return {PreviewGrid::spacing, PreviewGrid::spacing}; }
    QMargins insets() override;
    void didUpdateLayoutOfCell(QWidget* cell, int index) override;
    PreviewGrid grid() const;

    QList<Exposure> m_exposures;
    QSizeF m_imageSize{3, 2}; // what most cameras make, until it is known
};
