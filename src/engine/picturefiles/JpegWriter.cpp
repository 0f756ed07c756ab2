#include "picturefiles/PictureWriter.h"
#include "picturefiles/libjpeg.h"
#include "picturefiles/metadataBlocks.h"
#include "resources/KXSLocalization.h"

#include <QBuffer>
#include <QFile>

#include <tbb/parallel_pipeline.h>
#include <tbb/task_arena.h>

namespace {

class JpegEncoder {
public:
    JpegEncoder()
    {
        m_jpeg.err = jpeg_std_error(&m_errors);
        m_errors.error_exit = throwJpegError;
        jpeg_create_compress(&m_jpeg);
        jpeg_mem_dest(&m_jpeg, &m_data, &m_size);
    }
    ~JpegEncoder()
    {
        jpeg_destroy_compress(&m_jpeg);
        free(m_data);
    }

    jpeg_compress_struct* operator->() { return &m_jpeg; }
    j_compress_ptr get() { return &m_jpeg; }
    QByteArray data() const { return {reinterpret_cast<const char*>(m_data), qsizetype(m_size)}; }

private:
    jpeg_compress_struct m_jpeg{};
    jpeg_error_mgr m_errors{};
    uchar* m_data = nullptr;
    unsigned long m_size = 0;
};

}

static void configure(JpegEncoder& jpeg, const cv::Mat& pixels, const WrittenPicture& picture)
{
    const bool isGrey = pixels.channels() == 1;
    jpeg->image_width = pixels.cols;
    jpeg->image_height = pixels.rows;
    jpeg->input_components = pixels.channels();
    jpeg->in_color_space = isGrey ? JCS_GRAYSCALE : JCS_RGB;
    jpeg_set_defaults(jpeg.get());
    jpeg_set_quality(jpeg.get(), std::clamp(qRound(picture.quality * 100), 1, 100), true);
    if (isGrey || picture.quality >= 0.9) // colors in full size
        jpeg->comp_info[0].h_samp_factor = jpeg->comp_info[0].v_samp_factor = 1;
    if (picture.density.x > 0) {
        jpeg->density_unit = picture.density.isMetric ? 2 : 1;
        jpeg->X_density = UINT16(std::min(picture.density.x + 0.5, 65535.));
        jpeg->Y_density = UINT16(std::min(picture.density.y + 0.5, 65535.));
    }
}

static constexpr qsizetype mostBytesOfMarker = 65533;

static void removeLongestProperty(Exiv2::XmpData& xmp)
{
    const auto nameOf = [](const Exiv2::Xmpdatum& entry) {
        return entry.key().substr(0, entry.key().find_first_of("[/")); // of the whole list
    };
    std::map<std::string, size_t> lengths;
    for (const Exiv2::Xmpdatum& entry : xmp)
        lengths[nameOf(entry)] += entry.key().size() + entry.toString().size();
    const auto longest
        = std::ranges::max_element(lengths, {}, [](const auto& length) { return length.second; });
    Exiv2::XmpData others;
    for (const Exiv2::Xmpdatum& entry : xmp)
        if (nameOf(entry) != longest->first)
            others.add(entry);
    xmp = others;
}

// Some programs list every file that a picture was ever pasted from. That shall not cost the title
// and the copyright.
static QByteArray shortXmpBlock(PictureMetadata metadata, qsizetype mostBytes)
{
    QByteArray block = xmpBlock(metadata);
    while (block.size() > mostBytes) {
        removeLongestProperty(metadata.xmp);
        block = xmpBlock(metadata);
    }
    return block;
}

static void writeMarker(
    JpegEncoder& jpeg, int number, const QByteArray& name, const QByteArray& data)
{
    const QByteArray marker = name + data;
    if (!data.isEmpty() && marker.size() <= mostBytesOfMarker)
        jpeg_write_marker(jpeg.get(), JPEG_APP0 + number,
            reinterpret_cast<const uchar*>(marker.data()), marker.size());
}

static void writeMarkers(JpegEncoder& jpeg, const WrittenPicture& picture)
{
    writeMarker(jpeg, 1, QByteArray("Exif\0\0", 6), exifBlock(picture.metadata));
    const QByteArray xmpName("http://ns.adobe.com/xap/1.0/\0", 29);
    writeMarker(
        jpeg, 1, xmpName, shortXmpBlock(picture.metadata, mostBytesOfMarker - xmpName.size()));
    if (const QByteArray iptc = iptcBlock(picture.metadata); !iptc.isEmpty())
        writeMarker(jpeg, 13, QByteArray("Photoshop 3.0\0", 14), photoshopBlock(0x0404, iptc));
    if (!picture.icc.isEmpty())
        jpeg_write_icc_profile(
            jpeg.get(), reinterpret_cast<const uchar*>(picture.icc.data()), picture.icc.size());
}

