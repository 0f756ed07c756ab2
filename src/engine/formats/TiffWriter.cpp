#include "files/metadataBlocks.h"
#include "formats/FormatModule.h"

#include <QFile>
#include <QtEndian>

#include <OpenImageIO/imageio.h>

using OIIO::ImageOutput, OIIO::ImageSpec, OIIO::TypeDesc;

static ImageSpec specOf(const WrittenPicture& picture)
{
    const cv::Mat& pixels = picture.pixels;
    const TypeDesc type = pixels.depth() == CV_8U ? TypeDesc::UINT8
        : pixels.depth() == CV_16U                ? TypeDesc::UINT16
                                                  : TypeDesc::FLOAT;
    ImageSpec layout(pixels.cols, pixels.rows, pixels.channels(), type);
    const int compression = picture.tiffCompression;
    layout["compression"] = compression == 5       ? "lzw"
        : compression == 8 || compression == 32946 ? "zip"
                                                   : "none";
    layout["tiff:zipquality"] = 4; // slower ones save nothing worth it
    if (!picture.icc.isEmpty())
        layout.attribute(
            "ICCProfile", TypeDesc(TypeDesc::UINT8, int(picture.icc.size())), picture.icc.data());
    return layout;
}

// The tags of a TIFF file: a number, a type, a count, and four bytes with the value or its place.
using Directory = std::map<quint16, QByteArray>;

template <class Number> static Number read(QFile& file)
{
    Number number = 0;
    file.read(reinterpret_cast<char*>(&number), sizeof number);
    return qFromLittleEndian(number);
}

static Directory readDirectory(QFile& file, quint32& place) // which becomes that of the next one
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

static void addValue(Directory& directory, quint16 tag, const QByteArray& value, QFile& file)
{
    if (value.isEmpty())
        return;
    const quint32 place = quint32(file.size() + file.size() % 2);
    file.seek(place);
    file.write(value);
    QByteArray entry;
    for (const quint32 number : {quint32(value.size()), place}) {
        const quint32 ordered = qToLittleEndian(number);
        entry.append(reinterpret_cast<const char*>(&ordered), sizeof ordered);
    }
    directory[tag] = QByteArray("\x01\0", 2) + entry; // bytes
}

// Behind everything else, and named by the beginning of the file.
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
static Result<> joinDirectories(const PictureMetadata& metadata, const QString& path)
{
    QFile file(path);
    if (!file.open(QFile::ReadWrite))
        return Failure{file.errorString()};
    file.seek(4);
    quint32 place = read<quint32>(file);
    Directory directory = readDirectory(file, place);
    directory.merge(readDirectory(file, place));
    addValue(directory, 700, xmpBlock(metadata), file);
    addValue(directory, 33723, iptcBlock(metadata), file);
    writeDirectory(file, directory);
    return file.flush() && file.error() == QFile::NoError ? Result<>()
                                                          : Failure{file.errorString()};
}

Result<> openImageIO::writeTiff(const WrittenPicture& picture, const QString& path)
{
    constexpr double largestPlace = 4e9; // beyond it, TIFF files have another form
    const QByteArray exif = exifBlock(picture.metadata);
    const bool hasMetadata = !exif.isEmpty()
        && double(picture.pixels.total()) * picture.pixels.elemSize() < largestPlace;
    if (hasMetadata)
        if (const auto written = writeData(exif + QByteArray(exif.size() % 2, '\0'), path);
            !written)
            return written;

    const auto output = ImageOutput::create("tiff");
    const ImageSpec layout = specOf(picture);
    const bool isWritten = output->open(QFile::encodeName(path).toStdString(), layout,
                               hasMetadata ? ImageOutput::AppendSubimage : ImageOutput::Create)
        && output->write_image(layout.format, picture.pixels.data, OIIO::AutoStride,
            OIIO::stride_t(picture.pixels.step))
        && output->close();
    if (!isWritten)
        return Failure{QString::fromStdString(output->geterror())};
    return hasMetadata ? joinDirectories(picture.metadata, path) : Result<>();
}
