#pragma once

#include "document/KXViewController.h"
#include "filters/KXAdjustHeaderViewController.h"
#include "filters/KXFilterViewController.h"
#include "lists/KXSOutlineView.h"

// The filters of the active layer in the order in which they work, each a row that opens to its
// sliders. Below them stands how strongly all of them work.
class KXAdjustListViewController : public KXViewController, private KXSOutlineViewDelegate {
public:
    void setMainModel(std::shared_ptr<KXDocument> model) override;
    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

    // Null when no filter in the list has such an effect.
    KXFilterViewController* filterViewControllerForEffect(const QString& identifier) const;

    KXSOutlineView* outlineView = nullptr;

protected:
    QWidget* makeView() override;
    void viewDidLoad() override;
    void viewDidAppear() override;

private:
    std::shared_ptr<KXLayer> activeLayer() const; // or null
    std::vector<std::shared_ptr<KXLayer>> filtersArray() const;

    void observePicture();
    void activeLayerDidChange();
    bool canFollowAtOnce() const;
    void scheduleReconfigureOutlineView();
    void reconfigureOutlineView();
    void scrollToEffect(const QString& identifier);

    int numberOfPreloadChilds() override;
    std::shared_ptr<Item> child(int index) override;
    void reconfigureItem(Item* item, int atIndex) override;
    bool isViewHiddenForItem(Item* item) override;
    int bottomOffsetForItem(Item*) override { return 1; }
    bool isItemDragable(Item* item) override;
    int indexOfFirstNonDraggableItem() override;
    void didDropItemFromIndex(int from, int toIndex) override;
    void didSelectItemAtIndex(int index, const QMouseEvent* withEvent) override;

    int m_footerIndex = 50; // the rows before it are filters, most of them not yet in use
    KXAdjustHeaderViewController m_header;
    KXObservers m_pictureObservers, m_layerObservers;
    KXDelayedCall m_reconfiguration;
    KXDelayedCall m_reveal; // scrolls to a row that was opened
    KXDelayedCall m_autoScrollLock; // while pending, nobody scrolls to an effect again
};
