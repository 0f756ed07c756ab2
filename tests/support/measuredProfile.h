#pragma once

#include "pictures/ColorProfile.h"
#include "pictures/lcms.h"

// Adobe RGB as tables in three dimensions, as scanners and printers have them.
inline QByteArray measuredProfile(bool isBothWays)
{
    const ProfileHandle lab(cmsCreateLab4Profile(nullptr));
    const QByteArray icc = ColorProfile::withCode(2)->icc();
    const ProfileHandle colors(cmsOpenProfileFromMem(icc.data(), icc.size()));
    const ProfileHandle result(cmsCreateProfilePlaceholder(nullptr));
    cmsSetProfileVersion(result.get(), 4.3);
    cmsSetDeviceClass(result.get(), cmsSigOutputClass);
    cmsSetColorSpace(result.get(), cmsSigRgbData);
    cmsSetPCS(result.get(), cmsSigLabData);
    cmsWriteTag(result.get(), cmsSigMediaWhitePointTag, cmsD50_XYZ());
    const auto write
        = [&](cmsTagSignature tag, cmsHPROFILE from, int format, cmsHPROFILE to, int toFormat) {
              const TransformHandle transform(
                  cmsCreateTransform(from, format, to, toFormat, INTENT_RELATIVE_COLORIMETRIC, 0));
              const ProfileHandle link(
                  cmsTransform2DeviceLink(transform.get(), 4.3, cmsFLAGS_HIGHRESPRECALC));
              cmsWriteTag(result.get(), tag, cmsReadTag(link.get(), cmsSigAToB0Tag));
          };
    write(cmsSigAToB0Tag, colors.get(), TYPE_RGB_16, lab.get(), TYPE_Lab_16);
    if (isBothWays)
        write(cmsSigBToA0Tag, lab.get(), TYPE_Lab_16, colors.get(), TYPE_RGB_16);
    return dataOfProfile(result.get());
}
