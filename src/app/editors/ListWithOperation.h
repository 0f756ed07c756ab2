#pragma once

#include "editors/KXSegmentModeEffectViewController.h"

// All parameters of an effect below each other, then the buttons that lead to the canvas.
class ListWithOperation : public KXSegmentModeEffectViewController {
protected:
    void reloadUI() override;
    virtual void addButtons(QBoxLayout* row) = 0;
};
