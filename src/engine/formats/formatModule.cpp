#include "picturefiles/FormatModule.h"

// What the program looks for in this module.
extern "C" Q_DECL_EXPORT const FormatModule formatModule;
const FormatModule formatModule{openImageIO::decode, openImageIO::writeTiff,
    openImageIO::writeTexture, openImageIO::maskData, openImageIO::maskFromData};
