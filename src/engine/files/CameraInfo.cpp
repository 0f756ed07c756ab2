/*
 * Translates what LibRaw found in a camera file into PictureInfo, and derives the white balance
 * and the color matrix from it. Numbers that are missing or beyond belief give way to neutral
 * ones, so callers needn't check them again.
 */
#include "files/CameraInfo.h"

static QString text(const char* bytes, size_t size)
{
    // A full field may lack its ending zero, so the search for it stops at the size of the array.
    return QString::fromUtf8(bytes, qstrnlen(bytes, uint(size))).trimmed();
}
template <size_t size> static QString text(const char (&bytes)[size]) { return text(bytes, size); }

// LibRaw turns pictures by three bits: exchange rows and columns, flip vertically, horizontally.
static int exifOrientation(int flip)
{
    // Example: flip 5 is 4 + 1, rows and columns exchanged and then a horizontal flip, which EXIF
    // calls 8. The mask keeps the index within the table.
    constexpr int orientations[] = {1, 2, 4, 3, 5, 8, 6, 7};
    return orientations[flip & 7];
}

// -1 means unknown, also for zero, infinity and NaN.
static double known(float number) { return std::isfinite(number) && number > 0 ? number : -1; }

Color cameraWhiteBalance(const libraw_colordata_t& color)
{
    // The balance of the shot comes first, then LibRaw's default for the camera. Gains of 512, 256
    // and 384 become 2, 1 and 1.5; with 1 as the smallest, no channel is darkened.
    for (const float* k : {color.cam_mul, color.pre_mul}) {
        const Color gains{k[0], k[1], k[2]};
        if (smallest(gains) > 0 && largest(gains) < 100 * smallest(gains))
            return gains * (1 / smallest(gains));
    }
    return {1, 1, 1};
}

// The sensor's answer to white is made white, which the product of the two matrices only nearly
// does.
static Matrix workingFromSensor(const libraw_colordata_t& color)
{
    Matrix sensorFromXYZ;
    for (int row = 0; row < 3; ++row)
        std::copy_n(color.cam_xyz[row], 3, sensorFromXYZ.m[row]);
    Matrix sensorFromWorking = sensorFromXYZ * XYZFromWorking;
    for (auto& row : sensorFromWorking.m) {
        // The sum of a row is the answer of that channel to white, which is 1, 1, 1. Once each row
        // sums to 1, white stays white in the inverted matrix too. A camera without a matrix has
        // only zeros here and gets that of sRGB; the negated test also catches NaN.
        const float white = row[0] + row[1] + row[2];
        if (!(white > 0))
            return workingFromSRGB;
        for (float& share : row)
            share /= white;
    }
    return sensorFromWorking.inverted();
}

PictureInfo cameraInfo(const libraw_data_t& raw)
{
    PictureInfo info;
    info.size = {raw.sizes.width, raw.sizes.height};
    info.orientation = exifOrientation(raw.sizes.flip);
    info.isRaw = info.isSceneLight = true;
    info.workingFromCamera = workingFromSensor(raw.color);
    const float baseline = raw.color.dng_levels.baseline_exposure;
    info.baselineExposure = std::abs(baseline) < 20 ? baseline : 0; // far beyond: not given
    info.cameraMaker = text(raw.idata.make);
    info.cameraModel = text(raw.idata.model);
    info.lens = text(raw.lens.Lens);
    info.isoSpeed = known(raw.other.iso_speed);
    info.fNumber = known(raw.other.aperture);
    info.focalLength = known(raw.other.focal_len);
    // 75 mm for a real focal length of 50 mm gives a factor of 1.5.
    if (raw.lens.FocalLengthIn35mmFormat > 0 && info.focalLength > 0)
        info.cropFactor = raw.lens.FocalLengthIn35mmFormat / info.focalLength;
    return info;
}
