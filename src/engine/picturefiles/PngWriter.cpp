#include "light/fast.h"
#include "picturefiles/PictureWriter.h"
#include "picturefiles/metadataBlocks.h"

#include <QFile>
#include <QtEndian>

#include <tbb/parallel_for.h>

#include <numeric>

#include <zlib.h>

// libpng compresses on one core, which takes seconds for a photograph. Here strips of the picture
// are compressed side by side and joined.

static QByteArray chunk(const QByteArray& name, const QByteArray& content)
{
    const QByteArray body = name + content;
    QByteArray chunk;
    append(chunk, quint32(content.size()));
    chunk += body;
    append(
        chunk, quint32(crc32(0, reinterpret_cast<const Bytef*>(body.data()), uInt(body.size()))));
    return chunk;
}

// A byte's difference from what its neighbors promise is small and compresses well. Answers the sum
// of all differences in the row.
template <class Promise>
[[gnu::always_inline]] static inline int subtract(const uchar* row, const uchar* above, int toLeft,
    int size, uchar* __restrict result, Promise promise)
{
    int sum = 0;
#pragma GCC ivdep
    for (int i = 0; i < size; ++i) {
        const uchar rest = uchar(row[i] - promise(row[i - toLeft], above[i], above[i - toLeft]));
        result[i] = rest;
        sum += std::min<int>(rest, 256 - rest);
    }
    return sum;
}

static inline int nearest(int left, int above, int corner)
{
    const int leftOff = std::abs(above - corner), aboveOff = std::abs(left - corner);
    const int cornerOff = std::abs(left + above - 2 * corner);
    const int other = aboveOff <= cornerOff ? above : corner;
    return leftOff <= aboveOff && leftOff <= cornerOff ? left : other;
}

// The four promises that the format knows.
VECTORIZED static std::array<int, 4> subtractAll(
    const uchar* row, const uchar* above, int toLeft, int size, uchar* results)
{
    return {subtract(row, above, toLeft, size, results, [](int l, int, int) { return l; }),
        subtract(row, above, toLeft, size, results + size, [](int, int a, int) { return a; }),
        subtract(row, above, toLeft, size, results + 2 * size,
            [](int l, int a, int) { return (l + a) / 2; }),
        subtract(row, above, toLeft, size, results + 3 * size,
            [](int l, int a, int c) { return nearest(l, a, c); })};
}

// With zeros in front, which stand for the missing neighbor.
static void copyRow(const cv::Mat& pixels, int y, std::vector<uchar>& row)
{
    const int toLeft = int(pixels.elemSize()), size = pixels.cols * toLeft;
    row.assign(toLeft + size, 0);
    if (y < 0)
        return;
    if (pixels.depth() == CV_16U)
        qToBigEndian<quint16>(pixels.ptr(y), size / 2, row.data() + toLeft);
    else
        std::copy_n(pixels.ptr(y), size, row.data() + toLeft);
}

static std::vector<uchar> preparedRows(const cv::Mat& pixels, cv::Range rows)
{
    const int toLeft = int(pixels.elemSize()), size = pixels.cols * toLeft;
    std::vector<uchar> result, row, above, candidates(4 * size);
    result.reserve(size_t(rows.size()) * (size + 1));
    copyRow(pixels, rows.start - 1, above);
    for (int y = rows.start; y < rows.end; ++y) {
        copyRow(pixels, y, row);
        const auto sums = subtractAll(
            row.data() + toLeft, above.data() + toLeft, toLeft, size, candidates.data());
        const int best = int(std::min_element(sums.begin(), sums.end()) - sums.begin());
        result.push_back(uchar(1 + best));
        result.insert(
            result.end(), candidates.begin() + best * size, candidates.begin() + (best + 1) * size);
        std::swap(row, above);
    }
    return result;
}

struct Strip {
    QByteArray compressed;
    uLong sum = 0;
    z_off_t size = 0;
};

