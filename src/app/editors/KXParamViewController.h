#pragma once

#include "document/KXViewController.h"
#include "layers/KXImageEffect.h"

// Base for the editors of one parameter of an effect. They write what the user does into the
// parameter and hear of all that happens to it elsewhere.
class KXParamViewController : public KXViewController {
public:
    using Parameter = std::shared_ptr<KXEffectParameter>;

    Parameter parameter() const { return m_parameter.lock(); } // null once it has ended
    void setParameter(const Parameter& parameter); // null: observes nothing until the next one
    QString identifier() const { return m_identifier; } // of the last one

protected:
    void viewDidLoad() override;

    // There is a view whenever these are called, and a parameter for all but the first.
    virtual void parameterWillChange() { } // the hand may still hold the control
    virtual void parameterDidChange() { } // to another parameter
    virtual void parameterValueDidChange() { parameterDidChange(); }
    virtual void parameterWasReset() { } // before its value comes
    virtual void parameterDisable(bool isDisabled) { view()->setEnabled(!isDisabled); }

private:
    void observeNotificationsFromParameter();

    KXWeak<KXEffectParameter> m_parameter;
    QString m_identifier;
    KXObservers m_parameterObservers;
};

// Makes the editor of a parameter: the one that it names, else a pop-up menu for a list of values,
// else a slider.
class KXParamViewControllersFactory {
public:
    static std::shared_ptr<KXParamViewController> controllerForParameter(
        const KXParamViewController::Parameter& parameter);
};
