#include "layers/Condition.h"

#include <QRegularExpression>

namespace {

using ValueOf = std::function<std::optional<double>(const QString&)>;

QStringList wordsOf(const QString& condition)
{
    static const QRegularExpression word(R"([<>=!]+|&&|\|\||[()]|[^\s<>=!&|()]+)");
    QStringList words;
    for (auto found = word.globalMatch(condition); found.hasNext();)
        words << found.next().captured();
    return words;
}

// Reads the words from left to right; AND binds closer than OR.
class ConditionReader {
public:
    ConditionReader(const QStringList& words, const ValueOf& valueOf)
        : m_words(words)
        , m_valueOf(valueOf)
    {
    }

    bool holds()
    {
        const bool result = readAlternatives();
        return result && m_isReadable && m_next == m_words.size();
    }

private:
    bool readAlternatives()
    {
        bool result = readAll();
        while (take({"OR", "||"}))
            result = readAll() || result;
        return result;
    }

    bool readAll()
    {
        bool result = readOne();
        while (take({"AND", "&&"}))
            result = readOne() && result;
        return result;
    }

    bool readOne()
    {
        if (take({"NOT", "!"}))
            return !readOne();
        if (!take({"("}))
            return readComparison();
        const bool result = readAlternatives();
        m_isReadable &= take({")"});
        return result;
    }

    bool readComparison()
    {
        const std::optional<double> value = m_valueOf(next());
        const QString comparison = next();
        bool isNumber = false;
        const double number = next().toDouble(&isNumber);
        m_isReadable &= value.has_value() && isNumber;
        if (!m_isReadable)
            return false;
        if (comparison == "==" || comparison == "=")
            return *value == number;
        if (comparison == "!=" || comparison == "<>")
            return *value != number;
        if (comparison == "<=")
            return *value <= number;
        if (comparison == ">=")
            return *value >= number;
        m_isReadable = comparison == "<" || comparison == ">";
        return comparison == "<" ? *value < number : *value > number;
    }

    QString next() { return m_next < m_words.size() ? m_words[m_next++] : QString(); }

    bool take(const QStringList& spellings)
    {
        const bool isNext = spellings.contains(m_words.value(m_next), Qt::CaseInsensitive);
        m_next += isNext;
        return isNext;
    }

    const QStringList& m_words;
    const ValueOf& m_valueOf;
    qsizetype m_next = 0;
    bool m_isReadable = true;
};

} // namespace

bool conditionHolds(const QString& condition, const ValueOf& valueOf)
{
    const QStringList words = wordsOf(condition);
    return ConditionReader(words, valueOf).holds();
}
