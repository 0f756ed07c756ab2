#pragma once

#include "batch/KXBatchPreviewModel.h"
#include "batch/KXThumbBatchPreview.h"
#include "controllers/KXBundleViewController.h"
#include "lists/RowList.h"

// The sets of a batch below each other. Pictures are dragged from one to another.
class KXBatchPreviewBracketViewController : public KXBundleViewController, RowListDelegate {
public:
    KXBatchPreviewBracketViewController(KXBatchPreviewModel& model, KXThumbBatchPreview& thumbs);

    std::function<void(const QList<QUrl>& urls)> deleteUrls;
    void reloadData();
    void scrollTop();

    RowList* tableView = nullptr;

protected:
    QWidget* makeView() override;

private:
    int numberOfRows() override { return int(m_brackets.size()); }
    int heightOfRow(int row, int width) override;
    QWidget* viewForRow(int row) override;

    KXBatchPreviewModel& m_model;
    KXThumbBatchPreview& m_thumbs;
    QList<QList<QUrl>> m_brackets;
};
