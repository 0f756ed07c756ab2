#include "picturefiles/ForeignColors.h"

#include "pictures/converting.h"
#include "pictures/lcms.h"

std::optional<cv::Mat> workingPixelsFromProfile(const StoredPicture& picture)
{
    const ProfileHandle from(cmsOpenProfileFromMem(picture.icc.constData(), picture.icc.size()));
    if (!from || int(cmsChannelsOf(cmsGetColorSpace(from.get()))) != picture.colors)
        return {};

    const cv::Mat pixels = convertedPixels(picture.pixels, {}, {}, 16);
    const auto format = [&](int space, int channels) {
        return COLORSPACE_SH(space) | EXTRA_SH(picture.hasAlpha) | CHANNELS_SH(channels)
            | BYTES_SH(2);
    };
    const TransformHandle transform(cmsCreateTransform(from.get(),
        format(_cmsLCMScolorSpace(cmsGetColorSpace(from.get())), picture.colors),
        makeProfile(0).get(), format(PT_RGB, 3), INTENT_RELATIVE_COLORIMETRIC,
        cmsFLAGS_NOCACHE | cmsFLAGS_COPY_ALPHA | cmsFLAGS_BLACKPOINTCOMPENSATION));
    if (!transform)
        return {};

    cv::Mat result(pixels.size(), CV_MAKETYPE(CV_16U, 3 + picture.hasAlpha));
    forEachStrip(pixels, [&](cv::Range rows) {
        for (int y = rows.start; y < rows.end; ++y)
            cmsDoTransform(transform.get(), pixels.ptr(y), result.ptr(y), pixels.cols);
    });
    return result;
}

cv::Mat sRGBPixelsFromInk(const StoredPicture& picture)
{
    const cv::Mat inks = convertedPixels(picture.pixels, {}, {}, 16);
    cv::Mat colors(inks.size(), CV_16UC3);
    forEachStrip(inks, [&](cv::Range rows) {
        for (int y = rows.start; y < rows.end; ++y)
            for (int x = 0; x < inks.cols; ++x) {
                const auto ink = inks.at<cv::Vec4w>(y, x);
                for (int channel = 0; channel < 3; ++channel)
                    colors.at<cv::Vec3w>(y, x)[channel]
                        = ushort((65535u - ink[channel]) * (65535u - ink[3]) / 65535u);
            }
    });
    return colors;
}
