#include "picturefiles/PictureWriter.h"
#include "picturefiles/metadataBlocks.h"
#include "pictures/converting.h"
#include "resources/KXSLocalization.h"

#include <QFile>
#include <QtEndian>

// All numbers of these files begin with the highest byte.

static QByteArray headerOf(const cv::Mat& pixels)
{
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

static cv::Mat planeOf(const cv::Mat& pixels, int channel)
{
    cv::Mat plane(pixels.size(), pixels.depth());
    forEachStrip(pixels, [&](cv::Range rows) {
        cv::Mat strip = plane.rowRange(rows);
        cv::extractChannel(pixels.rowRange(rows), strip, channel);
        if (pixels.depth() == CV_16U)
            qToBigEndian<quint16>(strip.data, qsizetype(strip.total()), strip.data);
    });
    return plane;
}

Result<> writePhotoshop(const WrittenPicture& picture, const QString& path)
{
    constexpr int largestSide = 30000;
    if (std::max(picture.pixels.cols, picture.pixels.rows) > largestSide)
        return Failure{localized("Photoshop files hold at most 30000 × 30000 pixels.")};

    const QByteArray blocks = blocksOf(picture);
    QByteArray header = headerOf(picture.pixels);
    append(header, quint32(blocks.size()));
    header += blocks;
    append(header, quint32(0)); // no layers
    append(header, quint16(0)); // not compressed, one channel after the other

    QFile file(path);
    bool isWritten = file.open(QFile::WriteOnly) && file.write(header) == header.size();
    for (int channel = 0; channel < picture.pixels.channels() && isWritten; ++channel) {
        const cv::Mat plane = planeOf(picture.pixels, channel);
        const auto size = qint64(plane.total() * plane.elemSize());
        isWritten = file.write(reinterpret_cast<const char*>(plane.data), size) == size;
    }
    return isWritten && file.flush() ? Result<>() : Failure{qt_error_string()};
}
