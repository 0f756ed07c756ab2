#include "editors/KXALCParameterViewController.h"

#include "classes/classes.h"
#include "resources/KXSLocalization.h"
#include "theme/theme.h"

static const bool registered = registerClass<KXALCParameterViewController, KXParamViewController>();

QWidget* KXALCParameterViewController::makeView()
{
    ALCCheck = new QCheckBox;
    ALCCheck->setObjectName("ALCCheck");
    ALCCheck->setFont(kitFont());
    ALCCheck->setMinimumHeight(theme().controlHeight); // apart from a slider below
    QObject::connect(ALCCheck, &QAbstractButton::clicked, ALCCheck, [this](bool isOn) {
        if (parameter())
            parameter()->setValue(isOn ? parameter()->discreteValuesMultiplier() : 0);
    });
    return ALCCheck;
}

void KXALCParameterViewController::parameterDidChange()
{
    ALCCheck->setText(localized(parameter()->name()));
    ALCCheck->setChecked(parameter()->value() > 0);
}
