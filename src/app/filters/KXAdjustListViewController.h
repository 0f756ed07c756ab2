#pragma once

#include "controllers/KXCollapsedContainer.h"
#include "develop/KXLensAndTransformAdjustVC.h"
#include "document/KXViewController.h"
#include "filters/KXAdjustHeaderViewController.h"
#include "filters/KXFilterViewController.h"
#include "lists/KXSOutlineView.h"
#include "views/KXArrowCursorView.h"

#include <QLabel>

// The filters of the active layer in the order in which they work, each a row that opens to its
// sliders. Below them stands how strongly all of them work. While lens or perspective are
// corrected, their panel stands above the list, which waits.
class KXAdjustListViewController : public KXViewController, private KXSOutlineViewDelegate {
public:
    void setMainModel(std::shared_ptr<KXDocument> model) override;
    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

    // Null when no filter in the list has such an effect.
    KXFilterViewController* filterViewControllerForEffect(const QString& identifier) const;

    KXCollapsedContainer* additionalFiltersContainer = nullptr;
    QLabel* partLabel = nullptr; // while the layer shows only parts of the picture
    KXSOutlineView* outlineView = nullptr;
    KXArrowBackgroundView* disableView = nullptr; // over the list

protected:
    QWidget* makeView() override;
    void viewDidLoad() override;
    void viewDidAppear() override;

private:
    void showPanelOfMode(quint64 mode);

    std::shared_ptr<KXLayer> activeLayer() const; // or null
    std::vector<std::shared_ptr<KXLayer>> filtersArray() const;

    void observePicture();
    void activeLayerDidChange();
    bool canFollowAtOnce() const;
    void scheduleReconfigureOutlineView();
    void reconfigureOutlineView();
    void scrollToEffect(const QString& identifier);
    void revealOpenedRow(const KXFilterViewController* row);
    void openFilter(const std::shared_ptr<KXLayer>& filter);

    int numberOfPreloadChilds() override;
    std::shared_ptr<Item> child(int index) override;
    void reconfigureItem(Item* item, int atIndex) override;
    bool isViewHiddenForItem(Item* item) override;
    int bottomOffsetForItem(Item*) override { return 1; }
    bool isItemDragable(Item* item) override;
    void didDropItemFromIndex(int from, int toIndex) override;
    void didSelectItemAtIndex(int index, const QMouseEvent* withEvent) override;

    int m_footerIndex = 50; // the rows before it are filters, most of them not yet in use
    KXAdjustHeaderViewController m_header;
    KXLensAndTransformAdjustVC m_lensCorrection;
    KXObservers m_pictureObservers, m_layerObservers;
    KXDelayedCall m_reconfiguration;
    KXDelayedCall m_reveal; // scrolls to a row that was opened
    KXDelayedCall m_autoScrollLock; // while pending, nobody scrolls to an effect again
};
