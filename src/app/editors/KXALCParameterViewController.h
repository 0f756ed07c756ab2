#pragma once

#include "editors/KXParamViewController.h"

#include <QCheckBox>

// A parameter that is on or off.
class KXALCParameterViewController : public KXParamViewController {
public:
    QCheckBox* ALCCheck = nullptr;

protected:
    QWidget* makeView() override;
    void parameterDidChange() override;
};
