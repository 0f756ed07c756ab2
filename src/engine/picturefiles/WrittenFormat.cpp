#include "picturefiles/WrittenFormat.h"

#include "picturefiles/KXTypeIdentifier.h"
#include "picturefiles/PictureHeader.h"
#include "picturefiles/PictureWriter.h"
#include "resources/KXSLocalization.h"

const QList<WrittenFormat>& WrittenFormat::all()
{
    static const QList<WrittenFormat> formats{
        {
            .identifier = "public.jpeg",
            .name = "JPEG",
            .extensions = {"jpg", "jpeg", "jpe"},
            .write = writeJpeg,
            .depths = {8},
            .hasQuality = true,
        },
        {
            .identifier = "public.png",
            .name = "PNG",
            .extensions = {"png"},
            .write = writePng,
            .depths = {8, 16},
        },
        {
            .identifier = "public.tiff",
            .name = "TIFF",
            .extensions = {"tiff", "tif"},
            .write = writeTiff,
            .depths = {8, 16, 32},
            .compressions = {1, 5, 8},
            .hasTypedResolution = true,
        },
        {
            .identifier = "public.jpeg-2000",
            .name = "JPEG 2000",
            .extensions = {"jp2", "j2k"},
            .write = writeJpeg2000,
            .depths = {8, 16},
            .hasQuality = true,
        },
        {
            .identifier = "com.adobe.photoshop-image",
            .name = "Photoshop",
            .extensions = {"psd"},
            .write = writePhotoshop,
            .depths = {8, 16},
            .isFinishedByHelper = true,
        },
        {
            .identifier = "com.adobe.pdf",
            .name = "PDF",
            .extensions = {"pdf"},
            .write = writePdf,
            .depths = {8},
            .hasQuality = true,
            .isPage = true,
        },
    };
    return formats;
}

const WrittenFormat* WrittenFormat::withIdentifier(const QString& identifier)
{
    const auto found = std::ranges::find_if(all(), [&](const WrittenFormat& format) {
        return KXTypeIdentifier::isEqual(format.identifier, identifier);
    });
    return found == all().end() ? nullptr : &*found;
}

const WrittenFormat* WrittenFormat::forExtension(const QString& extension)
{
    return withIdentifier(KXTypeIdentifier::forExtension(extension));
}

const WrittenFormat* WrittenFormat::ofFile(const QString& path)
{
    const auto header = PictureHeader::fromFile(path);
    const QByteArray format = header ? header->format : QByteArray();
    return forExtension(format == "jpeg2000" ? "jp2" : format);
}

QString nameOfCompression(int compression)
{
    return compression == 5 ? "LZW" : compression == 8 ? "ZIP" : localized("None");
}
