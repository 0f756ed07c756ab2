#include "window/commandItems.h"

#include "commands/KXUIReaction.h"
#include "commands/KXUIValidator.h"
#include "commands/KXUserInterfaceService.h"
#include "commands/commands.h"
#include "document/KXDocument.h"
#include "resources/KXSLocalization.h"

KXSuperMenuItem* commandItem(KXUIMark mark, std::function<std::shared_ptr<KXDocument>()> document)
{
    auto* item = KXSuperMenuItem::itemWithTitle(
        localized(commandWithMark(mark).title), [document](KXSuperMenuItem* chosen) {
            if (const auto current = document())
                current->reaction()->reactionIdentifier(chosen->kxIdentifier);
        });
    item->kxIdentifier = KXUserInterfaceService::sharedInstance().identifierForMark(mark);
    item->keyEquivalent = KXUIValidator::keyEquivalentMark(mark);
    item->validate = [mark, document](KXSuperMenuItem* shown) {
        const auto current = document();
        if (!current)
            return false;
        shown->setText(current->validator()->titleMark(mark));
        shown->setChecked(current->validator()->stateMark(mark));
        shown->setVisible(!current->validator()->hiddenMark(mark));
        return current->validator()->enabledMark(mark);
    };
    return item;
}
