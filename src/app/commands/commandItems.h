#pragma once

#include "menus/KXSuperMenu.h"
#include "tables/KXUIMark.h"

#include <QVariant>

class KXDocument;

// The document that a menu is for; null while there is none.
using MenuDocument = std::function<std::shared_ptr<KXDocument>()>;
MenuDocument whileItLives(const std::shared_ptr<KXDocument>& document);

// A menu item that carries out a command, on this object if one is given. Title, key and state are
// the command's at the time when the menu opens, for the document that there is then.
KXSuperMenuItem* commandItem(
    KXUIMark mark, const MenuDocument& document, const QVariant& object = {});

// One for each of these; KXUIIdNotFound is a line.
void addCommands(KXSuperMenu& menu, std::initializer_list<KXUIMark> marks,
    const MenuDocument& document, const QVariant& object = {});
