#pragma once

#include "pictures/PictureInfo.h"

#include <memory>

struct lfLens;
struct lfModifier;

// What the database of lenses knows of the one that took a photograph. Radii are in halves of the
// picture's diagonal.
class LensProfile {
public:
    // Null when it doesn't know the camera or the lens. Waits until the database is loaded.
    static std::shared_ptr<const LensProfile> of(const PictureInfo& info);
    static void loadDatabase(); // once and in the background, where it takes a tenth of a second

    // Where the light lies in the photograph that belongs at this radius.
    double distorted(double radius) const;
    // Where a color lies when green lies at this radius; for many lenses nobody measured it.
    bool knowsFringes() const { return m_fringes != nullptr; }
    double fringed(int channel, double radius) const;
    // By how much the lens made it too dark there.
    double brightening(double radius) const;

private:
    LensProfile(const lfLens* lens, double cropFactor, const PictureInfo& info);
    std::shared_ptr<lfModifier> modifier(int what) const;

    const lfLens* m_lens;
    double m_cropFactor;
    PictureInfo m_info;
    std::shared_ptr<lfModifier> m_distortion, m_fringes, m_vignetting;
};

bool hasLensProfile(const PictureInfo& info);
