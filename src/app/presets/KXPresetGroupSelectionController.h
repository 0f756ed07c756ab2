#pragma once

#include "controllers/KXBundleViewController.h"
#include "lists/KXSCollectionView.h"
#include "presets/LookList.h"

// Offers the groups of looks as pictures.
class KXPresetGroupSelectionController : public KXBundleViewController,
                                         public KXSCollectionViewDelegate {
public:
    explicit KXPresetGroupSelectionController(const QString& selectedIdentifier);

    std::function<void(const LookList& list)> selectionCallback;
    std::function<void(const LookList& pack)> deleteCallback; // asked for, not yet done

    KXSCollectionView* collectionView = nullptr;
    void configureWithMaxHeight(int height);

    int numberOfCells() override { return int(m_lists.size()); }
    QWidget* cellForItemAtIndex(int index, QWidget* reusable) override;
    QSize sizeForCell() override;
    QSize spacingBetweenCells() override;
    QMargins insets() override;
    void didSelectItemAtIndex(int index) override;

protected:
    QWidget* makeView() override;

private:
    std::vector<LookList> m_lists;
    const QString m_selectedIdentifier;
};
