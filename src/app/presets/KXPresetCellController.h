#pragma once

#include "controls/KXButton.h"
#include "editors/KXLayerEffectsAmountViewController.h"
#include "looks/KXPreset.h"
#include "menus/KXSuperMenu.h"
#include "presets/PictureTile.h"

// A look as the photograph would have it. The one that the active layer has shows its amount, which
// can be changed there; looks of the user have a menu.
class KXPresetCellController : public PictureTile {
public:
    KXPresetCellController();

    std::shared_ptr<KXPreset> preset() const { return m_preset; }
    void setPreset(const std::shared_ptr<KXPreset>& preset);
    void setPushed(const std::shared_ptr<KXLayer>& layer); // to which the look was given, or null

    std::function<void(bool isFavorite)> favoriteDidClick;
    std::function<std::shared_ptr<KXSuperMenu>()> makeContextMenu; // for a look of the user

    KXButton *favoriteButton, *moreButton;

protected:
    int heightBelowName() const override;
    void paintEvent(QPaintEvent* event) override;

private:
    KXButton* addButton(const char* name, const char* pictogram, const QString& toolTip);
    void showName();
    void showButtons();
    void showMenu(const QMouseEvent* event = nullptr);

    std::shared_ptr<KXPreset> m_preset;
    std::unique_ptr<KXLayerEffectsAmountViewController> m_amount;
    std::shared_ptr<KXSuperMenu> m_contextMenu;
};
