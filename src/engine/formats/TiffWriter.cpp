#include "picturefiles/FormatModule.h"
#include "picturefiles/metadataBlocks.h"

#include <QFile>
#include <QtEndian>

#include <tbb/parallel_for.h>

#include <sstream>

#include <tiffio.hxx>

using Tiff = std::unique_ptr<TIFF, decltype(&TIFFClose)>;

static int compressionOf(const WrittenPicture& picture)
{
    switch (picture.tiffCompression) {
    case COMPRESSION_LZW:
        return COMPRESSION_LZW;
    case COMPRESSION_ADOBE_DEFLATE:
    case COMPRESSION_DEFLATE: // an older number of the same compression
        return COMPRESSION_ADOBE_DEFLATE;
    default:
        return COMPRESSION_NONE;
    }
}

static void describe(
    TIFF* file, const WrittenPicture& picture, const cv::Mat& pixels, int rowsOfStrip)
{
    const bool isFloat = pixels.depth() == CV_32F;
    const int compression = compressionOf(picture);
    TIFFSetField(file, TIFFTAG_IMAGEWIDTH, pixels.cols);
    TIFFSetField(file, TIFFTAG_IMAGELENGTH, pixels.rows);
    TIFFSetField(file, TIFFTAG_ROWSPERSTRIP, rowsOfStrip);
    TIFFSetField(file, TIFFTAG_SAMPLESPERPIXEL, pixels.channels());
    TIFFSetField(file, TIFFTAG_BITSPERSAMPLE, int(pixels.elemSize1() * 8));
    TIFFSetField(file, TIFFTAG_SAMPLEFORMAT, isFloat ? SAMPLEFORMAT_IEEEFP : SAMPLEFORMAT_UINT);
    TIFFSetField(file, TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG);
    TIFFSetField(file, TIFFTAG_PHOTOMETRIC,
        pixels.channels() == 1 ? PHOTOMETRIC_MINISBLACK : PHOTOMETRIC_RGB);
    TIFFSetField(file, TIFFTAG_COMPRESSION, compression);
    if (compression != COMPRESSION_NONE)
        TIFFSetField(
            file, TIFFTAG_PREDICTOR, isFloat ? PREDICTOR_FLOATINGPOINT : PREDICTOR_HORIZONTAL);
    if (compression == COMPRESSION_ADOBE_DEFLATE)
        TIFFSetField(file, TIFFTAG_ZIPQUALITY, 4); // slower ones save nothing worth it
}

// A strip as the file holds it, taken out of a small file of its own.
static std::string encodedStrip(const WrittenPicture& picture, cv::Range rows)
{
    cv::Mat pixels = picture.pixels.rowRange(rows);
    if (!pixels.isContinuous())
        pixels = pixels.clone();
    const size_t size = pixels.total() * pixels.elemSize();
    if (compressionOf(picture) == COMPRESSION_NONE)
        return {reinterpret_cast<const char*>(pixels.data), size};

    std::ostringstream stream;
    const Tiff file(TIFFStreamOpen("strip", &stream), TIFFClose);
    describe(file.get(), picture, pixels, pixels.rows);
    if (TIFFWriteEncodedStrip(file.get(), 0, pixels.data, tmsize_t(size)) < 0)
        return {};
    return stream.str().substr(
        TIFFGetStrileOffset(file.get(), 0), TIFFGetStrileByteCount(file.get(), 0));
}

// Strips are compressed side by side, some at a time to spare the memory.
static bool writeStrips(TIFF* file, const WrittenPicture& picture, int rowsOfStrip)
{
    constexpr int stripsAtATime = 64;
    const int rows = picture.pixels.rows, count = (rows + rowsOfStrip - 1) / rowsOfStrip;
    for (int first = 0; first < count; first += stripsAtATime) {
        std::vector<std::string> strips(std::min(stripsAtATime, count - first));
        tbb::parallel_for(0, int(strips.size()), [&](int i) {
            const int start = (first + i) * rowsOfStrip;
            strips[i] = encodedStrip(picture, {start, std::min(start + rowsOfStrip, rows)});
        });
        for (size_t i = 0; i < strips.size(); ++i)
            if (strips[i].empty()
                || TIFFWriteRawStrip(file, first + i, strips[i].data(), tmsize_t(strips[i].size()))
                    < 0)
                return false;
    }
    return true;
}

