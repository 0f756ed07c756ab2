#include "propertylists/KXPropertyList.h"
#include "resources/KXSLocalization.h"
#include "resources/XmlList.h"

#include <QDateTime>
#include <QHash>

#include <cmath>

namespace {

// An archive is a flat array of objects, which refer to each other and to their class by number.
class Archive {
public:
    explicit Archive(const QVariantMap& list)
        : m_root(list["$top"].toMap()["root"])
        , m_objects(list["$objects"].toList())
    {
    }

    QVariant root() { return value(m_root, 0); }
    bool isDamaged() const { return m_isDamaged || !isReference(m_root); }

private:
    static bool isReference(const QVariant& value) { return value.toMap().contains("CF$UID"); }

    // What stands in an object: a plain value, a reference, or an array of those.
    QVariant value(const QVariant& stored, int depth)
    {
        // Shared objects can unfold to any number of copies, and so can what stands in them.
        if (m_isDamaged || --m_remaining < 0)
            return damage();
        if (isReference(stored))
            return object(stored.toMap()["CF$UID"].toULongLong(), depth + 1);
        if (stored.typeId() != QMetaType::QVariantList)
            return stored;
        QVariantList values;
        for (const QVariant& entry : stored.toList())
            values.append(value(entry, depth + 1));
        return values;
    }

    QVariant object(qulonglong number, int depth)
    {
        if (depth > deepestList || number >= qulonglong(m_objects.size())) // a loop never ends
            return damage();

        const QVariant& stored = m_objects[qsizetype(number)];
        if (stored.typeId() != QMetaType::QVariantMap)
            return stored == QVariant("$null") ? QVariant() : stored;

        KXArchivedObject object{{}, stored.toMap()};
        object.className = className(object.values.take("$class"));
        for (QVariant& field : object.values)
            field = value(field, depth);
        return plainValue(object);
    }

    QString className(const QVariant& reference)
    {
        const int number = reference.toMap().value("CF$UID", -1).toInt();
        const QString name = m_objects.value(number).toMap()["$classname"].toString();
        if (name.isEmpty())
            damage();
        return name;
    }

    // Containers, texts, data and dates are archived as objects, too.
    QVariant plainValue(const KXArchivedObject& object)
    {
        static const QHash<QString, QString> contents{{"NSArray", "NS.objects"},
            {"NSMutableArray", "NS.objects"}, {"NSSet", "NS.objects"},
            {"NSMutableSet", "NS.objects"}, {"NSString", "NS.string"},
            {"NSMutableString", "NS.string"}, {"NSData", "NS.data"}, {"NSMutableData", "NS.data"}};
        if (object.className == "NSDictionary" || object.className == "NSMutableDictionary")
            return dictionary(
                field(object, "NS.keys").toList(), field(object, "NS.objects").toList());
        if (object.className == "NSDate")
            return date(field(object, "NS.time").toDouble());
        if (contents.contains(object.className))
            return field(object, contents[object.className]);
        return QVariant::fromValue(object);
    }

    QVariant field(const KXArchivedObject& object, const QString& name)
    {
        return object.values.contains(name) ? object.values[name] : damage();
    }

    QVariant dictionary(const QVariantList& keys, const QVariantList& values)
    {
        if (keys.size() != values.size())
            return damage();
        QVariantMap dictionary;
        for (qsizetype i = 0; i < keys.size(); ++i)
            dictionary.insert(keys[i].toString(), values[i]);
        return dictionary;
    }

    QVariant date(double seconds)
    {
        if (!(std::abs(seconds) < 1e12)) // also when it is no number
            return damage();
        const QDateTime start = QDateTime::fromString("2001-01-01T00:00Z", Qt::ISODate);
        return start.addMSecs(qint64(seconds * 1000));
    }

    QVariant damage() // ends the reading
    {
        m_isDamaged = true;
        return {};
    }

    const QVariant m_root;
    const QVariantList m_objects;
    int m_remaining = 1'000'000; // values that may still be read
    bool m_isDamaged = false;
};

} // namespace

Result<QVariant> KXPropertyList::unarchive(const QByteArray& data)
{
    const Result<QVariant> list = fromData(data);
    if (!list)
        return list;
    Archive archive(list->toMap());
    const QVariant root = archive.root();
    if (archive.isDamaged())
        return Failure{localized("The file is damaged or of another kind.")};
    return root;
}
