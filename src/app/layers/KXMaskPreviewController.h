#pragma once

#include "controllers/KXBundleViewController.h"
#include "document/KXDocument.h"
#include "layers/KXMaskImageView.h"

// Shows the mask of a layer in a row, and switches it off and on by a click with Shift; a right
// click opens the menu of the mask. Without a mask it takes no room.
class KXMaskPreviewController : public KXBundleViewController {
public:
    void setLayer(
        const std::shared_ptr<KXDocument>& document, const std::shared_ptr<KXLayer>& layer);
    void updateMaskPreview();
    bool showMenu(const QMouseEvent* press); // false: it was pressed beside the mask

    KXMaskImageView* maskImageView = nullptr;

protected:
    QWidget* makeView() override;

private:
    void scheduleMaskPreviewUpdate();

    KXWeak<KXDocument> m_document;
    KXWeak<KXLayer> m_layer;
    KXDelayedCall m_update;
};
