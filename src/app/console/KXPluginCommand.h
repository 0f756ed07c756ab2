#pragma once

#include <QVariant>

#include <optional>

class KXDocument;

// One line of a console: a command, or some steps of a dial.
class KXPluginCommand {
public:
    // None for what isn't such a line.
    static std::optional<KXPluginCommand> commandFromJSON(const QString& json);

    void executeCommand(KXDocument& document) const; // nothing where it is not possible

private:
    void moveValue(KXDocument& document) const;

    QString m_type, m_name;
    double m_deltaValue = 0;
    QVariant m_commandParameters; // a number, a text or nothing
};
