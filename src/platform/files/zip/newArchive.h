#pragma once

#include <zip.h>

// A new archive, written in large blocks: libzip itself writes 4 KB at a time, and takes twice as
// long for a document with camera files. Null on failure.
zip_t* newArchive(const char* path);