static Strip compressedStrip(const std::vector<uchar>& bytes, bool isLast)
{
    constexpr int level = 6, withoutHeader = -15, memory = 9;
    z_stream stream{};
    deflateInit2(
        &stream, level, Z_DEFLATED, withoutHeader, memory, Z_RLE); // photographs repeat nothing
    Strip strip{QByteArray(qsizetype(deflateBound(&stream, bytes.size()) + 16), Qt::Uninitialized),
        adler32(1, bytes.data(), uInt(bytes.size())), z_off_t(bytes.size())};
    stream.next_in = const_cast<Bytef*>(bytes.data());
    stream.avail_in = uInt(bytes.size());
    stream.next_out = reinterpret_cast<Bytef*>(strip.compressed.data());
    stream.avail_out = uInt(strip.compressed.size());
    deflate(&stream, isLast ? Z_FINISH : Z_SYNC_FLUSH);
    strip.compressed.truncate(qsizetype(stream.total_out));
    deflateEnd(&stream);
    return strip;
}

static std::vector<QByteArray> pixelChunks(const cv::Mat& pixels)
{
    constexpr int bytesOfStrip = 1 << 20;
    const int rows = std::max(bytesOfStrip / int(pixels.cols * pixels.elemSize()), 1);
    std::vector<Strip> strips((pixels.rows + rows - 1) / rows);
    tbb::parallel_for(0, int(strips.size()), [&](int i) {
        const cv::Range range(i * rows, std::min((i + 1) * rows, pixels.rows));
        strips[i] = compressedStrip(preparedRows(pixels, range), range.end == pixels.rows);
    });

    uLong sum = adler32(0, nullptr, 0);
    for (const Strip& strip : strips)
        sum = adler32_combine(sum, strip.sum, strip.size);
    strips.front().compressed.prepend("\x78\x5e"); // how it is compressed
    append(strips.back().compressed, quint32(sum));
    std::vector<QByteArray> chunks(strips.size());
    tbb::parallel_for(size_t(0), strips.size(),
        [&](size_t i) { chunks[i] = chunk("IDAT", std::exchange(strips[i].compressed, {})); });
    return chunks;
}

static QByteArray imageHeaderOf(const cv::Mat& pixels)
{
    QByteArray header;
    append(header, quint32(pixels.cols));
    append(header, quint32(pixels.rows));
    append(header, quint8(pixels.elemSize1() * 8));
    append(header, quint8(pixels.channels() == 1 ? 0 : 2)); // grey or colors
    return chunk("IHDR", header + QByteArray(3, '\0'));
}

static QByteArray densityOf(const Density& density)
{
    QByteArray content;
    for (const double dots : {density.x, density.y})
        append(content, quint32(dots * (density.isMetric ? 100 : 100 / 2.54) + 0.5));
    append(content, quint8(1)); // for each meter
    return chunk("pHYs", content);
}

static QByteArray metadataOf(const PictureMetadata& metadata)
{
    QByteArray chunks;
    if (const QByteArray exif = exifBlock(metadata); !exif.isEmpty())
        chunks += chunk("eXIf", exif);
    if (const QByteArray xmp = xmpBlock(metadata); !xmp.isEmpty())
        chunks += chunk("iTXt", QByteArray("XML:com.adobe.xmp\0\0\0\0\0", 22) + xmp);
    if (const QByteArray iptc = iptcBlock(metadata); !iptc.isEmpty()) { // a custom of many programs
        const QByteArray block = photoshopBlock(0x0404, iptc);
        chunks += chunk("tEXt",
            QByteArray("Raw profile type iptc\0", 22) + "\niptc\n"
                + QByteArray::number(block.size()).rightJustified(8) + '\n' + block.toHex() + '\n');
    }
    return chunks;
}

Result<> writePng(const WrittenPicture& picture, const QString& path)
{
    QByteArray header = "\x89PNG\r\n\x1a\n" + imageHeaderOf(picture.pixels);
    if (!picture.icc.isEmpty()) // qCompress puts the size in front
        header += chunk("iCCP", QByteArray("ICC profile\0\0", 13) + qCompress(picture.icc).mid(4));
    if (picture.density.x > 0)
        header += densityOf(picture.density);
    std::vector<QByteArray> parts = pixelChunks(picture.pixels);
    parts.insert(parts.begin(), header + metadataOf(picture.metadata));
    parts.push_back(chunk("IEND", {}));

    QFile file(path);
    const bool isWritten = file.open(QFile::WriteOnly)
        && std::ranges::all_of(
            parts, [&](const QByteArray& part) { return file.write(part) == part.size(); });
    return isWritten && file.flush() ? Result<>() : Failure{qt_error_string()};
}
