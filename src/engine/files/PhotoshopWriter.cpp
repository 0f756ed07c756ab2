/*
 * Builds a flat Photoshop file in memory and writes it in one go. The sections have a fixed order:
 * header, palette, blocks with profile and metadata, layers, pixels. A reader finds each by the
 * length of the one before, so the lengths must match to the byte. A side that is too long is
 * refused before anything is built.
 */
#include "files/PictureWriter.h"
#include "files/metadataBlocks.h"
#include "resources/KXSLocalization.h"

#include <QtEndian>

// All numbers of these files begin with the highest byte.

static QByteArray headerOf(const cv::Mat& pixels)
{
    // The header proper has 26 bytes; the length of the empty palette after it makes 30.
    QByteArray header = "8BPS";
    append(header, quint16(1)); // version
    header.append(6, '\0');
    append(header, quint16(pixels.channels()));
    append(header, quint32(pixels.rows));
    append(header, quint32(pixels.cols));
    append(header, quint16(pixels.elemSize1() * 8));
    append(header, quint16(pixels.channels() == 1 ? 1 : 3)); // grey, or red, green and blue
    append(header, quint32(0)); // no palette
    return header;
}

static QByteArray densityBlock(const Density& density)
{
    QByteArray data;
    for (const double dots : {density.x, density.y}) {
        // A fixed-point number with 16 bits after the point, rounded: 300 per inch becomes 300 *
        // 65536 = 19660800. 100 per centimetre is stored as 254 per inch.
        append(data, quint32(dots * (density.isMetric ? 2.54 : 1) * 65536 + 0.5));
        append(data, quint16(density.isMetric ? 2 : 1)); // shown so; the number is for an inch
        append(data, quint16(density.isMetric ? 2 : 1)); // unit of the picture's size
    }
    return data;
}

static QByteArray blocksOf(const WrittenPicture& picture)
{
    QByteArray blocks;
    const auto add = [&](quint16 identifier, const QByteArray& data) {
        // The block functions return nothing for missing metadata, and then no block is written at
        // all.
        if (!data.isEmpty())
            blocks += photoshopBlock(identifier, data);
    };
    if (picture.density.x > 0)
        add(0x03ed, densityBlock(picture.density));
    add(0x0404, iptcBlock(picture.metadata));
    add(0x040f, picture.icc);
    add(0x0422, exifBlock(picture.metadata));
    add(0x0424, xmpBlock(picture.metadata));
    return blocks;
}

// One channel after the other, not compressed.
static QByteArray planesOf(const cv::Mat& pixels)
{
    QByteArray data;
    append(data, quint16(0)); // not compressed
    const qsizetype start = data.size(), size = qsizetype(pixels.total() * pixels.elemSize1());
    // The full size is set before the loop because the planes point into data; growing it later
    // could move the memory under them.
    data.resize(start + size * pixels.channels());
    for (int channel = 0; channel < pixels.channels(); ++channel) {
        // A view into data at the place of this channel. Size and depth fit, so extractChannel
        // fills it in place.
        cv::Mat plane(pixels.size(), pixels.depth(), data.data() + start + size * channel);
        cv::extractChannel(pixels, plane, channel);
        // Swaps the bytes in place where the machine stores the lowest first; single bytes have no
        // order.
        if (pixels.depth() == CV_16U)
            qToBigEndian<quint16>(plane.data, qsizetype(plane.total()), plane.data);
    }
    return data;
}

Result<> writePhotoshop(const WrittenPicture& picture, const QString& path)
{
    constexpr int largestSide = 30000;
    if (std::max(picture.pixels.cols, picture.pixels.rows) > largestSide)
        return Failure{localized("Photoshop files hold at most 30000 × 30000 pixels.")};

    const QByteArray blocks = blocksOf(picture);
    QByteArray data = headerOf(picture.pixels);
    // Counts the bytes of all blocks but not these four, which is why the blocks are built first.
    append(data, quint32(blocks.size()));
    data += blocks;
    append(data, quint32(0)); // no layers
    return writeData(data + planesOf(picture.pixels), path);
}
