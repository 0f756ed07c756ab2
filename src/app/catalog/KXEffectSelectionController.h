#pragma once

#include "canvas/KXVelDebugModel.h"
#include "catalog/FilterCatalog.h"
#include "catalog/FilterTooltip.h"
#include "catalog/KXEffectSelectionCellController.h"
#include "catalog/KXSearchField.h"
#include "controls/MenuButton.h"
#include "document/KXViewController.h"
#include "keys/WindowPresses.h"
#include "lists/KXSOutlineView.h"

// The catalog of filters. A click on one adds it to the active layer.
class KXEffectSelectionController : public KXViewController,
                                    private KXSOutlineViewDelegate,
                                    private KXVelDebugModelObserver {
public:
    MenuButton* groupsMenuBtn = nullptr;
    KXButton* tooltipBtn = nullptr;
    KXSearchField* searchField = nullptr;
    QLabel* nothingFoundLabel = nullptr;
    KXSOutlineView* tableView = nullptr;

    void setMainModel(std::shared_ptr<KXDocument> model) override;
    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

    void selectFiltersCategory(int category);

protected:
    QWidget* makeView() override;
    void viewWillAppear() override;
    void viewDidDisappear() override;

private:
    struct Row {
        const FilterKind* filter = nullptr; // null: the head of a group
        QString title;
    };
    using Cell = KXEffectSelectionCellController;

    std::shared_ptr<KXSuperMenu> makeGroupsMenu();
    void reloadRows();
    void select(Cell* cell); // null: none
    void tuneTooltipForSelectedCell();
    void addFilter(const FilterKind& filter);
    void close();

    int numberOfPreloadChilds() override { return int(m_rows.size()); }
    std::shared_ptr<Item> child(int index) override;
    void didSelectItemAtIndex(int index, const QMouseEvent* withEvent) override; // by a key
    void debugModelDidChangeShowDevelopFiltersFlag(KXVelDebugModel* model) override;

    FilterCatalog m_catalog;
    int m_category = FilterCatalog::All;
    std::vector<Row> m_rows;
    Cell* m_selectedCell = nullptr;
    QPointer<FilterTooltip> m_tooltip;
    std::optional<WindowPresses> m_presses;
};
