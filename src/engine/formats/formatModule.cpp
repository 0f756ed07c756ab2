#include "picturefiles/FormatModule.h"

extern "C" Q_DECL_EXPORT const FormatModule content;
const FormatModule content{openImageIO::decode, openImageIO::writeTiff, openImageIO::writeTexture,
    openImageIO::maskData, openImageIO::maskFromData};
