#pragma once

#include "document/KXViewController.h"
#include "layers/KXLayerViewController.h"
#include "layers/KXLayersListHeaderController.h"
#include "layers/LayerSelection.h"
#include "lists/KXSOutlineView.h"

// The layers of the picture, the topmost first. A click chooses the one whose filters are shown
// below; with Shift, Ctrl or the arrow keys several are chosen together.
class KXLayerListViewController : public KXViewController, private KXSOutlineViewDelegate {
public:
    void setMainModel(std::shared_ptr<KXDocument> model) override;
    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

    KXSOutlineView* outlineView = nullptr;

protected:
    QWidget* makeView() override;
    void viewDidLoad() override;

private:
    using Layers = std::vector<std::shared_ptr<KXLayer>>;

    std::shared_ptr<KXImageProcessor> processor() const { return mainModel->imageProcessor(); }
    Layers layers() const; // the first is the bottom
    int layerOfRow(int index) const { return int(layers().size()) - 1 - index; }
    LayerSelection& selection() const { return *mainModel->appState()->settings<LayerSelection>(); }
    int activeLayer() const;

    void observePicture();
    void layersListDidChange();
    void scrollToLayer(int layer);
    bool beginToChoose() const;
    void arrowKeyDidPress(bool isUp);
    void makeActive(int layer);
    void showMenu(KXLayerViewController& row, const QMouseEvent* press);
    void editName(const KXNotification& notification);

    int numberOfPreloadChilds() override { return int(layers().size()); }
    std::shared_ptr<Item> child(int index) override;
    void reconfigureItem(Item* item, int atIndex) override;
    int bottomOffsetForItem(Item* item) override;
    bool isItemDragable(Item* item) override;
    void didDropItemFromIndex(int from, int toIndex) override;
    void didSelectItemAtIndex(int index, const QMouseEvent* withEvent) override;

    KXLayersListHeaderController m_header;
    KXObservers m_pictureObservers;
};
