#pragma once

#include "controllers/KXCollapsedContainer.h"
#include "controls/KXButton.h"
#include "editors/KXEffectViewController.h"

// The editor of black and white. Its filters of colored glass and its sliders can be folded away
// below a bar.
class KXBWHeaderViewController : public KXEffectViewController {
public:
    KXButton* advancedButton = nullptr;
    KXCollapsedContainer* content = nullptr;

    void setViewModel(std::shared_ptr<KXEffectViewModel> model) override;

protected:
    QWidget* makeView() override;
    void reloadUI() override { } // the list does

private:
    void setOpen(bool isOpen, bool animated);

    KXEffectViewController m_list;
    bool m_isOpen = true;
};
