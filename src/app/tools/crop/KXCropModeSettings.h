#pragma once

#include "crop/HWNCropDescription.h"

inline constexpr char KXCropDescParamDidChangeNotification[]
    = "KXCropDescParamDidChangeNotification"; // object: the settings

// The crop that a document's crop tool works on.
class KXCropModeSettings {
public:
    std::optional<HWNCropDescription> cropDescription; // while the tool is in use
};
