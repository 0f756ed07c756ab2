#include "commands/KXUIReaction.h"

#include "commands/KXUIValidator.h"
#include "commands/KXUserInterfaceService.h"
#include "document/KXDocument.h"
#include "tables/commands.h"

KXUIReaction::KXUIReaction(KXDocument& document)
    : m_document(document.shared_from_this())
{
}

bool KXUIReaction::react(qint64 mark, const QVariant& object, bool isForced) const
{
    const Command& command = commandWithMark(mark);
    if (command.mark == KXUIIdNotFound)
        return false;

    const KXUIValidator validator(*m_document);
    const quint64 mode = m_document->appState()->currentMode();
    if (validator.changeModeMark(mark))
        m_document->appState()->leaveEffect();
    if (!command.doesSomething())
        return false;
    if (!isForced && !validator.enabledMark(mark, object, mode))
        return true;
    if (command.reaction)
        command.reaction(*m_document, object);
    else
        m_document->appState()->transitStartWithRelease(command.mode);
    return true;
}

bool KXUIReaction::reactionMark(qint64 mark, const QVariant& withObject) const
{
    return react(mark, withObject, false);
}

bool KXUIReaction::reactionIdentifier(const QString& identifier, const QVariant& withObject) const
{
    return reactionMark(
        KXUserInterfaceService::sharedInstance().markForIdentifier(identifier), withObject);
}

bool KXUIReaction::forceReactionMark(qint64 mark) const { return react(mark, {}, true); }

static const bool registered = registerExecutor(
    [](KXDocument& document, qint64 mark) { KXUIReaction(document).reactionMark(mark); });
