/*
 * Reads the raw file of a camera with LibRaw into the light its sensor saw, with a description of
 * the picture. readCameraFile opens the file and readOpened unpacks it. A plain Bayer sensor then
 * becomes a Mosaic and is demosaiced; other data is developed by LibRaw itself. One LibRaw object
 * goes through all the steps and owns the memory they read, so the order open, unpack, develop is
 * fixed. An empty optional means that the file isn't one for this reader, while a Failure means
 * that it is one but can't be read.
 */
#include "files/CameraInfo.h"
#include "files/PictureFile.h"
#include "files/colorScales.h"
#include "resources/KXSLocalization.h"

#include <QFile>

#include <libraw/libraw.h>

// The order of the tests matters: a cancelled reading of a file with floats must be told as
// cancelled, and floats explain more than LibRaw's general error does.
static Failure failure(int error, bool holdsFloats = false)
{
    if (error == LIBRAW_CANCELLED_BY_CALLBACK)
        return {"cancelled"};
    if (holdsFloats)
        return {localized("This DNG file holds floating-point numbers, which can't be read. "
                          "Please save it with 16 bits, or as a TIFF file.")};
    if (error == LIBRAW_FILE_UNSUPPORTED)
        return {localized("This kind of camera file can't be read.")};
    return {localized("The camera file is damaged: %1").arg(LibRaw::strerror(error))};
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
    // LibRaw counts red, green, blue and a second green; both greens need the same factor, or
    // neighbouring rows would differ.
    options.user_mul[0] = whiteBalance.r;
    options.user_mul[1] = options.user_mul[3] = whiteBalance.g;
    options.user_mul[2] = whiteBalance.b;
    options.half_size = isHalfSize;
    if (const int error = raw.dcraw_process())
        return failure(error);

    // iwidth and iheight are the sizes after processing, so they are already halved when half_size
    // is set.
    const libraw_image_sizes_t& sizes = raw.imgdata.sizes;
    const bool isGrey = raw.imgdata.idata.colors == 1;
    cv::Mat pixels(sizes.iheight, sizes.iwidth, CV_16UC3);
    for (int y = 0; y < pixels.rows; ++y) {
        // LibRaw keeps four numbers for each pixel without gaps between rows. The fourth is
        // skipped, and for a grey sensor the first is repeated in all three channels.
        const ushort(*from)[4] = raw.imgdata.image + size_t(y) * pixels.cols;
        ushort* to = pixels.ptr<ushort>(y);
        for (int x = 0; x < pixels.cols; ++x, to += 3)
            for (int channel = 0; channel < 3; ++channel)
                to[channel] = from[x][isGrey ? 0 : channel];
    }
    return pixels;
}

// Squares of two by two with red, two greens and blue, and nothing that LibRaw knows better.
static bool hasBayerSensor(const libraw_data_t& data)
{
    const libraw_colordata_t& color = data.color;
    const unsigned filters = data.idata.filters;
    // Four equal bytes mean that the pattern repeats after two rows: 0x94 * 0x01010101 gives
    // 0x94949494 again. Small values of filters are LibRaw's marks for other layouts, such as 9
    // for X-Trans.
    const bool isSquare = filters > 1000 && (filters & 0xff) * 0x01010101u == filters;
    // cblack[4] and cblack[5] are the height and width of a repeating black pattern. Up to two by
    // two it fits into the four black levels of a Mosaic.
    const bool hasPlainBlack = color.cblack[4] <= 2 && color.cblack[5] <= 2
        && !color.phase_one_data.format && !data.rawdata.ioparams.zero_is_bad;
    return isSquare && hasPlainBlack && data.idata.colors == 3 && data.rawdata.raw_image
        && !data.rawdata.ioparams.fuji_width && data.sizes.pixel_aspect == 1;
}

// The numbers are a view into LibRaw's memory and not a copy, so raw must outlive the mosaic and
// must not be recycled meanwhile.
static Mosaic mosaicOf(LibRaw& raw, Color whiteBalance)
{
    const libraw_image_sizes_t& sizes = raw.imgdata.sizes;
    const libraw_colordata_t& color = raw.imgdata.color;
    Mosaic mosaic;
    // raw_pitch is the length of a row in bytes, including any padding. The rectangle then cuts
    // off the margins around the visible picture.
    mosaic.numbers = cv::Mat(sizes.raw_height, sizes.raw_width, CV_16UC1,
        raw.imgdata.rawdata.raw_image,
        sizes.raw_pitch)(cv::Rect(sizes.left_margin, sizes.top_margin, sizes.width, sizes.height));
    mosaic.white = color.maximum;
    mosaic.whiteBalance = whiteBalance;
    for (int y = 0; y < 2; ++y)
        for (int x = 0; x < 2; ++x) {
            // Two rows and two columns describe the whole sensor, because hasBayerSensor let only
            // such patterns through.
            const int filter = raw.COLOR(y, x);
            if (filter == 0) {
                mosaic.redRow = y;
                mosaic.redColumn = x;
            }
            const unsigned down = color.cblack[4], across = color.cblack[5];
            // The pattern starts at cblack[6], row by row: with 2 by 2, y = 1 and x = 0 take
            // cblack[6 + 1 * 2 + 0], the third number. A missing pattern has a side of 0, which
            // must not reach the remainder.
            const unsigned pattern
                = down && across ? color.cblack[6 + y % down * across + x % across] : 0;
            // Black is the sum of a level for all pixels, one for the filter's color and one for
            // the place in the pattern.
            mosaic.black[y][x] = color.black + color.cblack[filter] + pattern;
        }
    mosaic.full = lightWhenFull(mosaic);
    return mosaic;
}

