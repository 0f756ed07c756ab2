#include "commands/KXUIReaction.h"

#include "classes/classes.h"
#include "document/KXLyrDocument.h"

static const bool registered = registerClass<KXUIReaction>();

bool KXUIReaction::reactionMark(qint64 mark, const QVariant& withObject)
{
    const auto document = std::dynamic_pointer_cast<KXLyrDocument>(m_mainModel.lock());
    if (!document)
        return false;
    switch (mark) {
    case KXUIIdCreateHDR:
        document->reactionKXUIIdCreateHDR(withObject.toMap());
        return true;
    case KXUIIdCancelHDR:
        document->reactionKXUIIdCancelHDR();
        return true;
    }
    return false;
}
