#include "picturefiles/PictureFile.h"

#include "picturefiles/FileFormat.h"
#include "pictures/PictureMemory.h"

Result<PictureFile> readPictureFile(const QString& path, int leastLongerSide, std::stop_token stop)
try {
    const FileFormat* format = FileFormat::ofFile(path);
    if (!format || format->isLikeCameraFile)
        if (auto file = readCameraFile(path, leastLongerSide, stop))
            return std::move(*file);
    return readCommonFile(path, leastLongerSide, stop);
} catch (const std::exception& error) {
    return failureFrom(error);
}
