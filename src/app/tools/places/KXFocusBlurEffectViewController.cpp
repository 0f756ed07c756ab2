#include "editors/KXFiltersVCFactory.h"
#include "editors/ListWithOperation.h"
#include "tools/places/KXFocusBlurController.h"

namespace {

// The editor of the blur around an oval, which is placed while the hand stays in use.
class KXFocusBlurEffectViewController : public ListWithOperation {
public:
    void setViewModel(std::shared_ptr<KXEffectViewModel> model) override;

private:
    quint64 modeForEffect() const override { return KXModeHand; }
    void addButtons(QBoxLayout* row) override
    {
        addOperationButton(row, "Focus Area", "radial_mask");
    }
    void beginOperation() override;
    void closeOperation() override;
    bool isSubjectOfMode() const override;
    void openArea();

    KXObservers m_areaObservers;
    bool m_waitsForHand = false; // while another tool comes to its end
};

}

void KXFocusBlurEffectViewController::setViewModel(std::shared_ptr<KXEffectViewModel> model)
{
    m_areaObservers.clear();
    m_waitsForHand = false;
    ListWithOperation::setViewModel(std::move(model));
    const auto document = viewModel ? viewModel->mainModel() : nullptr;
    if (!document)
        return;
    const auto& state = document->appState();
    m_areaObservers.add(kKXEffectAboveHandDidChange, state, [this] { modeDidChange(); });
    m_areaObservers.add(kKXForceShowSubbar, state, [this] { m_waitsForHand = false; });
    m_areaObservers.add(kKXTransitEndNotification, state, [this] {
        if (std::exchange(m_waitsForHand, false))
            openArea();
    });
}

void KXFocusBlurEffectViewController::beginOperation()
{
    const auto state = viewModel->mainModel()->appState();
    m_waitsForHand = !state->isCurrentMode({KXModeHand});
    if (m_waitsForHand)
        state->transitStartWithRelease(KXModeHand);
    else
        openArea();
}

void KXFocusBlurEffectViewController::openArea()
{
    const auto effect = viewModel->effect();
    if (!effect)
        return;
    if (!effect->hasChanges()) // else there would be nothing to see of the area
        effect->parameterWithIdentifier("Amount")->setValue(50);
    const auto state = viewModel->mainModel()->appState();
    state->setFilterCatalogVisible(false); // lies over the picture
    state->showAboveHand([effect](const Canvas& canvas) {
        return std::make_unique<KXFocusBlurController>(canvas, effect);
    });
}

void KXFocusBlurEffectViewController::closeOperation()
{
    viewModel->mainModel()->appState()->showAboveHand(nullptr);
}

bool KXFocusBlurEffectViewController::isSubjectOfMode() const
{
    const auto effect = viewModel->mainModel()->appState()->effectAboveHand();
    return effect && effect == viewModel->effect();
}

static const bool registered
    = KXFiltersVCFactory::registerFilterVC<KXFocusBlurEffectViewController>(
        {"VQRLFocusBlurEffect"});
