#pragma once

#include "commands/commandItems.h"

// Tools for developers, and what the product doesn't offer yet.
void fillDeveloperMenu(KXSuperMenu& menu, const MenuDocument& document);
