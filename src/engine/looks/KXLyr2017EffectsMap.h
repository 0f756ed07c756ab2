#pragma once

#include "looks/KXLyr2017Preset.h"

#include <QVariantMap>

// What has become of the effects of Lyrafen 2017.
class KXLyr2017EffectsMap {
public:
    static const KXLyr2017EffectsMap& map(); // Lyr2017EffectsMap.plist tells how it is written
    explicit KXLyr2017EffectsMap(const QVariantMap& table);

    // What a look of today holds to do the same. Fails when today's filters have none of its
    // effects.
    Result<QVariantMap> layersInfoOf(const KXLyr2017Preset& preset) const;

private:
    const QVariantMap m_table;
};
