#pragma once

#include "controls/KXButton.h"
#include "document/KXViewController.h"
#include "lists/KXSCollectionView.h"
#include "popovers/KXSuperPopoverController.h"
#include "presets/KXPresetViewModel.h"
#include "presets/KXThumbnailManager.h"
#include "presets/LookList.h"

#include <QLabel>

// The strip below the picture: the photograph as each look of a group would make it. A click gives
// the active layer a look, and its tile tells how strongly.
class KXPresetViewController : public KXViewController,
                               public KXSCollectionViewDelegate,
                               public KXPresetViewModelObservingProtocol {
public:
    KXPresetViewController();

    void setMainModel(std::shared_ptr<KXDocument> model) override;
    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

    KXButton *groupButton = nullptr, *createOverlayPresetButton = nullptr;
    KXSCollectionView* collectionView = nullptr;
    QLabel* alertTextField = nullptr; // in place of the tiles when there are none

    // ---- for the grid
    int numberOfCells() override { return int(m_presets.size()); }
    QWidget* cellForItemAtIndex(int index, QWidget* reusable) override;
    QSize sizeForCell() override;
    QSize spacingBetweenCells() override;
    QMargins insets() override;
    QSize contentSize() override;
    void didSelectItemAtIndex(int index) override;

    // ---- news
    void processorDidChangeActiveLayer(KXPresetViewModel*) override;
    void processorDidUpdate(KXPresetViewModel*) override;
    void layerPresetDidChange(KXPresetViewModel*) override;
    void layerPresetAmountDidChange(KXPresetViewModel*) override;
    void presetGroupsDidChange(KXPresetViewModel*) override;

protected:
    QWidget* makeView() override;
    void viewDidLoad() override;
    void viewWillAppear() override;
    void viewDidDisappear() override;

private:
    void addButtons(QBoxLayout* columns);
    void addTiles(QBoxLayout* columns);
    void groupAction();

    void selectPresetGroupWithIdentifier(const QString& identifier);
    void reloadPresets();
    void selectPresetGroupOfLayer();
    void showSelection(); // also scrolls there
    void markSelection();
    void validateOverlayPresetButton();
    int selectedIndex() const; // -1: none of the listed
    int indexOf(const QString& uuid) const; // likewise
    KXPresets wantedPresets() const;
    void showThumbnail(const QString& uuid);
    void updateThumbnails(double delay);

    void setFavorite(const std::shared_ptr<KXPreset>& preset, bool isFavorite);
    void updatePreset(const std::shared_ptr<KXPreset>& preset);
    void changeAmount(const std::function<double(double amount)>& change);

    KXPresetViewModel m_viewModel;
    LookList m_list;
    KXPresets m_presets;
    KXThumbnailManager m_thumbnailManager;
    std::unique_ptr<KXSuperPopoverController> m_popover;
    KXDelayedCall m_reload, m_showTiles;
};
