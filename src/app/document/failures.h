#pragma once

#include "basics/Result.h"

class QWidget;

// Shows the title and the reason when something did not work. True when it did.
bool succeeded(const Result<>& result, const char* titleOfFailure, QWidget* window);
