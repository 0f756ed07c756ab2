#include "picturefiles/CameraInfo.h"

#include "light/SensorColors.h"

static QString text(const char* bytes, size_t size)
{
    return QString::fromUtf8(bytes, qstrnlen(bytes, uint(size))).trimmed();
}
template <size_t size> static QString text(const char (&bytes)[size]) { return text(bytes, size); }

// LibRaw turns pictures by three bits: exchange rows and columns, flip vertically, horizontally.
static int exifOrientation(int flip)
{
    constexpr int orientations[] = {1, 2, 4, 3, 5, 8, 6, 7};
    return orientations[flip & 7];
}

static double known(float number) { return std::isfinite(number) && number > 0 ? number : -1; }

Color cameraWhiteBalance(const libraw_colordata_t& color)
{
    for (const float* k : {color.cam_mul, color.pre_mul}) {
        const Color gains{k[0], k[1], k[2]};
        if (smallest(gains) > 0 && largest(gains) < 100 * smallest(gains))
            return gains * (1 / smallest(gains));
    }
    return {1, 1, 1};
}

static Matrix firstThree(const float (&rows)[4][3])
{
    Matrix matrix;
    for (int row = 0; row < 3; ++row)
        std::copy_n(rows[row], 3, matrix.m[row]);
    return matrix;
}

static bool isGiven(const float (&rows)[4][3]) { return rows[0][0] != 0; }

// DNG files may bring matrices for two lamps; for others LibRaw knows one for daylight.
static std::optional<SensorColors> sensorColors(const libraw_colordata_t& color)
{
    const libraw_dng_color_t(&lamps)[2] = color.dng_color;
    const double first = kelvinOfLamp(lamps[0].illuminant),
                 second = kelvinOfLamp(lamps[1].illuminant);
    const bool hasTwo = isGiven(lamps[1].colormatrix) && first > 0 && second > 0;
    if (isGiven(lamps[0].colormatrix)) {
        const Matrix matrix = firstThree(lamps[0].colormatrix);
        if (hasTwo)
            return SensorColors{{matrix, firstThree(lamps[1].colormatrix)}, {first, second}};
        return SensorColors{{matrix, matrix}};
    }
    if (isGiven(color.cam_xyz))
        return SensorColors{{firstThree(color.cam_xyz), firstThree(color.cam_xyz)}};
    return {};
}

static void tellColors(const libraw_colordata_t& color, PictureInfo& info)
{
    const Color gains = cameraWhiteBalance(color);
    const Color answerToWhite{1 / gains.r, 1 / gains.g, 1 / gains.b};
    if (const auto colors = sensorColors(color)) {
        info.workingFromCamera = colors->workingFromBalanced(answerToWhite);
        if (const auto white = colors->whitePointOf(answerToWhite)) {
            info.temperature = white->temperature;
            info.tint = white->tint;
        }
        return;
    }
    Matrix sRGBFromCamera;
    for (int row = 0; row < 3; ++row)
        std::copy_n(color.rgb_cam[row], 3, sRGBFromCamera.m[row]);
    info.workingFromCamera = keepingWhite(workingFromSRGB * sRGBFromCamera);
}

PictureInfo cameraInfo(const libraw_data_t& raw)
{
    PictureInfo info;
    info.size = {raw.sizes.width, raw.sizes.height};
    info.orientation = exifOrientation(raw.sizes.flip);
    info.bitsPerChannel = 16;
    info.isRaw = info.isSceneLight = true;
    tellColors(raw.color, info);
    const float baseline = raw.color.dng_levels.baseline_exposure;
    info.baselineExposure = std::abs(baseline) < 20 ? baseline : 0; // far beyond: not given
    info.cameraMaker = text(raw.idata.make);
    info.cameraModel = text(raw.idata.model);
    info.lens = text(raw.lens.Lens);
    if (info.lens.isEmpty())
        info.lens = text(raw.lens.makernotes.Lens);
    info.isoSpeed = known(raw.other.iso_speed);
    info.fNumber = known(raw.other.aperture);
    info.focalLength = known(raw.other.focal_len);
    if (raw.lens.FocalLengthIn35mmFormat > 0 && info.focalLength > 0)
        info.cropFactor = raw.lens.FocalLengthIn35mmFormat / info.focalLength;
    return info;
}
