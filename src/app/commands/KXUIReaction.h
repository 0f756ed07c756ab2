#pragma once

#include "basics/KXWeak.h"
#include "commands/KXUIMark.h"
#include "document/KXContentProtocol.h"

#include <QVariantMap>

// Carries out commands on one document, each as the table in commands.cpp says.
class KXUIReaction : public KXContentProtocol {
public:
    void setMainModel(std::shared_ptr<KXDocument> model) override { m_mainModel = model; }

    // True when the command is known. Where it is disabled, that is all.
    bool reactionMark(qint64 mark, const QVariant& withObject = {});
    bool reactionIdentifier(const QString& identifier, const QVariant& withObject = {});
    bool forceReactionMark(qint64 mark); // also where it is disabled

    bool isEnabled(qint64 mark) const; // now; never where it does nothing yet

private:
    bool react(qint64 mark, const QVariant& object, bool isForced);

    KXWeak<KXDocument> m_mainModel;
};

// Return was pressed in the merge dialog, object: the document.
inline constexpr char kKXCreateHDRNotification[] = "kKXCreateHDRNotification";
