#pragma once

#include "effects/KXCustomEffectViewController.h"

// The editor of the split toning: beside the sliders of highlights and shadows stands their color.
class KXSplitToningEffectViewController : public KXCustomEffectViewController {
public:
    KXAbstractBackgroundView *highlightsColorView = nullptr, *shadowsColorView = nullptr;

protected:
    QWidget* makeView() override;
    void reloadUI() override;

private:
    KXAbstractBackgroundView* addTone(QVBoxLayout* rows, const QString& tone);
    void addSlider(QLayout* rows, const QString& identifier);
    void updateUI();
    void updateTone(const QString& tone, KXAbstractBackgroundView& swatch);
    void effectViewModelEffectParameterDidChange(
        KXEffectViewModel*, std::shared_ptr<KXEffectParameter>) override;

    QMap<QString, KXContainer*> m_sliders; // by parameter
};
