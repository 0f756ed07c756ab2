#pragma once

#include <QVariant>

inline constexpr char KXParameterOptionalDataPathKey[] = "KXParameterOptionalDataPathKey";
inline constexpr char KXParameterOptionalDataOrigFileNameKey[]
    = "KXParameterOptionalDataOrigFileNameKey";

// What a parameter holds where a number is not enough. Documents and looks keep these numbers.
enum class DataType {
    None = 0,
    ToneCurve = 1, // [power, x0, y0, x1, y1, …]
    Markers = 3, // places in the picture with a color, or the strengths of a noise preset
    Texture = 4, // path of a picture
    NamedFile = 5, // of colors or of a camera: path and shown name, under the two keys above
};

// The path of the file that the data names; empty for other data.
QString pathInData(DataType type, const QVariant& data);
