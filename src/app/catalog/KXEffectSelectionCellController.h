#pragma once

#include "controllers/KXBundleViewController.h"
#include "controls/KXButton.h"
#include "layers/filters.h"

#include <QLabel>

// A filter of the catalog: its name, and a star that marks it as a favorite.
class KXEffectSelectionCellController : public KXBundleViewController {
public:
    KXEffectSelectionCellController(const FilterKind& filter, const QString& itemName);

    const FilterKind& filter() const { return m_filter; }
    void setSelect(bool isSelected); // the pointer is over it

    // The pointer moves over the row, or from it to another one while it is held down.
    std::function<void(QPoint onScreen)> pointerDidMove;
    std::function<void()> pointerDidLeave; // without being held down
    std::function<void()> pointerDidChoose; // it is let go

    QLabel* lblItemName = nullptr;
    KXButton* btnFavorite = nullptr;

protected:
    QWidget* makeView() override;

private:
    class Row;
    void update();

    const FilterKind& m_filter;
    const QString m_itemName;
    bool m_isSelected = false;
};
