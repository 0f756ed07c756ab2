#include "resources/XmlList.h"

#include <QDateTime>
#include <QXmlStreamWriter>

#include <algorithm>

namespace {

// An invisible character in a name must not keep a file from being saved. The way through UTF-8
// leaves no halves of surrogate pairs.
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

QByteArray xmlFromList(const QVariant& list)
{
    QByteArray xml;
    return XmlListWriter(&xml).write(list) ? xml : QByteArray();
}
