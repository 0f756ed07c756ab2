#include "picturefiles/FormatModule.h"

#include "picturefiles/MaskFile.h"
#include "picturefiles/TextureFile.h"
#include "resources/KXSLocalization.h"

#include <QCoreApplication>
#include <QLibrary>

static Failure missing()
{
    return {localized("A part of Lyrafen is missing. Please install it again.")};
}

// An update may take the module away from a running program.
static const FormatModule noModule{
    [](const ReadRequest&) -> Result<StoredPicture> { return missing(); },
    [](const WrittenPicture&, const QString&) -> Result<> { return missing(); },
    [](const PictureFile&, const QString&) { return false; },
    [](const MaskPixels&) -> Result<QByteArray> { return missing(); },
    [](const QByteArray&) -> Result<MaskPixels> { return missing(); },
};

static const FormatModule& loadModule()
{
    const QDir folder(QCoreApplication::applicationDirPath());
    const QString name = "formats.so";
    QLibrary library(folder.filePath(folder.exists(name) ? name : "../lib/lyrafen/" + name));
    const auto* module = reinterpret_cast<const FormatModule*>(library.resolve("formatModule"));
    if (module)
        return *module;
    qWarning("%s", qUtf8Printable(library.errorString()));
    return noModule;
}

static const FormatModule& module()
{
    static const FormatModule& loaded = loadModule();
    return loaded;
}

Result<StoredPicture> decodeByOpenImageIO(const ReadRequest& request)
{
    return module().decode(request);
}

Result<> writeTiff(const WrittenPicture& picture, const QString& path)
{
    return module().writeTiff(picture, path);
}

bool writeTexture(const PictureFile& picture, const QString& path)
{
    return module().writeTexture(picture, path);
}

Result<QByteArray> maskData(const MaskPixels& pixels) { return module().maskData(pixels); }

Result<MaskPixels> maskFromData(const QByteArray& data) { return module().maskFromData(data); }
