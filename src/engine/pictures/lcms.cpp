#include "pictures/lcms.h"

#include <array>
#include <string>

QString nameOfProfile(cmsHPROFILE profile)
{
    wchar_t name[256] = {};
    cmsGetProfileInfo(profile, cmsInfoDescription, "en", "US", name, sizeof name);
    return QString::fromWCharArray(name).trimmed();
}

QByteArray dataOfProfile(cmsHPROFILE profile)
{
    cmsUInt32Number size = 0;
    cmsSaveProfileToMem(profile, nullptr, &size);
    QByteArray data(size, Qt::Uninitialized);
    cmsSaveProfileToMem(profile, data.data(), &size);
    return data;
}

namespace {

struct Space {
    const char* name;
    QPointF red, green, blue, white; // x and y of CIE 1931
    double gamma; // 0: the curve of sRGB
};
constexpr QPointF d50{0.3457, 0.3585}, d65{0.3127, 0.3290};
constexpr std::array<Space, 5> spaces{{
    {"Rec. 2020 with sRGB curve", {0.708, 0.292}, {0.170, 0.797}, {0.131, 0.046}, d65, 0},
    {"sRGB IEC61966-2.1", {0.64, 0.33}, {0.30, 0.60}, {0.15, 0.06}, d65, 0},
    {"Adobe RGB (1998)", {0.64, 0.33}, {0.21, 0.71}, {0.15, 0.06}, d65, 563 / 256.0},
    {"ProPhoto RGB", {0.7347, 0.2653}, {0.1596, 0.8404}, {0.0366, 0.0001}, d50, 1.8},
    {"Display P3", {0.680, 0.320}, {0.265, 0.690}, {0.150, 0.060}, d65, 0},
}};

}

static CurveHandle makeCurve(double gamma)
{
    constexpr double curveOfSRGB[] = {2.4, 1 / 1.055, 0.055 / 1.055, 1 / 12.92, 0.04045};
    return CurveHandle(gamma > 0 ? cmsBuildGamma(nullptr, gamma)
                                 : cmsBuildParametricToneCurve(nullptr, 4, curveOfSRGB));
}

static ProfileHandle makeProfile(const Space& space, const QString& name, cmsToneCurve* curve)
{
    const auto xyY = [](QPointF color) { return cmsCIExyY{color.x(), color.y(), 1}; };
    const cmsCIExyY white = xyY(space.white);
    const cmsCIExyYTRIPLE primaries{xyY(space.red), xyY(space.green), xyY(space.blue)};
    cmsToneCurve* const curves[3] = {curve, curve, curve};
    ProfileHandle profile(cmsCreateRGBProfile(&white, &primaries, curves));

    const std::unique_ptr<cmsMLU, void (*)(cmsMLU*)> text(cmsMLUalloc(nullptr, 1), cmsMLUfree);
    cmsMLUsetWide(text.get(), "en", "US", name.toStdWString().c_str());
    cmsWriteTag(profile.get(), cmsSigProfileDescriptionTag, text.get());
    return profile;
}

ProfileHandle makeProfile(int colorSpace)
{
    const Space& space = spaces[colorSpace];
    return makeProfile(space, space.name, makeCurve(space.gamma).get());
}

ProfileHandle makeProfileOfLight(const float xy[8])
{
    const Space space{
        "Linear light", {xy[0], xy[1]}, {xy[2], xy[3]}, {xy[4], xy[5]}, {xy[6], xy[7]}, 1};
    return makeProfile(space, space.name, makeCurve(space.gamma).get());
}

ProfileHandle makeProfileOfGrey(cmsHPROFILE grey)
{
    auto* curve = static_cast<cmsToneCurve*>(cmsReadTag(grey, cmsSigGrayTRCTag));
    return curve ? makeProfile(spaces[0], nameOfProfile(grey), curve) : nullptr;
}
