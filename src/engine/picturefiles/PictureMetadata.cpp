#include "picturefiles/PictureMetadata.h"

#include "files/MappedReading.h"
#include "picturefiles/TextureFile.h"

#include <QFile>

#include <mutex>

static void lockXmp(void* mutex, bool locks)
{
    auto* xmp = static_cast<std::mutex*>(mutex);
    locks ? xmp->lock() : xmp->unlock();
}

static void prepareExiv2()
{
    static std::mutex xmp;
    static std::once_flag once;
    std::call_once(once, [] {
        Exiv2::XmpParser::initialize(lockXmp, &xmp); // the XMP toolkit isn't safe for threads
        enableHeif();
        Exiv2::LogMsg::setLevel(Exiv2::LogMsg::mute);
    });
}

PictureMetadata PictureMetadata::fromFile(const QString& path)
{
    prepareExiv2();
    const MappedReading reading; // of TIFF and camera files
    try {
        const auto image = Exiv2::ImageFactory::open(QFile::encodeName(path).toStdString(), false);
        image->readMetadata();
        return {image->exifData(), image->iptcData(), image->xmpData(), profileOf(*image)};
    } catch (const std::exception&) {
        return {};
    }
}

int PictureMetadata::orientation() const
{
    const int orientation = int(number("Exif.Image.Orientation", 1));
    return orientation >= 1 && orientation <= 8 ? orientation : 1;
}

ColorProfile::Ref PictureMetadata::profileWithoutICC() const
{
    const bool isAdobeRGB = text("Exif.Iop.InteroperabilityIndex") == "R03"; // all that cameras say
    return ColorProfile::withCode(isAdobeRGB ? 2 : 1);
}

static double numberOf(
    const Exiv2::ExifData& exif, Exiv2::ExifData::const_iterator entry, double missing)
{
    if (entry == exif.end() || entry->count() == 0)
        return missing;
    const double number = entry->toFloat();
    return entry->value().ok() && std::isfinite(number) ? number : missing;
}

double PictureMetadata::number(const char* exifKey, double missing) const
{
    return numberOf(exif, exif.findKey(Exiv2::ExifKey(exifKey)), missing);
}

QString PictureMetadata::text(const char* exifKey) const
{
    const auto entry = exif.findKey(Exiv2::ExifKey(exifKey));
    return entry == exif.end() ? QString() : QString::fromStdString(entry->toString()).trimmed();
}

// Makers write the lens into their own notes, as a number from a list that Exiv2 knows.
static QString lensOf(const PictureMetadata& metadata)
{
    const QString model = metadata.text("Exif.Photo.LensModel");
    const auto note = Exiv2::lensName(metadata.exif);
    if (!model.isEmpty() || note == metadata.exif.end())
        return model;
    const QString name = QString::fromStdString(note->print(&metadata.exif)).trimmed();
    return name.startsWith('(') ? QString() : name; // a number that isn't in the list
}

void PictureMetadata::describe(PictureInfo& info) const
{
    info.showsScene = text("Exif.Image.ImageDescription") == textureOfScene;
    info.cameraMaker = text("Exif.Image.Make");
    info.cameraModel = text("Exif.Image.Model");
    info.lens = lensOf(*this);
    info.isoSpeed = numberOf(exif, Exiv2::isoSpeed(exif), -1);
    info.fNumber = numberOf(exif, Exiv2::fNumber(exif), -1);
    info.focalLength = numberOf(exif, Exiv2::focalLength(exif), -1);
    info.focusDistance = numberOf(exif, Exiv2::subjectDistance(exif), -1);
    const double fullFrame = number("Exif.Photo.FocalLengthIn35mmFilm", 0);
    info.cropFactor = fullFrame > 0 && info.focalLength > 0 ? fullFrame / info.focalLength : 0;
}
