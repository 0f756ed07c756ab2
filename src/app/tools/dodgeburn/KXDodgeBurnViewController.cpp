#include "tools/dodgeburn/KXDodgeBurnViewController.h"

#include "editors/KXFiltersVCFactory.h"
#include "theme/theme.h"
#include "tools/dodgeburn/KXDodgeBurnSettings.h"

static const bool registered
    = KXFiltersVCFactory::registerFilterVC<KXDodgeBurnViewController>({"DodgeBurnAdjustmentLayer"});

KXDodgeBurnViewController::KXDodgeBurnViewController()
    : m_settings(std::make_shared<KXDodgeBurnSettings>())
{
}

QWidget* KXDodgeBurnViewController::makeView()
{
    auto* view = new QWidget;
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins(theme().margin, 0, theme().margin, theme().spacing);
    rows->setSpacing(theme().spacing);
    addOutlet(rows, amountContainer, "amountContainer");
    amountContainer->addContentWithFitToSize(m_amountViewController.view());
    addOperationButton(rows, "Paint Light and Shade", "btn_brush");
    return view;
}

void KXDodgeBurnViewController::setViewModel(std::shared_ptr<KXEffectViewModel> model)
{
    KXSegmentModeEffectViewController::setViewModel(std::move(model));
    m_amountViewController.setLayer(viewModel ? layerForSettings() : nullptr);
}

std::shared_ptr<KXFilterSettings> KXDodgeBurnViewController::effectSettings() { return m_settings; }

// All light of the filter; the effect itself does nothing.
std::shared_ptr<KXLayer> KXDodgeBurnViewController::layerForSettings() const
{
    const auto filter = viewModel->layer();
    return filter && !filter->subLayers().empty() ? filter->subLayers().front() : nullptr;
}
