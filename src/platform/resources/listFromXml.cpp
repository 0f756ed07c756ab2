#include "resources/XmlList.h"

#include <QDateTime>
#include <QXmlStreamReader>

namespace {

QVariant integerFromText(const QString& text)
{
    bool isRead = false;
    if (const qlonglong number = text.toLongLong(&isRead); isRead)
        return number;
    const qulonglong number = text.toULongLong(&isRead);
    return isRead ? QVariant(number) : QVariant();
}

QVariant realFromText(QString text)
{
    bool isRead = false;
    const double number = text.replace("infinity", "inf").toDouble(&isRead);
    return isRead ? QVariant(number) : QVariant();
}

QVariant dataFromText(const QString& text)
{
    QByteArray letters = text.toLatin1();
    letters.removeIf([](char letter) { return std::isspace(quint8(letter)); });
    const auto data
        = QByteArray::fromBase64Encoding(letters, QByteArray::AbortOnBase64DecodingErrors);
    return data ? QVariant(*data) : QVariant();
}

QVariant dateFromText(const QString& text)
{
    const QDateTime date = QDateTime::fromString(text.trimmed(), Qt::ISODate);
    return date.isValid() ? QVariant(date.toUTC()) : QVariant();
}

// Null when the text is no value of that type.
QVariant plainValue(const QString& type, const QString& text)
{
    if (type == "string")
        return text;
    if (type == "true" || type == "false")
        return type == "true";
    if (type == "integer")
        return integerFromText(text);
    if (type == "real")
        return realFromText(text);
    if (type == "data")
        return dataFromText(text);
    if (type == "date")
        return dateFromText(text);
    return {};
}

// Strict: one value that can't be read makes the list damaged, else it would come back changed.
class XmlListReader {
public:
    explicit XmlListReader(const QByteArray& xml)
        : m_xml(xml)
    {
    }

    QVariant read()
    {
        QVariant list;
        if (m_xml.readNextStartElement() && m_xml.name() == u"plist"
            && m_xml.readNextStartElement())
            list = value(0);
        while (!m_xml.atEnd())
            m_xml.readNext(); // an error here means that the file was cut off
        return m_xml.hasError() ? QVariant() : list;
    }

private:
    QVariant value(int depth)
    {
        if (depth > deepestList || ++m_count > mostValues)
            return damage();
        const QString type = m_xml.name().toString();
        if (type == "dict")
            return dictionary(depth + 1);
        if (type == "array")
            return array(depth + 1);
        const QVariant value = plainValue(type, m_xml.readElementText());
        return value.isValid() ? value : damage();
    }

    QVariant dictionary(int depth)
    {
        QVariantMap values;
        while (m_xml.readNextStartElement()) {
            const bool isKey = m_xml.name() == u"key";
            const QString key = m_xml.readElementText();
            if (!isKey || !m_xml.readNextStartElement())
                return damage();
            values.insert(key, value(depth));
        }
        return values;
    }

    QVariant array(int depth)
    {
        QVariantList values;
        while (m_xml.readNextStartElement())
            values.append(value(depth));
        return values;
    }

    QVariant damage() // ends the reading
    {
        m_xml.raiseError("damaged");
        return {};
    }

    static constexpr int mostValues = 10'000'000; // they take ten times the room of their text

    QXmlStreamReader m_xml;
    int m_count = 0;
};

} // namespace

QVariant listFromXml(const QByteArray& xml) { return XmlListReader(xml).read(); }
