#pragma once

#include "commands/commandItems.h"

class KXSuperMenu;

// Filters of other makers: those that come with a program, the latest used, and all others.
std::shared_ptr<KXSuperMenu> pluginsMenu(const MenuDocument& document); // as they are now
void fillPluginsMenu(KXSuperMenu& menu, const MenuDocument& document); // each time that it opens
