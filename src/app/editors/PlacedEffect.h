#pragma once

#include "basics/KXWeak.h"
#include "editors/HistoryGesture.h"
#include "layers/KXLayer.h"
#include "notifications/KXObservers.h"

// An effect whose values are set on the canvas: by a handle, however many it moves at once. All
// changes until the end of a drag are one step.
class PlacedEffect {
public:
    explicit PlacedEffect(const KXWeak<KXImageEffect>& effect);

    std::function<void()> didChange; // by whatever it was

    explicit operator bool() const { return bool(m_effect); } // it may end before
    std::shared_ptr<KXLayer> filter() const { return m_effect ? m_effect->parent() : nullptr; }
    double operator[](const char* parameter) const; // 0 without the effect
    void set(const QMap<QString, double>& values, const QString& stepName);
    void endChanging() { m_gesture.end(); }

protected:
    const KXWeak<KXImageEffect> m_effect;

private:
    HistoryGesture m_gesture;
    KXObservers m_observers;
};
