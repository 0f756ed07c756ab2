#pragma once

#include "controllers/KXBundleViewController.h"
#include "controllers/KXContainer.h"

// A strip below the canvas for what a tool needs there: as large as that, and gone without it.
class KXPreviewAdditionalToolbar : public KXBundleViewController {
public:
    void showView(QWidget* shown); // in place of the one before; it stays the caller's
    void hide();

protected:
    QWidget* makeView() override;

private:
    KXContainer* m_container = nullptr;
};
