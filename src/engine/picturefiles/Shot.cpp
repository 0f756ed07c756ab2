#include "picturefiles/Shot.h"

#include "picturefiles/PictureHeader.h"
#include "picturefiles/StoredPicture.h"
#include "resources/KXSLocalization.h"

#include <QFileInfo>

#include <map>
#include <mutex>

static QDateTime timeTaken(const PictureMetadata& metadata)
{
    const QDateTime time = QDateTime::fromString(
        metadata.text("Exif.Photo.DateTimeOriginal"), "yyyy:MM:dd HH:mm:ss");
    const QString fraction = "0." + metadata.text("Exif.Photo.SubSecTimeOriginal");
    return time.addMSecs(qint64(fraction.toDouble() * 1000));
}

// Some cameras write it beside the picture's size in place of the photographic tags.
static double numberOf(const PictureMetadata& metadata, const std::string& tag, double missing)
{
    const double besideSize = metadata.number(("Exif.Image." + tag).c_str(), missing);
    return metadata.number(("Exif.Photo." + tag).c_str(), besideSize);
}

static Shot readShot(const QString& path)
{
    Shot shot;
    const std::optional<PictureHeader> header = PictureHeader::fromFile(path);
    if (!header)
        return shot;
    PictureInfo info;
    header->metadata.describe(info);
    shot.size = header->size;
    shot.orientation = header->orientation;
    shot.depth = header->depth;
    shot.format = header->format;
    shot.camera = info.cameraMaker + ' ' + info.cameraModel;
    shot.software = header->metadata.text("Exif.Image.Software");
    shot.taken = timeTaken(header->metadata);
    shot.seconds = numberOf(header->metadata, "ExposureTime", -1);
    shot.fNumber = info.fNumber;
    shot.isoSpeed = info.isoSpeed;
    const double bias = numberOf(header->metadata, "ExposureBiasValue", NAN);
    if (!std::isnan(bias))
        shot.bias = bias;
    return shot;
}

static std::mutex mutex;
static std::map<QString, std::pair<qint64, Shot>> shots; // with the size of their files

Shot Shot::ofFile(const QString& path)
{
    const QFileInfo file(path);
    const QDateTime changed = file.lastModified();
    {
        const std::lock_guard lock(mutex);
        const auto known = shots.find(path);
        if (known != shots.end() && known->second.first == file.size()
            && known->second.second.changed == changed)
            return known->second.second;
    }
    Shot shot = readShot(path); // without the lock: others needn't wait
    shot.changed = changed;
    const std::lock_guard lock(mutex);
    shots[path] = {file.size(), shot};
    return shot;
}

void Shot::forgetFiles()
{
    const std::lock_guard lock(mutex);
    shots.clear();
}

Result<> checkMemoryForFiles(const QStringList& paths)
{
    const bool areMerged = paths.size() > 1;
    double bytes = areMerged ? 8 : 4; // of each pixel: the merged light, or smaller forms
    QSize size;
    for (const QString& path : paths) {
        const Shot shot = Shot::ofFile(path);
        const bool isRaw = shot.format == "raw" || shot.format == "dng";
        bytes += isRaw ? 2 + 6 : 3 * shot.depth / 8.; // with what the sensor saw
        size = size.expandedTo(shot.size);
    }
    if (size.isEmpty())
        return {};
    const auto fits = checkMemory(size, bytes);
    return fits || !areMerged
        ? fits
        : Failure{localized("There is not enough free memory to merge these pictures.")};
}
