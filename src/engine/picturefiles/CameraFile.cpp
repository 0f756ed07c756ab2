#include "picturefiles/CameraInfo.h"
#include "picturefiles/CameraRaw.h"
#include "picturefiles/CameraStream.h"
#include "picturefiles/PictureFile.h"
#include "picturefiles/StoredPicture.h"
#include "picturefiles/colorScales.h"
#include "picturefiles/misfitPattern.h"
#include "pictures/PictureMemory.h"
#include "resources/KXSLocalization.h"

#include <QFileInfo>

#include <tbb/parallel_invoke.h>

static Failure missingPart()
{
    return {localized("The camera file is damaged: a part of it is missing.")};
}

static Failure failure(int error, bool holdsFloats = false)
{
    if (error == LIBRAW_CANCELLED_BY_CALLBACK)
        return {"cancelled"};
    if (error == LIBRAW_UNSUFFICIENT_MEMORY)
        return failureFrom(std::bad_alloc());
    if (error == LIBRAW_IO_ERROR)
        return missingPart();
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
    options.output_color = 0; // colors stay those of the sensor
    options.output_bps = 16;
    options.gamm[0] = options.gamm[1] = 1;
    options.no_auto_bright = 1;
    options.adjust_maximum_thr = 0; // else the exposure would depend on what the picture shows
    options.highlight = 2; // clipped light becomes white, everything else stays as it is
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

// What a damaged file says may contradict itself.
static bool isSound(const libraw_data_t& data)
{
    constexpr int least = 16;
    const libraw_image_sizes_t& sizes = data.sizes;
    return sizes.width >= least && sizes.height >= least
        && sizes.left_margin + sizes.width <= sizes.raw_width
        && sizes.top_margin + sizes.height <= sizes.raw_height;
}

static float blackAt(LibRaw& raw, int row, int column)
{
    const auto& pattern = raw.imgdata.color.cblack;
    const unsigned down = pattern[4], across = pattern[5];
    return raw.imgdata.color.black + pattern[raw.COLOR(row, column)]
        + (down && across ? pattern[6 + row % down * across + column % across] : 0);
}

// None for sensors without squares of two by two with red, two greens and blue, and where LibRaw
// knows more of the sensor than it tells.
static std::optional<Mosaic> mosaicOf(LibRaw& raw, Color whiteBalance)
{
    const libraw_image_sizes_t& sizes = raw.imgdata.sizes;
    const libraw_colordata_t& color = raw.imgdata.color;
    const libraw_rawdata_t& data = raw.imgdata.rawdata;
    const unsigned filters = raw.imgdata.idata.filters;
    const bool isSquare = filters > 1000 && (filters & 0xff) * 0x01010101u == filters;
    if (!isSquare || raw.imgdata.idata.colors != 3 || !data.raw_image || sizes.pixel_aspect != 1
        || data.ioparams.fuji_width || data.ioparams.zero_is_bad || color.phase_one_data.format
        || color.cblack[4] > 2 || color.cblack[5] > 2)
        return {};

    Mosaic mosaic;
    mosaic.numbers = cv::Mat(sizes.raw_height, sizes.raw_width, CV_16UC1, data.raw_image,
        sizes.raw_pitch)(cv::Rect(sizes.left_margin, sizes.top_margin, sizes.width, sizes.height));
    mosaic.white = color.maximum;
    mosaic.whiteBalance = whiteBalance;
    mosaic.redRow = raw.COLOR(1, 0) == 0 || raw.COLOR(1, 1) == 0;
    mosaic.redColumn = raw.COLOR(0, 1) == 0 || raw.COLOR(1, 1) == 0;
    for (int y = 0; y < 2; ++y)
        for (int x = 0; x < 2; ++x) {
            const int filter = raw.COLOR(y, x); // 3 is the second green
            mosaic.black[y][x] = blackAt(raw, y, x);
            if ((filter == 3 ? 1 : filter) != mosaic.colorAt(y, x)
                || mosaic.white - mosaic.black[y][x] < 1)
                return {};
        }
    mosaic.full = lightWhenFull(mosaic);
    return mosaic;
}

// Beside the numbers of the sensor there are three colors of 16 bits. LibRaw's own way needs more.
static Result<> checkMemoryFor(const libraw_data_t& data)
{
    const bool isSquare = data.idata.filters > 1000;
    return checkMemory({data.sizes.raw_width, data.sizes.raw_height}, isSquare ? 2 + 6 : 8 + 8 + 6);
}

static int reductionFor(const libraw_image_sizes_t& sizes, int leastLongerSide)
{
    const int longerSide = std::max(sizes.width, sizes.height);
    int reduction = 1;
    while (leastLongerSide > 0 && reduction < 8 && longerSide / (2 * reduction) >= leastLongerSide)
        reduction *= 2;
    return reduction;
}

// LibRaw unpacks on one core. The others find room for the picture, which takes nearly as long.
static int unpackAndMakeRoom(LibRaw& raw, int reduction, cv::Mat& pixels)
{
    int error = 0;
    const bool isMosaic = isSound(raw.imgdata) && raw.imgdata.idata.filters > 1000;
    const cv::Size size(raw.imgdata.sizes.width, raw.imgdata.sizes.height);
    tbb::parallel_invoke([&] { error = raw.unpack(); },
        [&] {
            if (isMosaic)
                pixels.create(sizeAfter(reduction, size), CV_16UC3);
        });
    return error;
}

static Result<PictureFile> readOpened(CameraRaw& raw, int leastLongerSide)
{
    const bool holdsFloats = raw.is_floating_point(); // asked first, because a failure forgets it
    if (const auto fits = checkMemoryFor(raw.imgdata); !fits)
        return fits.error();
    const int reduction = reductionFor(raw.imgdata.sizes, leastLongerSide);
    PictureFile file;
    if (const int error = unpackAndMakeRoom(raw, reduction, file.pixels))
        return failure(error, holdsFloats);
    if (raw.isCutOff || raw.error_count() > 0)
        return missingPart();
    if (!isSound(raw.imgdata))
        return Failure{localized("The camera file is damaged.")};

    file.info = cameraInfo(raw.imgdata);
    const Color whiteBalance = cameraWhiteBalance(raw.imgdata.color);
    file.largestLight = largest(whiteBalance);
    file.whiteBalance = file.clippedLight = whiteBalance;
    if (const auto mosaic = mosaicOf(raw, whiteBalance)) {
        const ColorScales scales = measuredColorScales(*mosaic);
        file.info.redScale = scales.red;
        file.info.blueScale = scales.blue;
        file.clippedLight = mosaic->full * whiteBalance;
        file.info.burntOutLight = largest(file.clippedLight);
        demosaic(*mosaic, reduction, file.pixels);
    } else {
        file.pixels.release(); // LibRaw needs the room
        auto pixels = developedByLibRaw(raw, whiteBalance, reduction > 1);
        if (!pixels)
            return pixels.error();
        file.pixels = *pixels;
        file.info.burntOutLight = (whiteBalance.r + whiteBalance.g + whiteBalance.b) / 3;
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

std::unique_ptr<CameraRaw> openCameraFile(const QString& path, int& error)
{
    if (!QFileInfo(path).isFile())
        return nullptr;
    // On the heap, as the object is larger than many a stack.
    auto raw = std::make_unique<CameraRaw>();
    if (hasMisfitPattern(path)) {
        error = LIBRAW_DATA_ERROR;
        return raw;
    }
    auto stream = std::make_unique<CameraStream>(path, *raw);
    error = raw->open_datastream(stream.get());
    raw->stream = std::move(stream);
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
    const std::stop_callback cancelling(stop, [&] { raw->setCancelFlag(); });
    return readOpened(*raw, leastLongerSide);
}
