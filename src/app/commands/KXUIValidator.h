#pragma once

#include "controls/KXAbstractButton.h"
#include "keys/KXUnicodeService.h"

#include <QVariant>

#include <memory>
#include <optional>

class KXDocument;

// Tells how the element of a command looks now: a menu item, a button. The object is what the
// command would work on; without a mode the current one counts. Without a document all commands are
// disabled.
class KXUIValidator {
public:
    using Mode = std::optional<quint64>;

    KXUIValidator() = default;
    explicit KXUIValidator(KXDocument& document);

    bool enabledMark(qint64 mark, const QVariant& withObject = {}, Mode forMode = {}) const;
    bool hiddenMark(qint64 mark, Mode forMode = {}) const;
    bool changeModeMark(qint64 mark, Mode forMode = {}) const; // the mode is left first
    bool stateMark(qint64 mark) const; // a check mark, a pushed button
    // Null where the element has its own.
    QString titleMark(qint64 mark, const QVariant& withObject = {}) const;
    static KXUnicodeValues keyEquivalentMark(qint64 mark); // on this keyboard
    QString toolTipMark(qint64 mark) const; // title and key
    QString hintMark(qint64 mark) const; // what to do first; empty where there is nothing to tell

    void validate(KXAbstractButton* control) const; // all of them, by its identifier

private:
    quint64 modeOr(Mode mode) const;

    std::shared_ptr<KXDocument> m_document;
};
