#pragma once

#include <QVariantMap>

// Documents from before version 1.2.1 keep white balance in kelvin and the tint in units of
// WhitePoint. Today sliders go from -100 to 100; only the temperature of camera files is still in
// kelvin. Stored states tell their form, so a second call changes nothing.
QVariantMap withNormalizedTemperatureAndTint(const QVariantMap& storedState);

inline constexpr char isNormalizedKey[] = "NormalizedTemperatureAndTint";
