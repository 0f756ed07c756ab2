#include "picturefiles/KXTypeIdentifier.h"

#include "picturefiles/WrittenFormat.h"

struct FileType {
    QString identifier;
    QString name;
    QStringList extensions; // the preferred one first
};

static std::vector<FileType> allTypes()
{
    std::vector<FileType> types{
        {"com.lyrafen.lyh", "Lyrafen", {"lyh"}},
        {"public.exr", "OpenEXR", {"exr"}},
        {"public.radiance", "Radiance", {"hdr"}},
        {"public.webp", "WebP", {"webp"}},
        {"public.heic", "HEIF", {"heic", "heif", "hif"}},
        {"public.avif", "AVIF", {"avif"}},
        {"public.bmp", "BMP", {"bmp"}},
        {"public.gif", "GIF", {"gif"}},
        {"public.tga", "TGA", {"tga"}},
    };
    for (const WrittenFormat& format : WrittenFormat::all())
        types.push_back({format.identifier, format.name, format.extensions});
    const QString cameraFiles = "3fr arw bay bmq cap cr2 cr3 crw cs1 dc2 dcr dng drf dsc erf fff "
                                "iiq k25 kc2 kdc mdc mef mos mrw nef nrw orf pef ptx pxn qtk raf "
                                "raw rdc rw2 rwl rwz sr2 srf srw sti x3f";
    for (const QString& extension : cameraFiles.split(' '))
        types.push_back({"public." + extension + ".raw-image", extension.toUpper(), {extension}});
    return types;
}

template <class Condition> static FileType firstType(Condition condition)
{
    static const std::vector<FileType> types = allTypes();
    const auto found = std::ranges::find_if(types, condition);
    return found == types.end() ? FileType{"public.data", {}, {""}} : *found;
}

static FileType typeNamed(const QString& identifier)
{
    return firstType([&](const FileType& type) {
        return KXTypeIdentifier::isEqual(type.identifier, identifier);
    });
}

QString KXTypeIdentifier::forExtension(const QString& extension)
{
    return firstType([&](const FileType& type) {
        return type.extensions.contains(extension, Qt::CaseInsensitive);
    }).identifier;
}

QString KXTypeIdentifier::preferredExtension(const QString& identifier)
{
    return typeNamed(identifier).extensions.first();
}

QString KXTypeIdentifier::readableName(const QString& identifier)
{
    return typeNamed(identifier).name;
}

bool KXTypeIdentifier::isEqual(const QString& identifier, const QString& other)
{
    return identifier.compare(other, Qt::CaseInsensitive) == 0;
}

bool KXTypeIdentifier::isRaw(const QString& identifier)
{
    return identifier.endsWith(".raw-image", Qt::CaseInsensitive);
}
