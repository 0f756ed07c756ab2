#include "commands/KXUserInterfaceService.h"

#include "commands/KXUIConst.h"
#include "propertylists/KXPropertyList.h"
#include "resources/KXBundle.h"

#include <QLoggingCategory>
#include <QRegularExpression>
#include <QStandardPaths>

Q_LOGGING_CATEGORY(commandRules, "lyrafen.commands.rules")

static QString inDocuments(const QString& fileName)
{
    const QDir documents(QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation));
    return documents.filePath(fileName);
}

static QString outcome(bool success) { return success ? "SUCCESS" : "ERROR"; }

// Rules written by hand say yes with a boolean, a number or a text ("YES", "true", "1").
static bool saysYes(const QVariant& value)
{
    static const QRegularExpression yes("^\\s*[+-]?0*[YyTt1-9]");
    return value.typeId() == QMetaType::QString ? value.toString().contains(yes) : value.toBool();
}

KXUserInterfaceService& KXUserInterfaceService::sharedInstance()
{
    static KXUserInterfaceService service;
    return service;
}

KXUserInterfaceService::KXUserInterfaceService()
    : m_identifiers(KXUIConst::uiIdDict())
    , m_hotkeys(KXUIConst::hotKeyDict())
    , m_modes(KXUIConst::modeDict())
    , m_rules(appBundle().dictionaryFromPlistNamed("kxuiZq5"))
{
}

KXUIMark KXUserInterfaceService::markForIdentifier(const QString& identifier) const
{
    const KXUIMark mark = m_identifiers.key(identifier, KXUIIdNotFound);
    if (identifier.isEmpty())
        qCWarning(commandRules, "! warning. identifier = nil");
    else if (mark == KXUIIdNotFound)
        qCWarning(commandRules, "! %ls has not assigned KXUIMark", qUtf16Printable(identifier));
    return mark;
}

KXUIMark KXUserInterfaceService::markForUnicodeValues(KXUnicodeValues key) const
{
    return m_hotkeys.value(key.character).value(key.mask, KXUIIdNotFound);
}

QString KXUserInterfaceService::identifierForMark(KXUIMark mark) const
{
    return m_identifiers.value(mark);
}

std::optional<KXUIBehavior> KXUserInterfaceService::behaviorForMark(
    KXUIMark mark, quint64 mode) const
{
    if (mark == KXUIIdNotFound)
        return std::nullopt;

    // What somebody wrote into the rules by mistake reads as an empty rule.
    const QVariantMap modes = m_rules.value(identifierForMark(mark)).toMap();
    const QVariantMap rule = modes.value(m_modes.value(mode)).toMap();
    const bool hidden = saysYes(rule.value("1.hidden"));
    return KXUIBehavior{
        .hidden = hidden,
        .enable = !hidden && !saysYes(rule.value("2.disable")),
        .changeMode = saysYes(rule.value("3.changeMode")),
    };
}

std::optional<KXUIBehavior> KXUserInterfaceService::behaviorForUnicodeValues(
    KXUnicodeValues key, quint64 mode) const
{
    return behaviorForMark(markForUnicodeValues(key), mode);
}

bool KXUserInterfaceService::hidden(KXUIMark mark, quint64 mode) const
{
    const auto behavior = behaviorForMark(mark, mode);
    return behavior && behavior->hidden;
}

bool KXUserInterfaceService::enabled(KXUIMark mark, quint64 mode) const
{
    const auto behavior = behaviorForMark(mark, mode);
    return behavior && behavior->enable;
}

bool KXUserInterfaceService::changedMode(KXUIMark mark, quint64 mode) const
{
    const auto behavior = behaviorForMark(mark, mode);
    return behavior && behavior->changeMode;
}

QString KXUserInterfaceService::uiidPresent(KXUIMark mark) const
{
    static const QRegularExpression wordStart("(?<=[a-z])(?=[A-Z])|(?=[A-Z][a-z])");
    return identifierForMark(mark).mid(int(strlen("KXUIId"))).replace(wordStart, " ").trimmed();
}

QString KXUserInterfaceService::modePresent(quint64 mode) const
{
    return m_modes.value(mode).mid(int(strlen("KXMode")));
}

void KXUserInterfaceService::exportRules()
{
    QVariantMap modes, marks;
    for (auto mode = m_modes.begin(); mode != m_modes.end(); ++mode)
        modes[mode.value()] = qint64(mode.key());
    for (auto mark = m_identifiers.begin(); mark != m_identifiers.end(); ++mark)
        marks[mark.value()] = qint64(mark.key());
    QVariantMap lists{{"modeList", modes}, {"uiidList", marks}};
    if (!m_rules.isEmpty())
        lists["ruleList"] = m_rules;

    const QString path = inDocuments("zq5export.plist");
    qCInfo(commandRules, "write to:%ls", qUtf16Printable(path));
    const bool written = KXPropertyList::write(lists, path).has_value();
    m_exportImportMessage = QString("export to %1 -> %2").arg(path, outcome(written));
}

void KXUserInterfaceService::importRules()
{
    const QString path = inDocuments("zq5import.plist");
    const Result<QVariant> rules = KXPropertyList::read(path);
    const bool areRules = rules && rules->typeId() == QMetaType::QVariantMap;
    m_exportImportMessage = QString("import from to %1 -> %2").arg(path, outcome(areRules));
    if (!areRules)
        return;

    m_rules = rules->toMap();
    const QString copy = inDocuments("kxuiZq5.plist");
    const bool written = KXPropertyList::write(m_rules, copy).has_value();
    qCInfo(
        commandRules, "save %ls -> %ls", qUtf16Printable(copy), qUtf16Printable(outcome(written)));
}
