#include "processes/desktopEntry.h"

#include <QFile>
#include <QMap>

#include <optional>

static QString execLine(const QString& path)
{
    QFile file(path);
    if (!file.exists() || !file.open(QIODevice::ReadOnly))
        return {};
    bool isInEntry = false; // other groups hold further actions
    while (!file.atEnd()) {
        const QString line = QString::fromUtf8(file.readLine()).trimmed();
        if (line.startsWith('['))
            isInEntry = line == "[Desktop Entry]";
        else if (isInEntry && line.section('=', 0, 0).trimmed() == "Exec")
            return line.section('=', 1).trimmed();
    }
    return {};
}

// The escapes that every text of a desktop entry may hold.
static QString unescaped(const QString& text)
{
    static const QMap<QChar, QChar> signs{
        {'s', ' '}, {'n', '\n'}, {'t', '\t'}, {'r', '\r'}, {'\\', '\\'}};
    QString plain;
    for (qsizetype i = 0; i < text.size(); ++i) {
        const bool isEscape = text[i] == '\\' && i + 1 < text.size() && signs.contains(text[i + 1]);
        plain += isEscape ? signs[text[++i]] : text[i];
    }
    return plain;
}

// Words end with a space; double quotes hold one together and have escapes of their own. A percent
// sign and a letter are the place of a file or an icon, two percent signs are one.
static QStringList words(const QString& line)
{
    QStringList words;
    std::optional<QString> word;
    bool isQuoted = false;
    const auto add = [&](const QString& text) { word = word.value_or(QString()) + text; };
    for (qsizetype i = 0; i < line.size(); ++i) {
        const QString next = line.mid(i + 1, 1);
        if (line[i] == '"') {
            isQuoted = !isQuoted;
            add(""); // quotes without anything between them are a word too
        } else if (line[i] == '\\' && isQuoted) {
            add(next);
            ++i;
        } else if (line[i] == '%') {
            if (next == "%")
                add(next);
            ++i;
        } else if (line[i] != ' ' || isQuoted)
            add(line[i]);
        else if (word)
            words << *std::exchange(word, std::nullopt);
    }
    return isQuoted ? QStringList() : words;
}

QStringList commandFromDesktopEntry(const QString& path)
{
    return words(unescaped(execLine(path)) + ' ');
}
