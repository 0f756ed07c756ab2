#pragma once

#include "tools/ToolStrip.h"
#include "tools/bands/KXTopBottomViewModel.h"

class ValueView;

// The options of a band across the picture.
class KXTopBottomTuningModeViewController : public ToolStrip {
public:
    QLabel* titleLabel = nullptr;
    std::vector<ValueView*> values; // rotation, shift, blend

    void setMainModel(std::shared_ptr<KXDocument> model) override;

protected:
    bool hasCancel() const override { return false; }
    void addControls(QHBoxLayout* row) override;

private:
    std::unique_ptr<KXTopBottomViewModel> m_band;
};
