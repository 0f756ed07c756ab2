#include "picturefiles/FileFormat.h"

#include "pictures/PictureMemory.h"

#include <QFileInfo>

static const FileFormat tiff{"tiff", decodeByOpenImageIO, true};
static const FileFormat targa{"targa", decodeByOpenImageIO, true};

static const FileFormat webp{"webp", decodeWebP};
static const FileFormat heif{.name = "heif", .decode = decodeHeif, .isUpright = true};
static const QByteArrayList heifBrands{
    "heic", "heix", "hevc", "heim", "heis", "mif1", "msf1", "avif", "avis"};

static const struct {
    FileFormat format;
    QByteArray start;
} formats[] = {
    {{"jpeg", decodeJpeg}, "\xff\xd8\xff"},
    {{"png", decodeByOpenImageIO}, "\x89PNG\r\n\x1a\n"},
    {tiff, QByteArray("II*\0", 4)},
    {tiff, QByteArray("MM\0*", 4)},
    {tiff, QByteArray("II+\0", 4)},
    {tiff, QByteArray("MM\0+", 4)},
    {{"psd", decodeByOpenImageIO}, "8BPS"},
    {{"openexr", decodeByOpenImageIO}, "\x76\x2f\x31\x01"},
    {{"hdr", decodeByOpenImageIO}, "#?RADIANCE"},
    {{"hdr", decodeByOpenImageIO}, "#?RGBE"},
    {{"jpeg2000", decodeJpeg2000}, QByteArray("\0\0\0\x0cjP  \r\n\x87\n", 12)},
    {{"j2k", decodeJpeg2000}, "\xff\x4f\xff\x51"},
    {{"gif", decodeByOpenImageIO}, "GIF8"},
    {{"bmp", decodeByOpenImageIO}, "BM"},
};

// These files have no mark, only a header that makes sense.
static bool isTarga(const QByteArray& start)
{
    if (start.size() < 18)
        return false;
    const uchar hasPalette = start[1], kind = start[2], bits = start[16];
    const bool isKnownKind = (kind >= 1 && kind <= 3) || (kind >= 9 && kind <= 11);
    const bool holdsPixels = (start[12] || start[13]) && (start[14] || start[15]);
    const bool isOfPalette = kind == 1 || kind == 9; // longer numbers would lead out of it
    const bool leadsOut = isOfPalette && (start[3] || start[4]); // to colors behind the last one
    return hasPalette <= 1 && isKnownKind && holdsPixels && !leadsOut
        && (bits == 8 || (!isOfPalette && (bits == 15 || bits == 16 || bits == 24 || bits == 32)));
}

Result<StoredPicture> FileFormat::read(const ReadRequest& request) const
{
    try {
        Result<StoredPicture> picture = decode(request);
        if (picture && request.needsPixels && picture->pixels.empty())
            return noPixelsFailure();
        return picture;
    } catch (const std::exception& error) {
        return isOutOfMemory(error) ? failureFrom(error) : damagedFailure(error.what());
    }
}

const FileFormat* FileFormat::ofFile(const QString& path)
{
    QFile file(path);
    if (!QFileInfo(path).isFile() || !file.open(QFile::ReadOnly)) // a pipe would wait for a writer
        return nullptr;
    const QByteArray start = file.read(32);
    if (start.startsWith("RIFF") && start.mid(8, 4) == "WEBP")
        return &webp;
    if (start.mid(4, 4) == "ftyp" && heifBrands.contains(start.mid(8, 4)))
        return &heif;
    for (const auto& [format, mark] : formats)
        if (start.startsWith(mark))
            return &format;
    return isTarga(start) ? &targa : nullptr;
}
