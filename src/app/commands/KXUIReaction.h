#pragma once

#include "basics/KXWeak.h"
#include "commands/KXUIMark.h"
#include "document/KXContentProtocol.h"
#include "effects/HistoryGesture.h"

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

    // For the editing console: moves a value as its slider does, and not beyond its ends. What
    // follows quickly is one step of the history. False without such a parameter, or while a tool
    // keeps the filters away.
    bool reactionEffectIdentifier(
        const QString& effect, const QString& parameterIdentifier, double deltaValue);

private:
    bool react(qint64 mark, const QVariant& object, bool isForced);

    KXWeak<KXDocument> m_mainModel;
    std::weak_ptr<KXEffectParameter> m_turnedParameter; // the last one that the console moved
    HistoryGesture m_turn;
};