static void setData(TIFF* file, uint32_t tag, const QByteArray& data)
{
    if (!data.isEmpty())
        TIFFSetField(file, tag, uint32_t(data.size()), data.constData());
}

static bool writePixels(const WrittenPicture& picture, const QString& path, const char* mode)
{
    constexpr int bytesOfStrip = 1 << 20;
    const cv::Mat& pixels = picture.pixels;
    const int rowsOfStrip
        = std::clamp(bytesOfStrip / int(pixels.cols * pixels.elemSize()), 1, pixels.rows);
    const Tiff file(TIFFOpen(QFile::encodeName(path), mode), TIFFClose);
    if (!file)
        return false;
    describe(file.get(), picture, pixels, rowsOfStrip);
    setData(file.get(), TIFFTAG_ICCPROFILE, picture.icc);
    setData(file.get(), TIFFTAG_XMLPACKET, xmpBlock(picture.metadata));
    setData(file.get(), TIFFTAG_RICHTIFFIPTC, iptcBlock(picture.metadata));
    return writeStrips(file.get(), picture, rowsOfStrip) && TIFFWriteDirectory(file.get());
}

// The tags of a TIFF file: a number, a type, a count, and four bytes with the value or its place.
using Directory = std::map<quint16, QByteArray>;

template <class Number> static Number read(QFile& file)
{
    Number number = 0;
    file.read(reinterpret_cast<char*>(&number), sizeof number);
    return qFromLittleEndian(number);
}

// The place becomes that of the next directory.
static Directory readDirectory(QFile& file, quint32& place)
{
    Directory directory;
    file.seek(place);
    for (int count = read<quint16>(file); count > 0; --count) {
        const QByteArray entry = file.read(12);
        directory[qFromLittleEndian<quint16>(entry.constData())] = entry.mid(2);
    }
    place = read<quint32>(file);
    return directory;
}

// Writes the directory at the end of the file and its place at the beginning.
static void writeDirectory(QFile& file, const Directory& directory)
{
    const auto write = [&](auto number) {
        number = qToLittleEndian(number);
        file.write(reinterpret_cast<const char*>(&number), sizeof number);
    };
    const quint32 place = quint32(file.size() + file.size() % 2);
    file.seek(place);
    write(quint16(directory.size()));
    for (const auto& [tag, entry] : directory) {
        write(tag);
        file.write(entry);
    }
    write(quint32(0)); // the last one
    file.seek(4);
    write(place);
}

// The metadata stands in front, where the places it names stay right, and the picture behind it,
// each with a directory of its own. A third one joins them.
static Result<> joinDirectories(const QString& path)
{
    QFile file(path);
    if (!file.open(QFile::ReadWrite))
        return Failure{qt_error_string()};
    file.seek(4);
    quint32 place = read<quint32>(file);
    Directory directory = readDirectory(file, place);
    directory.merge(readDirectory(file, place));
    writeDirectory(file, directory);
    return file.flush() && file.error() == QFile::NoError ? Result<>() : Failure{qt_error_string()};
}

Result<> openImageIO::writeTiff(const WrittenPicture& picture, const QString& path)
{
    constexpr double largestPlace = 4e9; // beyond it, TIFF files have another form
    const QByteArray exif = exifBlock(picture.metadata);
    const bool isLarge = double(picture.pixels.total()) * picture.pixels.elemSize() >= largestPlace;
    const bool hasMetadata = !exif.isEmpty() && !isLarge;
    if (hasMetadata)
        if (const auto written = writeData(exif + QByteArray(exif.size() % 2, '\0'), path);
            !written)
            return written;

    const char* const mode = hasMetadata ? "a" : isLarge ? "w8" : "w";
    if (!writePixels(picture, path, mode))
        return Failure{qt_error_string()};
    return hasMetadata ? joinDirectories(path) : Result<>();
}
