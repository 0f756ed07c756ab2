#pragma once

#include <QStringList>

#include <optional>
#include <stop_token>
#include <vector>

// The stops of light that each photograph of a scene got beyond the middle one, as a merge would
// find them: by the pixels, unless the files tell different exposures. Reads the files small. None
// for a file that can't be read, for all of them if they don't fit together, and after a stop.
std::vector<std::optional<double>> measuredExposures(
    const QStringList& paths, std::stop_token stop = {});
