#pragma once

#include <QByteArray>
#include <QPointF>
#include <QString>

#include <lcms2.h>

#include <memory>

// What LittleCMS hands out, with an owner.
struct CloseProfile {
    void operator()(void* profile) const { cmsCloseProfile(profile); }
};
using ProfileHandle = std::unique_ptr<void, CloseProfile>;

struct DeleteTransform {
    void operator()(void* transform) const { cmsDeleteTransform(transform); }
};
using TransformHandle = std::unique_ptr<void, DeleteTransform>;

struct FreeCurve {
    void operator()(cmsToneCurve* curve) const { cmsFreeToneCurve(curve); }
};
using CurveHandle = std::unique_ptr<cmsToneCurve, FreeCurve>;

QString nameOfProfile(cmsHPROFILE);
QByteArray dataOfProfile(cmsHPROFILE);

// Of a space that everybody knows, by the codes of ColorProfile::withCode.
ProfileHandle makeProfile(int colorSpace);
// Linear light of primaries and white, given as x and y of red, green, blue and white.
ProfileHandle makeProfileOfLight(const float chromaticities[8]);
// Working colors with the curve of a grey profile.
ProfileHandle makeProfileOfGrey(cmsHPROFILE grey);
