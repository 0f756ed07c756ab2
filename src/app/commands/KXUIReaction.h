#pragma once

#include "basics/KXWeak.h"
#include "commands/KXUIMark.h"
#include "document/KXContentProtocol.h"

#include <QVariantMap>

// Carries out commands on one document.
class KXUIReaction : public KXContentProtocol {
public:
    void setMainModel(std::shared_ptr<KXDocument> model) override { m_mainModel = model; }

    bool reactionMark(qint64 mark, const QVariant& withObject = {}); // false: nobody knows it

private:
    KXWeak<KXDocument> m_mainModel;
};

// Return was pressed in the merge dialog, object: the document.
inline constexpr char kKXCreateHDRNotification[] = "kKXCreateHDRNotification";