static Result<PictureFile> readOpened(LibRaw& raw, int leastLongerSide)
{
    const bool holdsFloats = raw.is_floating_point(); // forgotten by a failure
    if (const int error = raw.unpack())
        return failure(error, holdsFloats);
    // unpack can succeed although LibRaw met bad data on the way; it only counts such places.
    if (raw.error_count() > 0)
        return Failure{localized("The camera file is damaged.")};

    PictureFile file;
    file.info = cameraInfo(raw.imgdata);
    const Color whiteBalance = cameraWhiteBalance(raw.imgdata.color);
    // The smallest gain is 1, so a full channel ends at its own gain: gains of 2, 1 and 1.5 give
    // light up to 2.
    file.largestLight = largest(whiteBalance);
    const int longerSide = std::max(file.info.size.width(), file.info.size.height());
    int reduction = 1;
    // Halves while the longer side stays long enough, at most to an eighth. With 6000 pixels and
    // 1000 wanted, 3000 and 1500 suffice but 750 doesn't, so the reduction is 4.
    while (leastLongerSide > 0 && reduction < 8 && longerSide / (2 * reduction) >= leastLongerSide)
        reduction *= 2;
    if (hasBayerSensor(raw.imgdata)) {
        const Mosaic mosaic = mosaicOf(raw, whiteBalance);
        // Measured on the full mosaic whatever the reduction, and only noted in the info:
        // demosaiced isn't told of the scales.
        const ColorScales scales = measuredColorScales(mosaic);
        file.info.redScale = scales.red;
        file.info.blueScale = scales.blue;
        file.pixels = demosaiced(mosaic, reduction);
    } else {
        // LibRaw can only halve, so a reduction of 4 or 8 also comes back at half size here.
        auto pixels = developedByLibRaw(raw, whiteBalance, reduction > 1);
        if (!pixels)
            return pixels.error();
        file.pixels = *pixels;
    }
    return file;
}

// A grey TIFF file keeps the name of the camera, and LibRaw would take it for data of a sensor.
static bool isGreyPicture(LibRaw& raw)
{
    const libraw_iparams_t& data = raw.imgdata.idata;
    return !data.dng_version && !data.filters && data.colors == 1
        && !qstrcmp(raw.unpack_function_name(), "unpacked_load_raw()");
}

// Has three outcomes: null for a file to be left to other readers, an object with error 0 that is
// ready for unpack, and an object with an error for a DNG file that can't be opened. The last is
// kept so that the caller can give the reason.
std::unique_ptr<LibRaw> openCameraFile(const QString& path, int& error)
{
    auto raw = std::make_unique<LibRaw>(
        LIBRAW_OPIONS_NO_MEMERR_CALLBACK | LIBRAW_OPIONS_NO_DATAERR_CALLBACK);
    // Must be set before open_file, which already decides about the filters.
    raw->imgdata.params.raw_processing_options |= LIBRAW_PROCESSING_ZEROFILTERS_FOR_MONOCHROMETIFFS;
    error = raw->open_file(QFile::encodeName(path).constData());
    const bool isDamagedNegative = error && raw->imgdata.idata.dng_version;
    return isDamagedNegative || (!error && !isGreyPicture(*raw)) ? std::move(raw) : nullptr;
}

std::optional<Result<PictureFile>> readCameraFile(
    const QString& path, int leastLongerSide, std::stop_token stop)
{
    int error = 0;
    const auto raw = openCameraFile(path, error);
    if (!raw)
        return std::nullopt;
    if (error)
        return failure(error, raw->is_floating_point());
    // Runs at once if the stop was requested earlier. LibRaw's long steps look at the flag and
    // return the error that failure turns into "cancelled". Being declared after raw, the callback
    // is gone before raw is.
    const std::stop_callback cancelling(stop, [&] { raw->setCancelFlag(); });
    return readOpened(*raw, leastLongerSide);
}
