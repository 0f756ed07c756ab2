#pragma once

#include "controllers/KXBundleViewController.h"

#include <functional>

class KXLuminocityMaskNumbersBarView;
class QPushButton;

// Chooses the zones of light in which a mask works. Nothing shows it yet but the gallery: what the
// zones do to a mask is still open.
class KXLuminocityMaskToolController : public KXBundleViewController {
public:
    QPushButton *showMaskButton = nullptr, *selectAllButton = nullptr;
    QPushButton *cancelButton = nullptr, *applyButton = nullptr;
    KXLuminocityMaskNumbersBarView* numbersBarView = nullptr;

    std::function<void()> applyButtonClicked, cancelButtonClicked;

protected:
    QWidget* makeView() override;
};
