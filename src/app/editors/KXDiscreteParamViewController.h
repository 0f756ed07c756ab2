#pragma once

#include "editors/KXParamViewController.h"
#include "editors/PopUpRow.h"

// A choice from a list of values as a pop-up menu.
class KXDiscreteParamViewController : public KXParamViewController {
public:
    PopUpRow* popUp = nullptr;

protected:
    QWidget* makeView() override;
    void parameterDidChange() override;
    void parameterValueDidChange() override;
};
