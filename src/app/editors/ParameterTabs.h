#pragma once

#include "controls/KXSSegmentedControl.h"

// Tabs of an effect with many parameters, at the top of its editor.
class ParameterTabs : public KXSSegmentedControl {
public:
    ParameterTabs();
};
