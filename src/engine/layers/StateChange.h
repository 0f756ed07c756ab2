#pragma once

#include "effects/DataType.h"

#include <QString>

// Kinds that are no notification of their own: values of an effect, and a look.
inline constexpr char kKXParameterStateInfoType[] = "kKXParameterStateInfoType";
inline constexpr char kKXImageProcessorSelectPreset[] = "kKXImageProcessorSelectPreset";

// What has changed in a picture.
struct StateChange {
    QString kind{}; // one of these, or the notification that came before; empty: anything

    // Of changed values. With several of them there is no parameter.
    QString effectID{}, parameterID{};
    DataType dataType = DataType::None;
    bool bendsLines = false;
    bool showsOnlyAtFullSize = false; // a reduced picture looks as before
};
