#pragma once

#include "batch/KXBatchPreviewModel.h"
#include "batch/KXThumbBatchPreview.h"
#include "controllers/KXBundleViewController.h"
#include "lists/BlockGrid.h"

class KXLyrafenBracketCellView;

// The sets of a batch side by side. Pictures are dragged from one to another.
class KXBatchPreviewBracketViewController : public KXBundleViewController, BlockGridDelegate {
public:
    KXBatchPreviewBracketViewController(KXBatchPreviewModel& model, KXThumbBatchPreview& thumbs);

    std::function<void(const QList<QUrl>& urls)> deleteUrls;
    void reloadData();
    void scrollTop();

    BlockGrid* tableView = nullptr;

protected:
    QWidget* makeView() override;

private:
    int numberOfBlocks() override { return int(m_brackets.size()); }
    int leastWidthOfBlocks() override;
    int heightOfBlock(int index, int width) override;
    QWidget* viewForBlock(int index) override;
    bool isWelcome(const QMimeData& content) override;
    void dragDidMove(QWidget* block, QPoint point) override;
    void didDrop(const QMimeData& content, int index, QWidget* block, QPoint point) override;

    KXBatchPreviewModel& m_model;
    KXThumbBatchPreview& m_thumbs;
    QList<QList<QUrl>> m_brackets;
    QPointer<KXLyrafenBracketCellView> m_draggedOver;
};
