#include "effects/KXSegmentModeEffectViewController.h"

#include "commands/KXUIReaction.h"
#include "effects/KXActiveFilterModel.h"
#include "resources/KXSLocalization.h"

void KXSegmentModeEffectViewController::addOperationButton(
    QLayout* to, const char* title, const char* picture)
{
    addOutlet(to, operationButton, "operationButton");
    operationButton->setText(localized(title));
    operationButton->setPictogram(picture);
    operationButton->setCheckable(true);
    QObject::connect(
        operationButton, &QAbstractButton::clicked, operationButton, [this] { onOperation(); });
}

void KXSegmentModeEffectViewController::setViewModel(std::shared_ptr<KXEffectViewModel> model)
{
    m_modeObservers.clear();
    KXCustomEffectViewController::setViewModel(std::move(model));
    const auto document = viewModel ? viewModel->mainModel() : nullptr;
    if (!document)
        return;
    for (const auto& notice : {kKXTransitStartNotification, kKXForceShowSubbar})
        m_modeObservers.add(notice, document->appState(), [this] { modeDidChange(); });
}

// ---- the button

void KXSegmentModeEffectViewController::onOperation()
{
    const auto document = viewModel->mainModel();
    if (document->appState()->isCurrentMode({KXModeTransit}))
        operationButton->toggle(); // as it was
    else if (operationButton->isChecked())
        beginOperation();
    else
        closeOperation();
}

void KXSegmentModeEffectViewController::beginOperation()
{
    const auto state = viewModel->mainModel()->appState();
    const auto settings = effectSettings();
    state->currentModeFilterSettings = settings;
    if (settings) {
        settings->effect = viewModel->effect();
        settings->layer = layerForSettings();
    } else {
        state->settings<KXActiveFilterModel>()->topBottomEffect = viewModel->effect();
    }
    state->transitStartWithRelease(modeForEffect());
}

void KXSegmentModeEffectViewController::closeOperation()
{
    viewModel->mainModel()->reaction()->reactionMark(KXUIIdEscReaction);
}

// ---- the mode

bool KXSegmentModeEffectViewController::isSubjectOfMode() const
{
    const auto state = viewModel->mainModel()->appState();
    if (!state->isToMode({modeForEffect()}))
        return false;
    const auto settings = state->effectSettings<KXFilterSettings>();
    const auto& subject
        = settings ? settings->effect : state->settings<KXActiveFilterModel>()->topBottomEffect;
    return subject.lock() == viewModel->effect();
}

void KXSegmentModeEffectViewController::modeDidChange()
{
    if (!operationButton)
        return;
    operationButton->setChecked(isSubjectOfMode());
    operationButton->setEnabled(belongsTo(viewModel->mainModel()->appState()->toMode(),
        ModeFamily::Hand | ModeFamily::Mask | ModeFamily::Effect));
}
