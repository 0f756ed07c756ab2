#pragma once

#include "controls/KXAbstractButton.h"

// The application's own panels use the same button.
using KXButton = KXAbstractButton;
