#include "tools/bands/KXTopBottomViewModel.h"

#include "editors/KXActiveFilterModel.h"

KXTopBottomViewModel::KXTopBottomViewModel(const std::shared_ptr<KXDocument>& document)
    : PlacedEffect(document->appState()->settings<KXActiveFilterModel>()->topBottomEffect)
{
}

QString KXTopBottomViewModel::title() const
{
    static const QHash<QString, QString> titles{
        {"VQRLAdjustableGraduatedEffect", "Adjustable Gradient"},
        {"VQRLToolGraduatedNaturalDensityEffect", "Top & Bottom Lighting"},
        {"VQRLBiColorEffect", "Bi-Color Toning"}};
    return m_effect ? titles.value(m_effect->idForPreset()) : QString();
}
