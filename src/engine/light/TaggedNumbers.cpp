#include "light/TaggedNumbers.h"

#include <QDataStream>

static int sizeOfKind(int kind)
{
    constexpr int sizes[] = {0, 1, 1, 2, 4, 8, 1, 1, 2, 4, 8, 4, 8};
    return kind < int(std::size(sizes)) ? sizes[kind] : 0;
}

static float readNumber(QDataStream& stream, int kind)
{
    const auto read = [&stream](auto number) {
        stream >> number;
        return number;
    };
    switch (kind) {
    case 3:
        return read(quint16());
    case 4:
        return read(quint32());
    case 5: {
        const double above = read(quint32()), below = read(quint32());
        return float(above / below);
    }
    case 8:
        return read(qint16());
    case 9:
        return float(read(qint32()));
    case 10: {
        const double above = read(qint32()), below = read(qint32());
        return float(above / below);
    }
    case 11:
        stream.setFloatingPointPrecision(QDataStream::SinglePrecision);
        return read(float());
    case 12:
        stream.setFloatingPointPrecision(QDataStream::DoublePrecision);
        return float(read(double()));
    }
    return read(quint8());
}

std::optional<TaggedNumbers> TaggedNumbers::read(const QByteArray& bytes)
{
    QDataStream stream(bytes);
    if (bytes.size() < 8)
        return {};
    if (bytes.startsWith("II"))
        stream.setByteOrder(QDataStream::LittleEndian);
    else if (!bytes.startsWith("MM"))
        return {};

    quint32 directory = 0;
    quint16 count = 0;
    stream.device()->seek(4);
    stream >> directory;
    if (directory >= bytes.size())
        return {};
    stream.device()->seek(directory);
    stream >> count;
    if (stream.status() != QDataStream::Ok)
        return {};

    TaggedNumbers numbers;
    for (int i = 0; i < count; ++i) {
        quint16 tag = 0, kind = 0;
        quint32 length = 0, place = 0;
        if (!stream.device()->seek(directory + 2 + 12 * qint64(i)))
            return {};
        stream >> tag >> kind >> length;
        const qint64 size = qint64(length) * sizeOfKind(kind);
        if (size > 4) {
            stream >> place;
            if (place + size > bytes.size())
                return {};
            stream.device()->seek(place);
        }
        std::vector<float> values(size > 0 ? length : 0);
        for (float& value : values)
            value = readNumber(stream, kind);
        if (stream.status() != QDataStream::Ok)
            return {};
        numbers.m_numbers[tag] = std::move(values);
    }
    return numbers;
}

const std::vector<float>& TaggedNumbers::operator[](int tag) const
{
    static const std::vector<float> none;
    const auto found = m_numbers.find(tag);
    return found == m_numbers.end() ? none : found->second;
}
