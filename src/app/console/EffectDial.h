#pragma once

#include "editors/HistoryGesture.h"

class KXDocument;

// Moves values of filters as their sliders do, and not beyond their ends. What follows quickly is
// one step of the history.
class EffectDial {
public:
    // False without such a parameter, or while a tool keeps the filters away.
    bool turn(
        KXDocument& document, const QString& effect, const QString& parameter, double deltaValue);

private:
    std::weak_ptr<KXEffectParameter> m_turnedParameter; // the last one
    HistoryGesture m_gesture;
};
