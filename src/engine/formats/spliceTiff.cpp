#include "formats/SplicedFile.h"

#include <QDataStream>

#include <tiffio.h>

namespace {

// Numbers as a file writes them. Its places and counts have 32 bits, or 64 in a large one.
class Numbers {
public:
    explicit Numbers(const QByteArray& header)
        : m_order(header.startsWith("II") ? QDataStream::LittleEndian : QDataStream::BigEndian)
        , m_isLarge(number<quint16>(header, 2) == 43)
    {
    }

    bool isLarge() const { return m_isLarge; }
    int sizeOfLong() const { return m_isLarge ? 8 : 4; }

    // 0 where the bytes end.
    quint64 longNumber(const QByteArray& bytes, int place) const
    {
        return m_isLarge ? number<quint64>(bytes, place) : number<quint32>(bytes, place);
    }
    template <class Number> Number number(const QByteArray& bytes, int place) const
    {
        Number number = 0;
        QDataStream stream(bytes.mid(place));
        stream.setByteOrder(m_order);
        stream >> number;
        return number;
    }

    QByteArray bytesOfLong(quint64 number) const
    {
        return m_isLarge ? bytes(number) : bytes(quint32(number));
    }
    template <class Number> QByteArray bytes(Number number) const
    {
        QByteArray bytes;
        QDataStream stream(&bytes, QIODevice::WriteOnly);
        stream.setByteOrder(m_order);
        stream << number;
        return bytes;
    }

private:
    QDataStream::ByteOrder m_order;
    bool m_isLarge;
};

using Entries = std::map<quint16, QByteArray>; // by their tag, with which they begin

}

// What is wrong with a file is in the answer, libtiff would write it to the console too.
static const TIFFErrorHandler consoleHandler = TIFFSetErrorHandler(nullptr);

static Entries readEntries(QFile& file, const Numbers& numbers)
{
    const quint64 count = numbers.isLarge() ? numbers.number<quint64>(file.read(8), 0)
                                            : numbers.number<quint16>(file.read(2), 0);
    constexpr quint64 most = 0xffff; // libtiff reads no more
    const int size = 4 + 2 * numbers.sizeOfLong();
    const QByteArray bytes = file.read(qint64(std::min(count, most)) * size);
    Entries entries;
    for (qsizetype place = 0; place + size <= bytes.size(); place += size)
        entries.emplace(numbers.number<quint16>(bytes, int(place)), bytes.mid(place, size));
    return entries;
}

static QByteArray readProfile(QFile& file, const QByteArray& entry, const Numbers& numbers)
{
    const auto size = qint64(numbers.longNumber(entry, 4));
    const auto place = qint64(numbers.longNumber(entry, 4 + numbers.sizeOfLong()));
    return file.seek(place) && size <= file.bytesAvailable() ? file.read(size) : QByteArray();
}

// In black and white.
static QByteArray entryOfOneBit(quint16 tag, const Numbers& numbers)
{
    constexpr quint16 kindOfWords = 3;
    return numbers.bytes(tag) + numbers.bytes(kindOfWords) + numbers.bytesOfLong(1)
        + numbers.bytes(quint16(1)).leftJustified(numbers.sizeOfLong(), '\0');
}

static QByteArray bytesOf(const Entries& entries, const Numbers& numbers)
{
    QByteArray bytes = numbers.isLarge() ? numbers.bytes(quint64(entries.size()))
                                         : numbers.bytes(quint16(entries.size()));
    for (const auto& [tag, entry] : entries)
        bytes += entry;
    return bytes + numbers.bytesOfLong(0); // no other page
}

// The entries stand behind the file instead, so that all other places stay right.
void spliceTiff(SplicedFile& spliced)
{
    constexpr quint16 bitsTag = 258, profileTag = 34675;
    QFile& file = spliced.file;
    const QByteArray header = file.read(16);
    const Numbers numbers(header);
    const int placeInHeader = numbers.sizeOfLong();
    file.seek(qint64(numbers.longNumber(header, placeInHeader)));
    Entries entries = readEntries(file, numbers);

    const auto profile = entries.extract(profileTag);
    if (profile)
        spliced.icc = readProfile(file, profile.mapped(), numbers);
    // A pixel of which nothing is told has one bit; OpenImageIO would take eight.
    const bool isNew = entries.emplace(bitsTag, entryOfOneBit(bitsTag, numbers)).second;
    if (!profile && !isNew)
        return;

    const QByteArray directory = bytesOf(entries, numbers);
    const qint64 end = numbers.isLarge()
        ? file.size()
        : std::min(file.size(), qint64(UINT32_MAX) - directory.size()); // where places end
    spliced.addFromFile(0, placeInHeader);
    spliced.add(numbers.bytesOfLong(quint64(end)));
    spliced.addFromFile(placeInHeader + numbers.sizeOfLong(), end);
    spliced.add(directory);
}
