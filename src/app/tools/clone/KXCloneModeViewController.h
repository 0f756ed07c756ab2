#pragma once

#include "tools/ToolStrip.h"

class BrushControls;

// The options of clone and stamp: whether strokes copy or take copies away, and the brush.
class KXCloneModeViewController : public ToolStrip {
public:
    KXButton *cloneButton = nullptr, *eraseButton = nullptr;
    BrushControls* brush = nullptr;

    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

protected:
    void addControls(QHBoxLayout* row) override;

private:
    void update();
};
