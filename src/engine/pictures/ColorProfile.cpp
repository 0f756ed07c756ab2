#include "pictures/ColorProfile.h"

#include "pictures/MatrixProfile.h"
#include "pictures/MeasuredProfile.h"

#include <array>

using KnownProfiles = std::array<std::shared_ptr<const MatrixProfile>, 5>;

static const KnownProfiles& knownProfiles()
{
    static const KnownProfiles profiles = [] {
        KnownProfiles made;
        for (int code = 0; code < int(made.size()); ++code) {
            const ProfileHandle profile = makeProfile(code);
            made[code] = MatrixProfile::fromProfile(profile.get(), dataOfProfile(profile.get()));
        }
        return made;
    }();
    return profiles;
}

ColorProfile::Ref ColorProfile::working() { return knownProfiles()[0]; }

ColorProfile::Ref ColorProfile::sRGB() { return knownProfiles()[1]; }

ColorProfile::Ref ColorProfile::withCode(int colorSpace)
{
    const bool isKnown = colorSpace > 0 && colorSpace < int(knownProfiles().size());
    return knownProfiles()[isKnown ? colorSpace : 0];
}

ColorProfile::Ref ColorProfile::fromICC(const QByteArray& icc)
{
    const Ref exact = exactlyFromICC(icc);
    if (const auto* colors = dynamic_cast<const MatrixProfile*>(exact.get()))
        for (const auto& known : knownProfiles()) // pictures in it need no conversion to it
            if (known->isLike(*colors))
                return known;
    return exact;
}

ColorProfile::Ref ColorProfile::exactlyFromICC(const QByteArray& icc)
{
    const ProfileHandle profile(cmsOpenProfileFromMem(icc.constData(), icc.size()));
    if (!profile)
        return {};

    if (cmsGetColorSpace(profile.get()) == cmsSigGrayData) {
        const ProfileHandle colors = makeProfileOfGrey(profile.get());
        return colors ? MatrixProfile::fromProfile(colors.get(), dataOfProfile(colors.get()))
                      : nullptr;
    }
    if (cmsGetColorSpace(profile.get()) != cmsSigRgbData)
        return {};
    if (cmsIsTag(profile.get(), cmsSigAToB0Tag) || cmsIsTag(profile.get(), cmsSigDToB0Tag))
        return MeasuredProfile::fromProfile(profile.get(), icc);
    return MatrixProfile::fromProfile(profile.get(), icc);
}