// A strip as a file of its own.
static QByteArray encodedStrip(
    const WrittenPicture& picture, cv::Range rows, int blocksBetweenMarks)
{
    const cv::Mat pixels = picture.pixels.rowRange(rows);
    JpegEncoder jpeg;
    configure(jpeg, pixels, picture);
    jpeg->restart_interval = blocksBetweenMarks;
    jpeg_start_compress(jpeg.get(), true);
    if (rows.start == 0)
        writeMarkers(jpeg, picture);
    for (int y = 0; y < pixels.rows; ++y) {
        JSAMPROW row = const_cast<uchar*>(pixels.ptr(y));
        jpeg_write_scanlines(jpeg.get(), &row, 1);
    }
    jpeg_finish_compress(jpeg.get());
    return jpeg.data();
}

// The place of a marker in front of the pixels.
static qsizetype placeOf(const QByteArray& jpeg, uchar marker)
{
    qsizetype place = 2;
    while (uchar(jpeg[place + 1]) != marker)
        place += 2 + uchar(jpeg[place + 2]) * 256 + uchar(jpeg[place + 3]);
    return place;
}

// Of a strip's own file what belongs into that of the whole picture.
static QByteArray partOfWhole(QByteArray strip, int number, bool isLast, int pictureHeight)
{
    constexpr uchar frame = 0xc0, scan = 0xda, restart = 0xd0;
    if (!isLast)
        strip.chop(2); // the end mark
    if (number == 0) {
        const qsizetype height = placeOf(strip, frame) + 5;
        strip[height] = char(pictureHeight >> 8);
        strip[height + 1] = char(pictureHeight);
        return strip;
    }
    const qsizetype header = placeOf(strip, scan);
    const qsizetype pixels = header + 2 + uchar(strip[header + 2]) * 256 + uchar(strip[header + 3]);
    strip[pixels - 2] = char(0xff);
    strip[pixels - 1] = char(restart + (number - 1) % 8);
    return strip.remove(0, pixels - 2);
}

// Strips are encoded side by side, and each is written as soon as those above it are. Between the
// marks that JPEG has for a new start each is independent of the others, so that together they are
// one valid picture.
static void encode(const WrittenPicture& picture, QIODevice& file)
{
    const int height = picture.pixels.rows;
    if (height > JPEG_MAX_DIMENSION)
        throw JpegError{localized("JPEG files hold at most 65500 × 65500 pixels.")};
    const int side
        = picture.pixels.channels() == 1 || picture.quality >= 0.9 ? 8 : 16; // pixels of a block
    const int blocksInRow = (picture.pixels.cols + side - 1) / side;
    const int blockRows = std::clamp(65535 / blocksInRow, 1, 8);
    const int rows = blockRows * side;
    const int count = (height + rows - 1) / rows;

    int next = 0;
    const auto nextStrip = [&](tbb::flow_control& flow) {
        if (next == count)
            flow.stop();
        return next++;
    };
    const auto encodeStrip = [&](int strip) {
        const cv::Range range(strip * rows, std::min((strip + 1) * rows, height));
        const int blocksBetweenMarks = count > 1 ? blockRows * blocksInRow : 0;
        return partOfWhole(
            encodedStrip(picture, range, blocksBetweenMarks), strip, strip == count - 1, height);
    };
    const auto write = [&](const QByteArray& part) {
        if (file.write(part) != part.size())
            throw JpegError{qt_error_string()};
    };
    using tbb::filter_mode;
    tbb::parallel_pipeline(4 * tbb::this_task_arena::max_concurrency(),
        tbb::make_filter<void, int>(filter_mode::serial_in_order, nextStrip)
            & tbb::make_filter<int, QByteArray>(filter_mode::parallel, encodeStrip)
            & tbb::make_filter<QByteArray, void>(filter_mode::serial_in_order, write));
}

QByteArray encodedJpeg(const WrittenPicture& picture)
{
    QBuffer buffer;
    buffer.open(QBuffer::WriteOnly);
    encode(picture, buffer);
    return buffer.data();
}

Result<> writeJpeg(const WrittenPicture& picture, const QString& path)
{
    QFile file(path);
    if (!file.open(QFile::WriteOnly | QFile::Unbuffered))
        return Failure{qt_error_string()};
    try {
        encode(picture, file);
        return {};
    } catch (const JpegError& error) {
        return Failure{error.text};
    }
}
