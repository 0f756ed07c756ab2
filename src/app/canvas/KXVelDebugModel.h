#pragma once

#include "models/KXAbstractModel.h"

#include <QSizeF>

class KXVelDebugModel;

// Told after the change of one value.
class KXVelDebugModelObserver : public KXModelObserver {
public:
    virtual void debugModelDidChangeEnableLowResFlag(KXVelDebugModel*) { }
    virtual void debugModelDidChangeShowDevelopFiltersFlag(KXVelDebugModel*) { }
    virtual void debugModelDidChangeLowResRetinaScale(KXVelDebugModel*) { }
    virtual void debugModelDidChangeLowResNonRetinaScale(KXVelDebugModel*) { }
    virtual void debugModelDidChangeMinSideLength(KXVelDebugModel*) { }
    virtual void debugModelDidChangeMaxSideLength(KXVelDebugModel*) { }
};

// How the canvas renders its preview, and switches for developers. Each document has its own, which
// begins with what the last change of any document left in the user defaults.
class KXVelDebugModel : public KXAbstractModel {
public:
    KXVelDebugModel();
    void resetToDefault();

    // A quick rendering comes before the full one, smaller by one of the scales: the first on
    // screens with more than one pixel to the point.
    bool enableLowRes() const { return m_stored.enableLowRes; }
    void setEnableLowRes(bool enableLowRes);
    double lowresRetinaScale() const { return m_stored.lowresRetinaScale; }
    void setLowresRetinaScale(double scale);
    double lowresNonRetinaScale() const { return m_stored.lowresNonRetinaScale; }
    void setLowresNonRetinaScale(double scale);

    // Limits of a rendering, in pixels.
    double minSideLength() const { return m_stored.minSideLength; }
    void setMinSideLength(double length);
    double maxSideLength() const { return m_stored.maxSideLength; } // 0 is none
    void setMaxSideLength(double length);
    QSizeF properSizeFromSize(QSizeF size) const;

    bool showDevelopFilters() const { return m_stored.showDevelopFilters; }
    void setShowDevelopFilters(bool showDevelopFilters);

private:
    template <class T>
    void change(T& value, T newValue, void (KXVelDebugModelObserver::*callback)(KXVelDebugModel*));
    void restoreFromUserDefaults();
    void storeInUserDefaults() const;

    struct Stored { // fractions are floats, which is how they are read from the user defaults
        bool enableLowRes = true;
        bool showDevelopFilters = false;
        double lowresRetinaScale = 0.6f;
        double lowresNonRetinaScale = 0.85f;
        double minSideLength = 200;
        double maxSideLength = 1700;
    } m_stored;
};
