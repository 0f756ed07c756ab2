#include "window/KXOpenSelectionController.h"

#include "commands/commandItems.h"
#include "menus/KXAppStyleMenuItem.h"
#include "resources/pictures.h"

KXOpenSelectionController::KXOpenSelectionController(const KXWeak<KXDocument>& document)
    : KXSuperMenu(applicationToolBarStyle())
{
    settings.senderPosition = 1;
    const std::pair<KXUIMark, const char*> choices[]
        = {{KXUIIdOpenDocument, "openIcon"}, {KXUIIdBatch, "batchIcon"}};
    for (const auto& [mark, picture] : choices) {
        KXSuperMenuItem* item = commandItem(mark, [document] { return document.lock(); });
        item->settings = itemApplicationStyle();
        item->stateless = true;
        item->setIcon(properImageNamed(picture));
        addItem(item);
    }
}
