#pragma once

#include "batch/BatchItem.h"
#include "batch/KXBatchOptions.h"

#include <vector>

// Gives each item the path of its file. No photograph of the run is ever replaced, and no two items
// get the same file; about others the user is asked, if the options want it. False: stop, nothing
// is to be made. Worker threads only.
bool nameNewFiles(std::vector<BatchItem>& items, const KXBatchOptions& options);

// Of the file that the first item gets, if nothing has to be asked. Reads the disk.
QString nameOfFirstFile(const std::vector<BatchItem>& items, KXBatchOptions options);
