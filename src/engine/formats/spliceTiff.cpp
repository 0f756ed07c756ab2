#include "formats/SplicedFile.h"

#include <QDataStream>

#include <tiffio.h>

namespace {

// Numbers of a file, whose places and counts have 32 bits, or 64 in a large one.
class Numbers {
public:
    explicit Numbers(QFile& file)
        : m_stream(&file)
    {
        const bool isLittle = file.read(2) == "II";
        m_stream.setByteOrder(isLittle ? QDataStream::LittleEndian : QDataStream::BigEndian);
        m_isLarge = next<quint16>() == 43;
        if (m_isLarge)
            next<quint32>(); // how many bytes a place has
    }

    bool isLarge() const { return m_isLarge; }
    quint64 nextLong() { return m_isLarge ? next<quint64>() : next<quint32>(); }
    template <class Number> Number next()
    {
        Number number = 0;
        m_stream >> number;
        return number;
    }

private:
    QDataStream m_stream;
    bool m_isLarge = false;
};

}

// What is wrong with a file is in the answer, libtiff would write it to the console too.
static const TIFFErrorHandler consoleHandler = TIFFSetErrorHandler(nullptr);

// Other places must stay right, so the profile remains in the file, but without a length.
void spliceTiff(SplicedFile& spliced)
{
    constexpr int profileTag = 34675;
    QFile& file = spliced.file;
    Numbers numbers(file);
    file.seek(qint64(numbers.nextLong()));
    const int bytesOfLong = numbers.isLarge() ? 8 : 4;
    const quint64 entries = numbers.isLarge() ? numbers.next<quint64>() : numbers.next<quint16>();
    const qint64 first = file.pos();
    qint64 kept = 0;
    for (quint64 i = 0; i < entries && !file.atEnd(); ++i) {
        const qint64 length = first + qint64(i) * (4 + 2 * bytesOfLong) + 4;
        file.seek(length - 4);
        if (numbers.next<quint16>() != profileTag)
            continue;
        numbers.next<quint16>(); // kind of numbers
        const auto size = qint64(numbers.nextLong()), place = qint64(numbers.nextLong());
        if (file.seek(place) && spliced.icc.isEmpty() && size <= file.bytesAvailable())
            spliced.icc = file.read(size);
        spliced.addFromFile(kept, length);
        spliced.add(QByteArray(bytesOfLong, '\0'));
        kept = length + bytesOfLong;
    }
    if (kept > 0)
        spliced.addFromFile(kept, file.size());
}
