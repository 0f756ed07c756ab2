#include "lists/XmlList.h"

#include <QDateTime>
#include <QXmlStreamReader>
#include <QXmlStreamWriter>

#include <algorithm>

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
    const auto data = QByteArray::fromBase64Encoding(
        text.simplified().remove(' ').toLatin1(), QByteArray::AbortOnBase64DecodingErrors);
    return data ? QVariant(*data) : QVariant();
}

QVariant dateFromText(const QString& text)
{
    const QDateTime date = QDateTime::fromString(text.trimmed(), Qt::ISODate);
    return date.isValid() ? QVariant(date.toUTC()) : QVariant();
}

// Null when the text is no such value.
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
            m_xml.readNext(); // finds the end of a file that was cut off
        return m_xml.hasError() ? QVariant() : list;
    }

private:
    QVariant value(int depth)
    {
        if (depth > deepestList)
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

    QXmlStreamReader m_xml;
};

// An invisible character in a name must not keep a file from being saved. The way through UTF-8
// replaces halves of surrogate pairs.
QString printable(const QString& text)
{
    QString signs = QString::fromUtf8(text.toUtf8());
    return signs.removeIf([](QChar sign) { return !isXmlSign(sign.unicode()); });
}

class XmlListWriter {
public:
    explicit XmlListWriter(QByteArray* xml)
        : m_xml(xml)
    {
        m_xml.setAutoFormatting(true);
        m_xml.setAutoFormattingIndent(-1);
    }

    bool write(const QVariant& list)
    {
        m_xml.writeStartDocument();
        m_xml.writeStartElement("plist");
        m_xml.writeAttribute("version", "1.0");
        const bool isWritten = writeValue(list);
        m_xml.writeEndDocument();
        return isWritten && !m_xml.hasError();
    }

private:
    bool writeValue(const QVariant& value) // false for a type that no property list knows
    {
        switch (value.typeId()) {
        case QMetaType::QVariantMap:
            return writeDictionary(value.toMap());
        case QMetaType::QVariantList:
        case QMetaType::QStringList:
            return writeArray(value.toList());
        case QMetaType::QString:
            return writeText("string", printable(value.toString()));
        case QMetaType::Bool:
            m_xml.writeEmptyElement(value.toBool() ? "true" : "false");
            return true;
        case QMetaType::Int:
        case QMetaType::UInt:
        case QMetaType::LongLong:
        case QMetaType::ULongLong:
            return writeText("integer", value.toString());
        case QMetaType::Float:
        case QMetaType::Double:
            return writeText(
                "real", QString::number(value.toDouble(), 'g', QLocale::FloatingPointShortest));
        case QMetaType::QByteArray:
            return writeText("data", QString::fromLatin1(value.toByteArray().toBase64()));
        case QMetaType::QDateTime:
            return value.toDateTime().isValid()
                && writeText("date", value.toDateTime().toUTC().toString(Qt::ISODate));
        default:
            return false;
        }
    }

    bool writeText(const QString& type, const QString& text)
    {
        m_xml.writeTextElement(type, text);
        return true;
    }

    bool writeDictionary(const QVariantMap& values)
    {
        m_xml.writeStartElement("dict");
        for (auto entry = values.begin(); entry != values.end(); ++entry) {
            m_xml.writeTextElement("key", printable(entry.key()));
            if (!writeValue(entry.value()))
                return false;
        }
        m_xml.writeEndElement();
        return true;
    }

    bool writeArray(const QVariantList& values)
    {
        m_xml.writeStartElement("array");
        const bool isWritten = std::ranges::all_of(
            values, [this](const QVariant& value) { return writeValue(value); });
        m_xml.writeEndElement();
        return isWritten;
    }

    QXmlStreamWriter m_xml;
};

} // namespace

QVariant listFromXml(const QByteArray& xml) { return XmlListReader(xml).read(); }

QByteArray xmlFromList(const QVariant& list)
{
    QByteArray xml;
    return XmlListWriter(&xml).write(list) ? xml : QByteArray();
}
