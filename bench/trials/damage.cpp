#include "damage.h"

#include "files/KXFileManager.h"
#include "files/KXFileWrapper.h"
#include "files/KXZipArchiveHelper.h"
#include "files/urls.h"
#include "propertylists/KXPropertyList.h"

#include <QDateTime>
#include <QTemporaryDir>
#include <QtEndian>

#include <cctype>
#include <limits>
#include <random>

#include <zlib.h>

using Random = std::mt19937;

static qsizetype below(qsizetype end, Random& random)
{
    return qsizetype(random() % quint64(std::max<qsizetype>(end, 1)));
}

// ---- bytes

// Most of what tells how to read a file stands at its start, some at its end.
static qsizetype placeIn(const QByteArray& bytes, Random& random)
{
    const qsizetype place
        = below(random() % 4 ? std::min<qsizetype>(bytes.size(), 400) : bytes.size(), random);
    return random() % 4 ? place : bytes.size() - 1 - place;
}

// One at which calculations go wrong, as files store sizes, counts and places.
static QByteArray oddNumber(bool isText, Random& random)
{
    const quint64 power = quint64(1) << below(64, random);
    const quint64 numbers[] = {0, power, power - 1, ~power + 1, random() % 256, random()};
    const quint64 number = numbers[below(std::size(numbers), random)];
    if (isText)
        return QByteArray::number(qint64(number));
    QByteArray bytes(8, '\0');
    qToLittleEndian(number, bytes.data());
    bytes.truncate(1 << below(4, random));
    if (random() % 2)
        std::reverse(bytes.begin(), bytes.end());
    return bytes;
}

static void damageBytes(QByteArray& bytes, Random& random)
{
    const qsizetype place = placeIn(bytes, random), size = 1 << below(12, random);
    const bool isText = std::isdigit(uchar(bytes[place]));
    const QByteArray number = oddNumber(isText, random);
    switch (below(10, random)) {
    case 0:
        bytes.remove(place, size);
        break;
    case 1:
        bytes.insert(place, bytes.mid(placeIn(bytes, random), size));
        break;
    case 2:
        bytes.truncate(place);
        break;
    case 3:
    case 4:
        bytes[place] ^= char(1 << below(8, random));
        break;
    default:
        bytes.replace(place, isText ? 1 : number.size(), number);
    }
}

// Readers look no further where a checksum is false. Each chunk has the length of its data, a name,
// the data, and the sum of both.
static void mendChecksums(QByteArray& png)
{
    for (qint64 chunk = 8; chunk + 12 <= png.size();) {
        char* const start = png.data() + chunk;
        const qint64 length = qFromBigEndian<quint32>(start);
        if (chunk + 12 + length > png.size())
            return;
        const auto* named = reinterpret_cast<const Bytef*>(start + 4);
        qToBigEndian(quint32(crc32(0, named, uInt(length + 4))), start + 8 + length);
        chunk += 12 + length;
    }
}

// ---- what lists say

static QVariant strangeValue(Random& random)
{
    using Limits = std::numeric_limits<double>;
    QVariant nested = "end";
    for (int i = 0; i < 490; ++i)
        nested = QVariantMap{{"Sublayers", QVariantList{nested}}};
    const QVariantList values{-1, 0, 7, 0.5, 1e10, -1e300, Limits::infinity(), Limits::quiet_NaN(),
        std::numeric_limits<qlonglong>::min(), std::numeric_limits<qulonglong>::max(), true, "",
        "nan", "{{1e300, 0}, {-5, 1e300}}", "{-1, 0}", QString(100'000, 'x'),
        QByteArray("\0\xff", 2), QDateTime::fromSecsSinceEpoch(0), QVariantList(), QVariantMap(),
        QVariantList(5000, 0.5), nested, "..", "../../levels", "/dev/zero", "/dev/stdin"};
    return values[below(values.size(), random)];
}

static void falsify(QVariant& value, Random& random);

// One of the values is falsified, has gone, or is the same as another.
template <class Values> static void falsifyOne(Values values, QVariant& result, Random& random)
{
    const auto one = std::next(values.begin(), below(values.size(), random));
    const QVariant other = *std::next(values.begin(), below(values.size(), random));
    switch (below(20, random)) {
    case 0:
        values.erase(one);
        break;
    case 1:
        *one = other;
        break;
    default:
        falsify(*one, random);
    }
    result = values;
}

static void falsify(QVariant& value, Random& random)
{
    if (!value.toMap().isEmpty() && random() % 20)
        falsifyOne(value.toMap(), value, random);
    else if (value.typeId() == QMetaType::QVariantList && !value.toList().isEmpty()
        && random() % 20)
        falsifyOne(value.toList(), value, random);
    else
        value = strangeValue(random);
}

static QByteArray falseList(QVariant list, Random& random)
{
    for (int times = 1 + int(below(4, random)); times > 0; --times)
        falsify(list, random);
    return KXPropertyList::toData(list);
}

static QByteArray bytesOf(const QString& path)
{
    return KXFileWrapper::fileAtPath(path).contents();
}

static bool write(const QByteArray& bytes, const QString& path)
{
    return KXFileWrapper::regularFile(bytes).writeToPath(path).has_value();
}

// One of its files is damaged.
static QByteArray falseArchive(const QByteArray& sound, Random& random)
{
    const QTemporaryDir folder;
    const QString archive = folder.filePath("archive"), contents = folder.filePath("contents");
    if (!write(sound, archive) || !KXZipArchiveHelper::unzipFileAtPath(archive, contents))
        qFatal("a sound archive can't be read");
    const QStringList files = KXFileManager::filePathsInDirectory(contents);
    const QString file = files[below(files.size(), random)];
    if (!write(damaged(bytesOf(file), random()), file)
        || !KXZipArchiveHelper::zipDocumentAtURL(urlOfPath(contents)))
        qFatal("an archive can't be written");
    return bytesOf(contents);
}

QByteArray damaged(const QByteArray& sound, quint32 seed)
{
    Random random(seed);
    const Result<QVariant> list = KXPropertyList::fromData(sound);
    if (list && random() % 2)
        return falseList(*list, random);
    if (sound.startsWith("PK") && random() % 8)
        return falseArchive(sound, random);
    QByteArray bytes = sound;
    for (int times = 1 + int(below(4, random)); times > 0 && !bytes.isEmpty(); --times)
        damageBytes(bytes, random);
    if (bytes.startsWith("\x89PNG"))
        mendChecksums(bytes);
    return bytes;
}
