#pragma once

#include "tools/ToolStrip.h"
#include "tools/erase/KXEraseSettings.h"

class BrushValueView;

// The options of the erase tool: how things are marked, and what happens with the marks.
class KXEraseModeOptionSegment : public ToolStrip {
public:
    KXButton *brushButton = nullptr, *eraseButton = nullptr, *poligonButton = nullptr;
    BrushValueView* size = nullptr;
    QPushButton *eraseMarkedButton = nullptr, *clearButton = nullptr;

    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

protected:
    void addControls(QHBoxLayout* row) override;
    void viewDidLoad() override;

private:
    KXEraseSettings& settings() const;
    void chooseMode(KXEraseSettings::DrawMode mode);
    void update();
};
