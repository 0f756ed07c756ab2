#include "picturefiles/StoredPicture.h"

#include "picturefiles/openjpeg.h"
#include "pictures/PictureMemory.h"
#include "resources/KXSLocalization.h"

#include <QFileInfo>

#include <opencv2/imgproc.hpp>

// Each level that is left out halves the picture and saves three quarters of the work.
static int levelsToLeaveOut(opj_codec_t* codec, int longerSide, int leastLongerSide)
{
    opj_codestream_info_v2_t* info = opj_get_cstr_info(codec);
    const int levels = info ? int(info->m_default_tile_info.tccp_info[0].numresolutions) - 1 : 0;
    opj_destroy_cstr_info(&info);
    int count = 0;
    while (leastLongerSide > 0 && count < levels && longerSide >> (count + 1) >= leastLongerSide)
        ++count;
    return count;
}

// The library would make each one that a damaged file claims.
static bool hasRoomForTiles(opj_codec_t* codec, qint64 bytes)
{
    constexpr qint64 leastOfTile = 14;
    opj_codestream_info_v2_t* info = opj_get_cstr_info(codec);
    const bool hasRoom = info && qint64(info->tw) * info->th <= bytes / leastOfTile;
    opj_destroy_cstr_info(&info);
    return hasRoom;
}

static cv::Mat planeOf(const opj_image_comp_t& component, int type, cv::Size size)
{
    const cv::Mat numbers(int(component.h), int(component.w), CV_32S, component.data);
    const double largest = std::ldexp(1, int(component.prec)) - 1;
    const double scale = (type == CV_8U ? 255 : 65535) / largest;
    cv::Mat plane;
    numbers.convertTo(
        plane, type, scale, component.sgnd ? std::ldexp(scale, int(component.prec) - 1) : 0);
    if (plane.size() != size)
        cv::resize(plane, plane, size, 0, 0, cv::INTER_LINEAR);
    return plane;
}

static cv::Mat pixelsOf(const opj_image_t& image, const StoredPicture& picture)
{
    const cv::Size size(int(image.comps[0].w), int(image.comps[0].h));
    std::vector<cv::Mat> planes;
    for (int channel = 0; channel < picture.colors + picture.hasAlpha; ++channel)
        planes.push_back(planeOf(image.comps[channel], CV_MAT_DEPTH(picture.type()), size));
    cv::Mat pixels;
    if (image.color_space == OPJ_CLRSPC_SYCC && picture.colors == 3) {
        std::swap(planes[1], planes[2]);
        cv::merge(planes.data(), 3, pixels);
        cv::cvtColor(pixels, pixels, cv::COLOR_YCrCb2RGB);
        cv::split(pixels, planes.data());
    }
    cv::merge(planes, pixels);
    return pixels;
}

// The library gives no code for a lack of memory.
static Failure failureOfPixels(const QString& reason)
{
    const bool isMemory = reason.contains("memory") || reason.contains("system limits");
    return isMemory ? failureFrom(std::bad_alloc()) : damagedFailure(reason);
}

Result<StoredPicture> decodeJpeg2000(const ReadRequest& request)
{
    const QByteArray path = QFile::encodeName(request.path);
    const Jpeg2000Stream stream(opj_stream_create_default_file_stream(path, true));
    const Jpeg2000Codec codec(
        opj_create_decompress(request.format == QByteArray("j2k") ? OPJ_CODEC_J2K : OPJ_CODEC_JP2));
    QString reason;
    const bool isLarge = request.needsPixels && QFileInfo(request.path).size() > 100000;
    prepareCodec(codec.get(), isLarge, reason);
    opj_dparameters_t parameters;
    opj_set_default_decoder_parameters(&parameters);
    opj_image_t* found = nullptr;
    const bool hasHeader = stream && opj_setup_decoder(codec.get(), &parameters)
        && opj_read_header(stream.get(), codec.get(), &found);
    const Jpeg2000Image image(found);
    if (!hasHeader || image->numcomps == 0)
        return damagedFailure(reason);

    StoredPicture picture;
    const int channels = int(image->numcomps);
    picture.colors = channels < 3                                ? 1
        : channels == 3 || image->color_space != OPJ_CLRSPC_CMYK ? 3
                                                                 : 4;
    picture.depth = image->comps[0].prec > 8 ? 16 : 8;
    picture.hasAlpha
        = picture.colors < 4 && channels > picture.colors && image->comps[picture.colors].alpha;
    picture.size = QSize(int(image->comps[0].w), int(image->comps[0].h));
    if (!request.needsPixels)
        return picture;
    // The library's numbers have 32 bits and become planes before they are pixels.
    if (const auto fits = checkMemory(picture, channels * 4 + CV_ELEM_SIZE(picture.type())); !fits)
        return fits.error();
    if (!hasRoomForTiles(codec.get(), QFileInfo(request.path).size()))
        return damagedFailure(localized("a part of it is missing"));

    const int longerSide = std::max(picture.size.width(), picture.size.height());
    opj_set_decoded_resolution_factor(
        codec.get(), levelsToLeaveOut(codec.get(), longerSide, request.leastLongerSide));
    if (!opj_decode(codec.get(), stream.get(), image.get())
        || !opj_end_decompress(codec.get(), stream.get()))
        return failureOfPixels(reason);
    if (request.stop.stop_requested())
        return cancelledFailure();
    picture.icc = QByteArray(
        reinterpret_cast<const char*>(image->icc_profile_buf), int(image->icc_profile_len));
    picture.pixels = pixelsOf(*image, picture);
    return picture;
}
