#pragma once

#include "controllers/KXAbstractViewController.h"
#include "controls/KXButton.h"
#include "filters/KXFilterViewModel.h"
#include "layers/KXMaskPreviewController.h"

class QLabel;

// The head of a filter's row: its name, orange while it changes the picture, its mask, and under
// the mouse the buttons that draw the mask, reset the filter and switch it off. Clicks beside them
// are the list's.
class KXAdjustListHeaderController : public KXAbstractViewController<KXFilterViewModel> {
public:
    KXButton *nameButton = nullptr, *brushButton = nullptr, *resetButton = nullptr,
             *btnEnable = nullptr;
    QLabel* blendLabel = nullptr; // how it mixes, if not as usual

    bool showMaskMenu(const QMouseEvent* press); // false: it was pressed beside the mask

protected:
    QWidget* makeView() override;
    void configureUI() override;
    void reloadUI() override;

private:
    KXButton* addButton(QLayout* columns, KXButton*& button, const char* name);

    KXMaskPreviewController m_maskPreviewController;
};
