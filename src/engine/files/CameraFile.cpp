#include "files/CameraInfo.h"
#include "files/PictureFile.h"
#include "resources/KXSLocalization.h"

#include <QFile>

#include <libraw/libraw.h>

static Failure failure(int error)
{
    if (error == LIBRAW_CANCELLED_BY_CALLBACK)
        return {"cancelled"};
    return {localized("The camera file can't be read: %1").arg(LibRaw::strerror(error))};
}

// Three colors in 16 bits, linear, after white balance.
static Result<cv::Mat> developedByLibRaw(LibRaw& raw, Color whiteBalance, bool isHalfSize)
{
    libraw_output_params_t& options = raw.imgdata.params;
    options.output_color = 0; // that of the sensor
    options.output_bps = 16;
    options.gamm[0] = options.gamm[1] = 1;
    options.no_auto_bright = 1;
    options.adjust_maximum_thr = 0; // else the exposure would depend on what the picture shows
    options.highlight = 1; // nothing is clipped by the white balance
    options.user_mul[0] = whiteBalance.r;
    options.user_mul[1] = options.user_mul[3] = whiteBalance.g;
    options.user_mul[2] = whiteBalance.b;
    options.half_size = isHalfSize;
    if (const int error = raw.dcraw_process())
        return failure(error);

    const libraw_image_sizes_t& sizes = raw.imgdata.sizes;
    const bool isGrey = raw.imgdata.idata.colors == 1;
    cv::Mat pixels(sizes.iheight, sizes.iwidth, CV_16UC3);
    for (int y = 0; y < pixels.rows; ++y) {
        const ushort(*from)[4] = raw.imgdata.image + size_t(y) * pixels.cols;
        ushort* to = pixels.ptr<ushort>(y);
        for (int x = 0; x < pixels.cols; ++x, to += 3)
            for (int channel = 0; channel < 3; ++channel)
                to[channel] = from[x][isGrey ? 0 : channel];
    }
    return pixels;
}

static Result<PictureFile> readOpened(LibRaw& raw, int leastLongerSide)
{
    if (const int error = raw.unpack())
        return failure(error);
    if (raw.error_count() > 0)
        return Failure{localized("The camera file is damaged.")};

    PictureFile file;
    file.info = cameraInfo(raw.imgdata);
    const Color whiteBalance = cameraWhiteBalance(raw.imgdata.color);
    file.largestLight = largest(whiteBalance);
    const int longerSide = std::max(file.info.size.width(), file.info.size.height());
    auto pixels = developedByLibRaw(
        raw, whiteBalance, leastLongerSide > 0 && longerSide >= 2 * leastLongerSide);
    if (!pixels)
        return pixels.error();
    file.pixels = *pixels;
    return file;
}

std::optional<Result<PictureFile>> readCameraFile(
    const QString& path, int leastLongerSide, std::stop_token stop)
{
    // On the heap: it is as large as many a stack.
    const auto raw = std::make_unique<LibRaw>(
        LIBRAW_OPIONS_NO_MEMERR_CALLBACK | LIBRAW_OPIONS_NO_DATAERR_CALLBACK);
    if (raw->open_file(QFile::encodeName(path).constData()) != LIBRAW_SUCCESS)
        return std::nullopt;
    const std::stop_callback cancelling(stop, [&] { raw->setCancelFlag(); });
    return readOpened(*raw, leastLongerSide);
}
