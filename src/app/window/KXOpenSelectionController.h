#pragma once

#include "basics/KXWeak.h"
#include "menus/KXSuperMenu.h"

class KXDocument;

// The menu of the top bar's Open button.
class KXOpenSelectionController : public KXSuperMenu {
public:
    explicit KXOpenSelectionController(const KXWeak<KXDocument>& document);
};
