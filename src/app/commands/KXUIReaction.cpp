#include "commands/KXUIReaction.h"

#include "classes/classes.h"
#include "commands/KXUserInterfaceService.h"
#include "commands/commands.h"
#include "document/KXDocument.h"

static const bool registered = registerClass<KXUIReaction>();

static const Command* commandWithMark(qint64 mark)
{
    const auto found = std::ranges::find(commands(), mark, &Command::mark);
    return found == commands().end() ? nullptr : &*found;
}

bool KXUIReaction::isEnabled(qint64 mark) const
{
    const auto document = m_mainModel.lock();
    const Command* command = commandWithMark(mark);
    return document && command && command->reaction
        && KXUserInterfaceService::sharedInstance().enabled(
            command->mark, document->appState()->currentMode())
        && (!command->isPossible || command->isPossible(*document));
}

bool KXUIReaction::react(qint64 mark, const QVariant& object, bool isForced)
{
    const auto document = m_mainModel.lock();
    const Command* command = commandWithMark(mark);
    if (!document || !command || !command->reaction)
        return false;
    if (isForced || isEnabled(mark))
        command->reaction(*document, object);
    return true;
}

bool KXUIReaction::reactionMark(qint64 mark, const QVariant& withObject)
{
    return react(mark, withObject, false);
}

bool KXUIReaction::reactionIdentifier(const QString& identifier, const QVariant& withObject)
{
    return reactionMark(
        KXUserInterfaceService::sharedInstance().markForIdentifier(identifier), withObject);
}

bool KXUIReaction::forceReactionMark(qint64 mark) { return react(mark, {}, true); }
