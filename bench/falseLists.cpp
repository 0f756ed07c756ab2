#include "falseLists.h"

#include "files/KXFileManager.h"
#include "files/KXZipArchiveHelper.h"
#include "propertylists/KXPropertyList.h"

#include <QDateTime>
#include <QFile>
#include <QTemporaryDir>
#include <QVariant>

#include <functional>
#include <limits>
#include <random>

using Random = std::mt19937;

static int below(int limit, Random& random)
{
    return limit > 0 ? int(random() % unsigned(limit)) : 0;
}

static int countOf(const QVariant& list)
{
    int count = 1;
    if (list.typeId() == QMetaType::QVariantMap)
        for (const QVariant& value : list.toMap())
            count += countOf(value);
    if (list.typeId() == QMetaType::QVariantList)
        for (const QVariant& value : list.toList())
            count += countOf(value);
    return count;
}

// Calls with the value of this number, counted from the root.
static void visit(QVariant& value, int& number, const std::function<void(QVariant&)>& change)
{
    if (number-- == 0)
        return change(value);
    const auto visitAll = [&](auto values) {
        for (QVariant& each : values)
            if (number >= 0)
                visit(each, number, change);
        value = values;
    };
    if (value.typeId() == QMetaType::QVariantMap)
        visitAll(value.toMap());
    else if (value.typeId() == QMetaType::QVariantList)
        visitAll(value.toList());
}

static QVariant nested(int depth)
{
    QVariant value = "end";
    for (int i = 0; i < depth; ++i)
        value = i % 2 ? QVariant(QVariantList{value}) : QVariantMap{{"Sublayers", value}};
    return value;
}

static QVariant strangeValue(Random& random)
{
    using Limits = std::numeric_limits<double>;
    const QVariantList values{-1, 0, 1, 7, 0.5, -1e-300, 1e10, 1e300, -1e300, Limits::infinity(),
        Limits::quiet_NaN(), std::numeric_limits<qlonglong>::max(),
        std::numeric_limits<qlonglong>::min(), std::numeric_limits<qulonglong>::max(), 2147483648LL,
        true, "", "nan", "12", "{{0, 0}, {0, 0}}", "{{1e300, 0}, {-5, 1e300}}", "{-1, 0}", "..",
        QString(100'000, 'x'), QByteArray(), QByteArray("\0\xff", 2),
        QDateTime::fromSecsSinceEpoch(0), QVariantList(), QVariantMap(), "/dev/zero", "/dev/stdin",
        "/proc/self/mem", "/etc/hostname", "../../levels", QVariantList{0, 0, 0, 0},
        QVariantList(5000, 0.5), nested(40), nested(490)};
    return values[below(int(values.size()), random)];
}

static QVariant changedMap(QVariantMap map, const QVariant& other, Random& random)
{
    const QString key = map.keys()[below(int(map.size()), random)];
    const QVariant value = map.take(key);
    switch (below(3, random)) {
    case 0: // it has gone
        break;
    case 1:
        map[key + "2"] = value;
        break;
    default:
        map[key] = other;
    }
    return map;
}

static QVariant changedArray(QVariantList list, const QVariant& other, Random& random)
{
    const int place = below(int(list.size()), random);
    switch (below(6, random)) {
    case 0:
        list.removeAt(place);
        break;
    case 1:
        list.insert(place, other);
        break;
    case 2:
        list.insert(place, QVariant(list[place]));
        break;
    case 3:
        list.insert(place, 300, QVariant(list[place]));
        break;
    case 4:
        list.swapItemsAt(place, 0);
        break;
    default:
        list = list.mid(0, place);
    }
    return list;
}

static QVariant changed(const QVariant& list, Random& random)
{
    QVariant result = list, other;
    int source = below(countOf(list), random), target = below(countOf(list), random);
    visit(result, source, [&](const QVariant& value) { other = value; });
    visit(result, target, [&](QVariant& value) {
        if (below(2, random) == 0)
            value = below(4, random) == 0 ? other : strangeValue(random);
        else if (!value.toMap().isEmpty())
            value = changedMap(value.toMap(), other, random);
        else if (!value.toList().isEmpty())
            value = changedArray(value.toList(), other, random);
        else
            value = strangeValue(random);
    });
    return result;
}

static QVariant falseList(const QVariant& list, quint32 seed)
{
    Random random(seed);
    QVariant result = list;
    for (int times = 1 + below(4, random); times > 0; --times)
        result = changed(result, random);
    return result;
}

void falsifyList(QByteArray& data, quint32 seed)
{
    if (const Result<QVariant> list = KXPropertyList::fromData(data))
        data = KXPropertyList::toData(falseList(*list, seed));
}

static void changeFile(const QString& path, const std::function<void(QByteArray&)>& change)
{
    QFile file(path);
    QByteArray data = file.open(QFile::ReadWrite) ? file.readAll() : QByteArray();
    change(data);
    file.resize(0);
    file.seek(0);
    file.write(data);
}

void falsifyArchive(QByteArray& data, quint32 seed)
{
    const QTemporaryDir folder;
    const QString archive = folder.filePath("archive"), contents = folder.filePath("contents");
    changeFile(archive, [&](QByteArray& bytes) { bytes = data; });
    if (!KXZipArchiveHelper::unzipFileAtPath(archive, contents))
        qFatal("a sound archive can't be read");
    const QStringList lists = KXFileManager::filePathsInDirectory(contents, {"plist", "lyrpreset"});
    if (!lists.isEmpty())
        changeFile(
            lists[seed / 7 % lists.size()], [&](QByteArray& bytes) { falsifyList(bytes, seed); });
    if (KXZipArchiveHelper::zipDocumentAtURL(QUrl::fromLocalFile(contents)))
        changeFile(contents, [&](QByteArray& bytes) { data = bytes; });
}
