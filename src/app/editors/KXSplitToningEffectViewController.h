#pragma once

#include "editors/KXCustomEffectViewController.h"

// The editor of the split toning: beside the sliders of highlights and shadows stands their color.
class KXSplitToningEffectViewController : public KXCustomEffectViewController {
public:
    KXAbstractBackgroundView *highlightsColorView = nullptr, *shadowsColorView = nullptr;

protected:
    QWidget* makeView() override;
    void updateUI() override;

private:
    KXAbstractBackgroundView* addTone(QVBoxLayout* rows, const QString& tone);
    void updateTone(const QString& tone, KXAbstractBackgroundView& swatch);
};
