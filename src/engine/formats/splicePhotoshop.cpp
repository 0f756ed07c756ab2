#include "formats/SplicedFile.h"

#include <QDataStream>

// All numbers of these files begin with the highest byte, as those of a QDataStream.

namespace {

struct Head {
    QByteArray bytes;
    quint16 version = 0, channels = 0, mode = 0;

    explicit Head(QFile& file)
        : bytes(file.read(26))
    {
        QDataStream numbers(bytes);
        numbers.skipRawData(4);
        numbers >> version;
        numbers.skipRawData(6);
        numbers >> channels;
        numbers.skipRawData(10);
        numbers >> mode;
    }

    bool isLarge() const { return version == 2; } // the length of its layers has 64 bits
    bool hasPalette() const { return mode == 2; }

    // 0 for duotones and Lab colors, which the library can't read.
    int colors() const
    {
        constexpr int colorsOfModes[] = {1, 1, 1, 3, 4, 0, 0, 1}; // black and white first
        return mode < std::size(colorsOfModes) ? colorsOfModes[mode] : 0;
    }
};

}

// The length of a section, or nothing where the file ends before it.
static std::optional<qint64> lengthIn(QDataStream& stream, bool isLarge = false)
{
    quint32 high = 0, low = 0;
    if (isLarge)
        stream >> high;
    stream >> low;
    const quint64 length = quint64(high) << 32 | low;
    if (stream.status() != QDataStream::Ok || length > quint64(stream.device()->bytesAvailable()))
        return {};
    return qint64(length);
}

static std::optional<QByteArray> sectionIn(QDataStream& stream)
{
    const auto length = lengthIn(stream);
    return length ? std::optional(stream.device()->read(*length)) : std::nullopt;
}

static void appendSection(QDataStream& to, const QByteArray& section)
{
    to << quint32(section.size());
    to.writeRawData(section.constData(), int(section.size()));
}

// Of all that a file tells about its picture, what the library needs for the colors.
static QByteArray blocksOfColors(const QByteArray& blocks, QByteArray& icc)
{
    constexpr quint16 background = 1010, profile = 1039, transparentColor = 1047;
    QByteArray result;
    QDataStream stream(blocks);
    while (!stream.atEnd()) {
        const qint64 start = stream.device()->pos();
        quint16 identifier = 0;
        quint8 nameLength = 0;
        stream.skipRawData(4);
        stream >> identifier >> nameLength;
        stream.skipRawData(nameLength | 1); // the name with its length has an even number of bytes
        const auto block = sectionIn(stream);
        if (!block)
            break;
        stream.skipRawData(int(block->size() % 2));
        if (identifier == profile)
            icc = *block;
        else if (identifier == background || identifier == transparentColor)
            result += blocks.mid(start, stream.device()->pos() - start);
    }
    return result;
}

// A number of layers below zero says that the first channel after the colors is alpha.
static bool tellsAlpha(QDataStream& layers, qint64 length, bool isLarge)
{
    qint16 count = 0;
    if (length > 0 && lengthIn(layers, isLarge).value_or(0) > 0)
        layers >> count;
    return count < 0;
}

// None, or one of a pixel without any channel, which says that there is alpha.
static void appendLayers(QDataStream& to, bool hasAlpha, bool isLarge)
{
    QByteArray layer;
    QDataStream mark(&layer, QIODevice::WriteOnly);
    mark << qint16(-1) << quint64(0) << quint32(1) << quint32(1) << quint16(0); // place, channels
    mark.writeRawData("8BIMnorm\xff\0\0\0", 12);
    mark << quint32(12) << quint32(0) << quint32(0) << quint32(0); // no mask, ranges or name

    const auto appendLength
        = [&](qsizetype length) { isLarge ? to << quint64(length) : to << quint32(length); };
    if (!hasAlpha)
        return appendLength(0);
    appendLength((isLarge ? 8 : 4) + layer.size() + 4);
    appendLength(layer.size());
    to.writeRawData(layer.constData(), int(layer.size()));
    to << quint32(0); // no mask for all layers
}

bool splicePhotoshop(SplicedFile& spliced)
{
    QFile& file = spliced.file;
    QDataStream from(&file);
    const Head head(file);
    const auto palette = sectionIn(from), blocks = sectionIn(from);
    const auto lengthOfLayers = lengthIn(from, head.isLarge());
    if (!palette || !blocks || !lengthOfLayers || head.colors() == 0
        || head.channels < head.colors() || (head.hasPalette() && palette->size() != 768))
        return false;
    const qint64 pixels = file.pos() + *lengthOfLayers;
    const bool hasAlpha
        = tellsAlpha(from, *lengthOfLayers, head.isLarge()) && head.channels > head.colors();

    QByteArray start = head.bytes;
    QDataStream to(&start, QIODevice::Append);
    appendSection(to, head.hasPalette() ? *palette : QByteArray());
    appendSection(to, blocksOfColors(*blocks, spliced.icc));
    appendLayers(to, hasAlpha, head.isLarge());
    spliced.add(start);
    spliced.addFromFile(pixels, file.size());
    return true;
}
