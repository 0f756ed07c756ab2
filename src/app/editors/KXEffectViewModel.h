#pragma once

#include "document/KXDocument.h"
#include "models/KXAbstractModel.h"

// A parameter can't be edited now (true), or can again. Object: the parameter.
inline constexpr Notice<bool> KXEffectParamDisableNotificationName{
    "KXEffectParamDisableNotificationName"};

class KXEffectViewModel;

// What an editor may want to hear of its effect.
class KXEffectViewModelObservingProtocol : public KXModelObserver {
public:
    virtual void effectViewModelEffectParameterDidChange(
        KXEffectViewModel*, std::shared_ptr<KXEffectParameter> /*changed*/)
    {
    }
    virtual void effectViewModelEffectPresetDidChange(KXEffectViewModel*) { }
    virtual void effectViewModelEffectDidResetParams(KXEffectViewModel*) { }
    virtual void effectViewModelEditedLayerDidChange(KXEffectViewModel*) { }
};

// The effect that an editor shows, with the layer it belongs to. Holds neither of them; what has
// ended reads as null.
class KXEffectViewModel : public KXAbstractViewModel {
public:
    KXEffectViewModel(const std::shared_ptr<KXDocument>& mainModel,
        const std::shared_ptr<KXLayer>& layer, const std::shared_ptr<KXImageEffect>& effect);

    std::shared_ptr<KXDocument> mainModel() const { return m_mainModel.lock(); }
    std::shared_ptr<KXLayer> layer() const { return m_layer.lock(); }
    std::shared_ptr<KXImageEffect> effect() const { return m_effect.lock(); }

    // Tells each parameter whether it can be edited: not while its filter is off, nor while its own
    // condition forbids it.
    void validateAndNotifyEffectChildsEnabledState() const;

private:
    void observeEffect();

    const KXWeak<KXDocument> m_mainModel;
    const KXWeak<KXLayer> m_layer;
    const KXWeak<KXImageEffect> m_effect;
    KXObservers m_observers;
};
