#pragma once

#include "merging/KXHDRSettings.h"
#include "picturefiles/PictureFile.h"

#include <functional>

// What a merge does, in this order.
enum class MergePhase : unsigned {
    Preparing = 200,
    Reading = 0,
    Comparing = 1, // exposures and how the camera moved
    FindingGhosts = 2,
    Merging = 3,
    Structure = 4,
    Colors = 5,
    Finishing = 6,
};

struct MergedBracket {
    PictureFile picture; // the light of the scene
    QList<double> stops; // of each frame against the middle one, in the order of the list
};

// Several exposures of a scene become one picture with all of its light, the same one each time: a
// document keeps the photographs alone. The report comes from the calling thread. Uses all cores.
Result<MergedBracket> mergedBracket(const QStringList& paths, const KXHDRSettings& settings,
    const std::function<void(MergePhase)>& report, std::stop_token stop);
