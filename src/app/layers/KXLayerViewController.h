#pragma once

#include "controllers/KXAbstractViewController.h"
#include "controls/KXButton.h"
#include "layers/KXLayerViewModel.h"
#include "layers/KXMaskPreviewController.h"
#include "text/KXEditableTextField.h"

// A row of the layer list: the pictures of a layer and its mask, its name, and the buttons that
// draw the mask and hide the layer. Clicks beside them are the list's.
class KXLayerViewController : public KXAbstractViewController<KXLayerViewModel> {
public:
    KXLayerViewController();

    void setLayer(const std::shared_ptr<KXDocument>& mainModel,
        const std::shared_ptr<KXLayer>& layer, bool isChosen);
    void editName();

    std::function<void(const QMouseEvent* press)> showMenu; // null: asked for by the keyboard

    ThumbnailView* imageViewImageLayerPreview = nullptr;
    KXEditableTextField* layerNameField = nullptr;
    KXButton *brushButton = nullptr, *disableStateButton = nullptr;

protected:
    QWidget* makeView() override;
    void configureUI() override;
    void reloadUI() override;

private:
    void showColors();
    void showName();
    void showBrushButton();
    void showStateButton();
    void updateImageLayerPreview();

    KXMaskPreviewController m_maskPreviewController;
};
