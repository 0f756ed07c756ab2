#pragma once

#include "tables/KXUIMark.h"

#include <QVariant>

#include <memory>

class KXDocument;

// Carries out commands on a document, each as its row says. Every menu, button and key ends here.
class KXUIReaction {
public:
    explicit KXUIReaction(KXDocument& document);

    // True when the command is known. Where it is disabled, that is all; where it leaves an effect
    // first, it does so also then.
    bool reactionMark(qint64 mark, const QVariant& withObject = {}) const;
    bool reactionIdentifier(const QString& identifier, const QVariant& withObject = {}) const;
    bool forceReactionMark(qint64 mark) const; // also where it is disabled

private:
    bool react(qint64 mark, const QVariant& object, bool isForced) const;

    std::shared_ptr<KXDocument> m_document; // held, since a command may close it
};
