#pragma once

#include "tables/KXUIMark.h"

#include "keys/KXUnicodeService.h"

#include <QMap>
#include <QVariantMap>

#include <optional>

// How a command behaves in a mode.
struct KXUIBehavior {
    bool hidden = false;
    bool enable = true;
    bool changeMode = false; // an effect's own mode is left before the command runs
};

// Knows the commands by mark, name and key, and how each behaves in every mode. The rules for that
// are the resource kxuiZq5.plist; a developer may try others from the Documents folder.
class KXUserInterfaceService {
public:
    static KXUserInterfaceService& sharedInstance();

    KXUIMark markForIdentifier(const QString& identifier) const;
    KXUIMark markForUnicodeValues(KXUnicodeValues key) const;
    QString identifierForMark(KXUIMark mark) const; // null for an unknown number

    // KXUIIdNotFound has no behavior, so that the three questions answer no. Whatever else the
    // rules don't mention is shown and enabled.
    std::optional<KXUIBehavior> behaviorForMark(KXUIMark mark, quint64 mode) const;
    std::optional<KXUIBehavior> behaviorForUnicodeValues(KXUnicodeValues key, quint64 mode) const;
    bool hidden(KXUIMark mark, quint64 mode) const;
    bool enabled(KXUIMark mark, quint64 mode) const;
    bool changedMode(KXUIMark mark, quint64 mode) const;

    // Names for people: "Select Clone", "Brush". Null for an unknown number.
    QString uiidPresent(KXUIMark mark) const;
    QString modePresent(quint64 mode) const;

    // To zq5export.plist and from zq5import.plist. The message tells how the last one went.
    void exportRules();
    void importRules();
    QString exportImportMessage() const { return m_exportImportMessage; }

private:
    KXUserInterfaceService();

    const QMap<KXUIMark, QString> m_identifiers;
    const QMap<char16_t, QMap<quint64, KXUIMark>> m_hotkeys;
    const QMap<quint64, QString> m_modes;
    QVariantMap m_rules; // by command, then by mode, as read; any entry may be of a wrong type
    QString m_exportImportMessage;
};

// The command whose name a menu item or a button carries.
template <class Element> KXUIMark markForUserInterfaceElement(const Element* element)
{
    if (!element)
        return KXUIIdNotFound;
    QString identifier;
    if constexpr (requires { element->kxIdentifier; })
        identifier = element->kxIdentifier;
    else
        identifier = element->identifier;
    return identifier.isEmpty()
        ? KXUIIdNotFound
        : KXUserInterfaceService::sharedInstance().markForIdentifier(identifier);
}
