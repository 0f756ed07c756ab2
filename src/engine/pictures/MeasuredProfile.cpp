#include "pictures/MeasuredProfile.h"

ColorProfile::Ref MeasuredProfile::fromProfile(cmsHPROFILE profile, const QByteArray& icc)
{
    const ProfileHandle working = makeProfile(0);
    const auto transform = [](cmsHPROFILE from, cmsHPROFILE to) {
        return TransformHandle(cmsCreateTransform(from, TYPE_RGB_FLT, to, TYPE_RGB_FLT,
            INTENT_RELATIVE_COLORIMETRIC, cmsFLAGS_NOCACHE)); // a cache would be shared by threads
    };
    auto result = std::make_shared<MeasuredProfile>();
    result->m_name = nameOfProfile(profile);
    result->m_icc = icc;
    result->m_toWorking = transform(profile, working.get());
    result->m_fromWorking = transform(working.get(), profile);
    return result->m_toWorking && result->m_fromWorking ? result : nullptr;
}

void MeasuredProfile::convert(Tile& tile, const TransformHandle& transform)
{
    std::vector<Color> pixels(tile.width());
    for (int y = 0; y < tile.height(); ++y) {
        float* const r = tile.row(0, y);
        float* const g = tile.row(1, y);
        float* const b = tile.row(2, y);
        for (int x = 0; x < tile.width(); ++x)
            pixels[x] = {r[x], g[x], b[x]};
        cmsDoTransform(transform.get(), pixels.data(), pixels.data(), pixels.size());
        for (int x = 0; x < tile.width(); ++x) {
            r[x] = pixels[x].r;
            g[x] = pixels[x].g;
            b[x] = pixels[x].b;
        }
    }
}
