#pragma once

#include "controls/KXAbstractButton.h"

// The button of the application's own panels is no other.
using KXButton = KXAbstractButton;
