#pragma once

#include "commands/KXUIMark.h"
#include "menus/KXSuperMenuItem.h"

class KXDocument;

// A menu item that carries out a command. Title, key and state are the command's at the time when
// the menu opens, for the document that there is then.
KXSuperMenuItem* commandItem(KXUIMark mark, std::function<std::shared_ptr<KXDocument>()> document);
