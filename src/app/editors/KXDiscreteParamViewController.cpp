#include "editors/KXDiscreteParamViewController.h"

#include "resources/KXSLocalization.h"

static constexpr double kValueOfStep = 10; // from one text of the list to the next

QWidget* KXDiscreteParamViewController::makeView()
{
    popUp = new PopUpRow;
    popUp->setObjectName("popUp");
    popUp->didChoose = [this](int index) {
        if (parameter())
            parameter()->setValue(index * kValueOfStep);
    };
    return popUp;
}

void KXDiscreteParamViewController::parameterDidChange()
{
    popUp->setTitle(localized(parameter()->name()));
    popUp->setChoices(parameter()->discreteValues());
    parameterValueDidChange();
}

void KXDiscreteParamViewController::parameterValueDidChange()
{
    popUp->setSelectedIndex(int(std::round(parameter()->value() / kValueOfStep)));
}
