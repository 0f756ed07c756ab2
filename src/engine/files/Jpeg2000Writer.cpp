/*
 * Writes a picture as a JP2 file with OpenJPEG. imageOf copies the pixels into the separate planes
 * the library wants, parametersFor chooses between lossless and lossy, and writeJpeg2000 runs the
 * encoder. Image, codec and stream are held by owners that release them on every way out.
 */
#include "files/PictureWriter.h"
#include "files/openjpeg.h"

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
    // A null image isn't reported here; writeJpeg2000 tests it before the encoder is set up.
    if (!image)
        return image;
    // opj_image_create sets up the channels but not the extent of the whole image, which would
    // stay empty.
    image->x1 = pixels.cols;
    image->y1 = pixels.rows;
    for (int i = 0; i < pixels.channels(); ++i) {
        // The plane is a view of OpenJPEG's own memory, 32 bits for each number whatever the
        // depth. Size and type already fit, so convertTo writes into it instead of allocating
        // anew.
        cv::Mat numbers, plane(pixels.size(), CV_32S, image->comps[i].data);
        cv::extractChannel(pixels, numbers, i);
        numbers.convertTo(plane, CV_32S);
    }
    image->icc_profile_len = picture.icc.size();
    image->icc_profile_buf = static_cast<OPJ_BYTE*>(malloc(picture.icc.size())); // freed with it
    std::copy(picture.icc.begin(), picture.icc.end(), image->icc_profile_buf);
    return image;
}

static opj_cparameters_t parametersFor(const WrittenPicture& picture)
{
    opj_cparameters_t parameters;
    opj_set_default_encoder_parameters(&parameters);
    // Mixing the channels for better compression is only defined for three colors.
    parameters.tcp_mct = picture.pixels.channels() == 3;
    const int shorterSide = std::min(picture.pixels.cols, picture.pixels.rows);
    // Each further level halves the picture, and the smallest must keep at least one pixel. With a
    // shorter side of 20 and 6 levels, 20 >> 5 is 0 and 20 >> 4 is 1, so 5 levels remain.
    while (parameters.numresolution > 1 && shorterSide >> (parameters.numresolution - 1) == 0)
        --parameters.numresolution;
    parameters.tcp_numlayers = 1;
    if (picture.quality < 1) { // at 1 nothing is lost
        parameters.irreversible = 1;
        parameters.cp_fixed_quality = 1;
        // A quality of 0.8 asks for 45 dB, and 0 for 25 dB.
        parameters.tcp_distoratio[0] = 25 + 25 * float(picture.quality); // dB of noise below white
    } else {
        parameters.cp_disto_alloc = 1;
    }
    return parameters;
}

Result<> writeJpeg2000(const WrittenPicture& picture, const QString& path)
{
    const Jpeg2000Image image = imageOf(picture);
    const Jpeg2000Codec codec(opj_create_compress(OPJ_CODEC_JP2));
    const Jpeg2000Stream stream(
        opj_stream_create_default_file_stream(QFile::encodeName(path), false));
    QString reason;
    // Comes before the encoder's first step, as reason is all that a failure below can tell.
    prepareCodec(codec.get(), reason);
    opj_cparameters_t parameters = parametersFor(picture);
    // OpenJPEG requires this order, and the first step that fails keeps the later ones from
    // running.
    const bool isWritten = image && stream
        && opj_setup_encoder(codec.get(), &parameters, image.get())
        && opj_start_compress(codec.get(), image.get(), stream.get())
        && opj_encode(codec.get(), stream.get()) && opj_end_compress(codec.get(), stream.get());
    return isWritten ? picture.metadata.writeTo(path) : Failure{reason};
}
