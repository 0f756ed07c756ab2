#include "picturefiles/PictureWriter.h"
#include "picturefiles/metadataBlocks.h"
#include "picturefiles/openjpeg.h"

#include <QFile>

static Jpeg2000Image imageOf(const WrittenPicture& picture)
{
    const cv::Mat& pixels = picture.pixels;
    opj_image_cmptparm_t channel{};
    channel.dx = channel.dy = 1;
    channel.w = pixels.cols;
    channel.h = pixels.rows;
    channel.prec = pixels.depth() == CV_8U ? 8 : 16;
    std::vector<opj_image_cmptparm_t> channels(pixels.channels(), channel);
    Jpeg2000Image image(opj_image_create(channels.size(), channels.data(),
        channels.size() == 1 ? OPJ_CLRSPC_GRAY : OPJ_CLRSPC_SRGB));
    if (!image)
        return image;
    image->x1 = pixels.cols;
    image->y1 = pixels.rows;
    for (int i = 0; i < pixels.channels(); ++i) {
        cv::Mat numbers, plane(pixels.size(), CV_32S, image->comps[i].data);
        cv::extractChannel(pixels, numbers, i);
        numbers.convertTo(plane, CV_32S);
    }
    return image;
}

static opj_cparameters_t parametersFor(const WrittenPicture& picture)
{
    opj_cparameters_t parameters;
    opj_set_default_encoder_parameters(&parameters);
    parameters.tcp_mct = picture.pixels.channels() == 3;
    const int shorterSide = std::min(picture.pixels.cols, picture.pixels.rows);
    while (parameters.numresolution > 1 && shorterSide >> (parameters.numresolution - 1) == 0)
        --parameters.numresolution;
    parameters.tcp_numlayers = 1;
    if (picture.quality < 1) { // at 1 nothing is lost
        parameters.irreversible = 1;
        parameters.cp_fixed_quality = 1;
        parameters.tcp_distoratio[0] = 25 + 25 * float(picture.quality); // dB of noise below white
    } else {
        parameters.cp_disto_alloc = 1;
    }
    return parameters;
}

static QByteArray box(const QByteArray& name, const QByteArray& content)
{
    QByteArray box;
    append(box, quint32(8 + content.size()));
    return box + name + content;
}

static QByteArray colorBox(const WrittenPicture& picture)
{
    QByteArray content(3, '\0');
    content[0] = picture.icc.isEmpty() ? 1 : 2; // a number or a profile
    if (picture.icc.isEmpty())
        append(content, quint32(picture.pixels.channels() == 1 ? 17 : 16)); // grey or sRGB
    return box("colr", content + picture.icc);
}

static QByteArray headerOf(const WrittenPicture& picture)
{
    QByteArray size;
    append(size, quint32(picture.pixels.rows));
    append(size, quint32(picture.pixels.cols));
    append(size, quint16(picture.pixels.channels()));
    append(size, quint8(picture.pixels.elemSize1() * 8 - 1));
    size += QByteArray("\x07\0\0", 3); // kind of compression
    QByteArray header = box("jP  ", "\r\n\x87\n") + box("ftyp", QByteArray("jp2 \0\0\0\0jp2 ", 12))
        + box("jp2h", box("ihdr", size) + colorBox(picture));

    const auto add = [&](const char* identifier, const QByteArray& data) {
        if (!data.isEmpty())
            header += box("uuid", QByteArray(identifier, 16) + data);
    };
    add("JpgTiffExif->JP2", exifBlock(picture.metadata));
    add("\x33\xc7\xa4\xd2\xb8\x1d\x47\x23\xa0\xba\xf1\xa3\xe0\x97\xad\x38",
        iptcBlock(picture.metadata));
    add("\xbe\x7a\xcf\xcb\x97\xa9\x42\xe8\x9c\x71\x99\x94\x91\xe3\xaf\xac",
        xmpBlock(picture.metadata));
    return header + QByteArray("\0\0\0\0jp2c", 8); // up to the end of the file
}

// OpenJPEG writes behind what the file holds already. It may overlook that a write failed, so the
// number of the system's error is kept.
static Jpeg2000Stream streamInto(QFile& file, int& error)
{
    struct Target {
        QFile& file;
        qint64 start;
        int& error;
    };
    Jpeg2000Stream stream(opj_stream_default_create(false));
    opj_stream_set_user_data(stream.get(), new Target{file, file.pos(), error},
        [](void* target) { delete static_cast<Target*>(target); });
    opj_stream_set_write_function(stream.get(), [](void* data, OPJ_SIZE_T size, void* target) {
        const auto& [into, start, failure] = *static_cast<Target*>(target);
        if (into.write(static_cast<const char*>(data), qint64(size)) == qint64(size))
            return size;
        failure = errno;
        return OPJ_SIZE_T(-1);
    });
    opj_stream_set_skip_function(stream.get(), [](OPJ_OFF_T count, void* target) {
        QFile& into = static_cast<Target*>(target)->file;
        return into.seek(into.pos() + count) ? count : -1;
    });
    opj_stream_set_seek_function(stream.get(), [](OPJ_OFF_T place, void* target) {
        const auto& [into, start, failure] = *static_cast<Target*>(target);
        return OPJ_BOOL(into.seek(start + place));
    });
    return stream;
}

Result<> writeJpeg2000(const WrittenPicture& picture, const QString& path)
{
    QFile file(path);
    const QByteArray header = headerOf(picture);
    if (!file.open(QFile::WriteOnly) || file.write(header) != header.size())
        return Failure{qt_error_string()};

    const Jpeg2000Image image = imageOf(picture);
    const Jpeg2000Codec codec(opj_create_compress(OPJ_CODEC_J2K));
    int error = 0;
    const Jpeg2000Stream stream = streamInto(file, error);
    QString reason;
    prepareCodec(codec.get(), picture.pixels.total() > 100000, reason);
    opj_cparameters_t parameters = parametersFor(picture);
    const bool isWritten = image && opj_setup_encoder(codec.get(), &parameters, image.get())
        && opj_start_compress(codec.get(), image.get(), stream.get())
        && opj_encode(codec.get(), stream.get()) && opj_end_compress(codec.get(), stream.get());
    if (error == 0 && isWritten && file.flush())
        return {};
    return Failure{error == 0 && !isWritten ? reason : qt_error_string(error ? error : errno)};
}
