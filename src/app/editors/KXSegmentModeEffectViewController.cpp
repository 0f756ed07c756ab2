#include "editors/KXSegmentModeEffectViewController.h"

#include "commands/KXUIReaction.h"
#include "editors/KXActiveFilterModel.h"
#include "resources/KXSLocalization.h"

void KXSegmentModeEffectViewController::addOperationButton(
    QLayout* to, KXButton*& button, const char* name, const char* title, const char* picture)
{
    addOutlet(to, button, name);
    button->setText(localized(title));
    button->setPictogram(picture);
    button->setCheckable(true);
    QObject::connect(
        button, &QAbstractButton::clicked, button, [this, &button] { onOperation(button); });
    m_operations.push_back(button);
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

void KXSegmentModeEffectViewController::reloadUI()
{
    KXCustomEffectViewController::reloadUI();
    modeDidChange();
}

// ---- the button

void KXSegmentModeEffectViewController::onOperation(KXButton* button)
{
    const auto document = viewModel->mainModel();
    if (document->appState()->isCurrentMode({KXModeTransit}))
        return button->toggle(); // as it was
    if (!button->isChecked())
        return closeOperation();
    m_operationInUse = button;
    beginOperation();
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
    KXUIReaction(*viewModel->mainModel()).reactionMark(KXUIIdEscReaction);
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
    const bool isPossible = belongsTo(viewModel->mainModel()->appState()->toMode(),
        ModeFamily::Hand | ModeFamily::Mask | ModeFamily::Effect);
    for (KXButton* button : m_operations) {
        const bool isItsOwn = !m_operationInUse || button == m_operationInUse;
        button->setChecked(isItsOwn && isSubjectOfMode());
        button->setEnabled(isPossible);
    }
}
