#include "commands/commandItems.h"

#include "commands/KXUIReaction.h"
#include "commands/KXUIValidator.h"
#include "commands/KXUserInterfaceService.h"
#include "document/KXDocument.h"
#include "resources/KXSLocalization.h"
#include "tables/commands.h"

MenuDocument whileItLives(const std::shared_ptr<KXDocument>& document)
{
    return [weak = std::weak_ptr(document)] { return weak.lock(); };
}

KXSuperMenuItem* commandItem(KXUIMark mark, const MenuDocument& document, const QVariant& object)
{
    auto* item = KXSuperMenuItem::itemWithTitle(
        localized(commandWithMark(mark).title), [document, object](KXSuperMenuItem* chosen) {
            if (const auto current = document())
                KXUIReaction(*current).reactionIdentifier(chosen->kxIdentifier, object);
        });
    item->kxIdentifier = KXUserInterfaceService::sharedInstance().identifierForMark(mark);
    item->keyEquivalent = KXUIValidator::keyEquivalentMark(mark);
    item->validate = [mark, document, object](KXSuperMenuItem* shown) {
        const auto current = document();
        if (!current)
            return false;
        shown->setText(KXUIValidator(*current).titleMark(mark, object));
        shown->setChecked(KXUIValidator(*current).stateMark(mark));
        shown->setVisible(!KXUIValidator(*current).hiddenMark(mark));
        return KXUIValidator(*current).enabledMark(mark, object);
    };
    return item;
}

void addCommands(KXSuperMenu& menu, std::initializer_list<KXUIMark> marks,
    const MenuDocument& document, const QVariant& object)
{
    for (const KXUIMark mark : marks)
        menu.addItem(mark == KXUIIdNotFound ? KXSuperMenuItem::separatorItem()
                                            : commandItem(mark, document, object));
}
