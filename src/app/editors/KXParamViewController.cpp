#include "editors/KXParamViewController.h"

#include "classes/classes.h"
#include "editors/KXContinuousParamViewController.h"
#include "editors/KXDiscreteParamViewController.h"
#include "editors/KXEffectViewModel.h"

void KXParamViewController::setParameter(const Parameter& parameter)
{
    if (parameter && parameter == m_parameter.lock())
        return;
    if (isViewLoaded())
        parameterWillChange();
    m_parameter = parameter;
    m_parameterObservers.clear();
    if (!parameter)
        return;
    m_identifier = parameter->identifier();
    if (isViewLoaded())
        observeNotificationsFromParameter();
}

void KXParamViewController::viewDidLoad()
{
    if (m_parameter)
        observeNotificationsFromParameter();
}

// Only with a view, which shows what they tell.
void KXParamViewController::observeNotificationsFromParameter()
{
    m_parameterObservers.add(
        KXEffectParamResetNotification, parameter(), [this] { parameterWasReset(); });
    m_parameterObservers.add(
        KXEffectParamDidChangeNotification, parameter(), [this] { parameterValueDidChange(); });
    m_parameterObservers.add(KXEffectParamDisableNotificationName, parameter(),
        [this](bool isDisabled) { parameterDisable(isDisabled); });
    parameterDidChange();
}

std::shared_ptr<KXParamViewController> KXParamViewControllersFactory::controllerForParameter(
    const KXParamViewController::Parameter& parameter)
{
    auto controller = makeInstanceOfClass<KXParamViewController>(parameter->viewControllerType());
    if (!controller && !parameter->discreteValues().isEmpty())
        controller = std::make_shared<KXDiscreteParamViewController>();
    if (!controller)
        controller = std::make_shared<KXContinuousParamViewController>();
    controller->setParameter(parameter);
    return controller;
}
