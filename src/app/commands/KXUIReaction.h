#pragma once

#include "basics/KXWeak.h"
#include "commands/KXUIMark.h"
#include "document/KXContentProtocol.h"

#include <QVariant>

// Carries out commands on one document, each as the table in commands.cpp says. Every menu, button
// and key ends here.
class KXUIReaction : public KXContentProtocol {
public:
    void setMainModel(std::shared_ptr<KXDocument> model) override { m_mainModel = model; }

    // True when the command is known. Where it is disabled, that is all; where it leaves an effect
    // first, it does so also then.
    bool reactionMark(qint64 mark, const QVariant& withObject = {});
    bool reactionIdentifier(const QString& identifier, const QVariant& withObject = {});
    bool forceReactionMark(qint64 mark); // also where it is disabled

    // For the editing console. The value stays within its range; false without such a parameter.
    bool reactionEffectIdentifier(
        const QString& effect, const QString& parameterIdentifier, double deltaValue);

private:
    bool react(qint64 mark, const QVariant& object, bool isForced);

    KXWeak<KXDocument> m_mainModel;
};
