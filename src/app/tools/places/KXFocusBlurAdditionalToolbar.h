#pragma once

#include "controllers/KXBundleViewController.h"
#include "controls/KXButton.h"

// The bar below the picture while the sharp oval is placed.
class KXFocusBlurAdditionalToolbar : public KXBundleViewController {
public:
    KXButton* focusAreaButton = nullptr; // pushed while the oval is shown
    KXButton* applyButton = nullptr;

    std::function<void()> focusButtonDidClick, applyButtonDidClick;

protected:
    QWidget* makeView() override;
};
