#include "canvas/KXVelDebugModel.h"

#include "defaults/KXUserDefaults.h"

#include <algorithm>
#include <cmath>

static const char storeKey[] = "kKXVelDebugStoreKey";
static const char enableLowResKey[] = "kKXVelDebugEnableLowResKey";
static const char showDevelopFiltersKey[] = "kKXVelDebugShowDevelopFiltersKey";
static const char lowresRetinaScaleKey[] = "kKXVelDebugLowResRetinaScaleKey";
static const char lowresNonRetinaScaleKey[] = "kKXVelDebugLowResNonRetinaScaleKey";
static const char minSideLengthKey[] = "kKXVelDebugMinSideLengthKey";
static const char maxSideLengthKey[] = "kKXVelDebugMaxSideLengthKey";
static const char versionKey[] = "kKXVelDebugVersion";

static const float version = 1.1f; // of the stored form; older ones are thrown away

using Observer = KXVelDebugModelObserver;

static bool isNumber(const QVariant& value)
{
    bool isReadable = false;
    return std::isfinite(value.toFloat(&isReadable)) && isReadable;
}

KXVelDebugModel::KXVelDebugModel() { restoreFromUserDefaults(); }

void KXVelDebugModel::restoreFromUserDefaults()
{
    const QVariantMap store = KXUserDefaults::standardUserDefaults().objectForKey(storeKey).toMap();
    if (store[versionKey].toFloat() < version || !std::ranges::all_of(store, isNumber))
        return storeInUserDefaults();

    m_stored = {
        .enableLowRes = store[enableLowResKey].toBool(),
        .showDevelopFilters = store[showDevelopFiltersKey].toBool(),
        .lowresRetinaScale = store[lowresRetinaScaleKey].toFloat(),
        .lowresNonRetinaScale = store[lowresNonRetinaScaleKey].toFloat(),
        .minSideLength = store[minSideLengthKey].toFloat(),
        .maxSideLength = store[maxSideLengthKey].toFloat(),
    };
}

void KXVelDebugModel::storeInUserDefaults() const
{
    const QVariantMap store{
        {enableLowResKey, m_stored.enableLowRes},
        {showDevelopFiltersKey, m_stored.showDevelopFilters},
        {lowresRetinaScaleKey, m_stored.lowresRetinaScale},
        {lowresNonRetinaScaleKey, m_stored.lowresNonRetinaScale},
        {minSideLengthKey, m_stored.minSideLength},
        {maxSideLengthKey, m_stored.maxSideLength},
        {versionKey, double(version)},
    };
    KXUserDefaults::standardUserDefaults().setObject(store, storeKey);
    KXUserDefaults::standardUserDefaults().synchronize();
}

void KXVelDebugModel::resetToDefault()
{
    const Stored standard;
    setEnableLowRes(standard.enableLowRes);
    setShowDevelopFilters(standard.showDevelopFilters);
    setLowresRetinaScale(standard.lowresRetinaScale);
    setLowresNonRetinaScale(standard.lowresNonRetinaScale);
    setMinSideLength(standard.minSideLength);
    setMaxSideLength(standard.maxSideLength);
}

template <class T>
void KXVelDebugModel::change(T& value, T newValue, void (Observer::*callback)(KXVelDebugModel*))
{
    if (value == newValue)
        return;
    value = newValue;
    storeInUserDefaults();
    notifyObserversWithSelector(callback);
}

void KXVelDebugModel::setEnableLowRes(bool enableLowRes)
{
    change(m_stored.enableLowRes, enableLowRes, &Observer::debugModelDidChangeEnableLowResFlag);
}

void KXVelDebugModel::setLowresRetinaScale(double scale)
{
    change(m_stored.lowresRetinaScale, scale, &Observer::debugModelDidChangeLowResRetinaScale);
}

void KXVelDebugModel::setLowresNonRetinaScale(double scale)
{
    change(
        m_stored.lowresNonRetinaScale, scale, &Observer::debugModelDidChangeLowResNonRetinaScale);
}

void KXVelDebugModel::setMinSideLength(double length)
{
    change(m_stored.minSideLength, length, &Observer::debugModelDidChangeMinSideLength);
}

void KXVelDebugModel::setMaxSideLength(double length)
{
    change(m_stored.maxSideLength, length, &Observer::debugModelDidChangeMaxSideLength);
}

void KXVelDebugModel::setShowDevelopFilters(bool showDevelopFilters)
{
    change(m_stored.showDevelopFilters, showDevelopFilters,
        &Observer::debugModelDidChangeShowDevelopFiltersFlag);
}

QSizeF KXVelDebugModel::properSizeFromSize(QSizeF size) const
{
    if (size.isEmpty())
        return size;
    const double shorter = std::min(size.width(), size.height());
    const double longer = std::max(size.width(), size.height());
    const double enlargement = std::max(1.0, minSideLength() / shorter);
    const double reduction = maxSideLength() > 0 ? std::min(1.0, maxSideLength() / longer) : 1;
    return size * enlargement * reduction;
}
