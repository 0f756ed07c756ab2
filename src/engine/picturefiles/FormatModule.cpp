#include "picturefiles/FormatModule.h"

#include "picturefiles/MaskFile.h"
#include "picturefiles/TextureFile.h"
#include "resources/modules.h"

static const FormatModule noModule{
    [](const ReadRequest&) -> Result<StoredPicture> { return missingModuleFailure(); },
    [](const WrittenPicture&, const QString&) -> Result<> { return missingModuleFailure(); },
    [](const PictureFile&, const QString&) { return false; },
    [](const MaskPixels&) -> Result<QByteArray> { return missingModuleFailure(); },
    [](const QByteArray&) -> Result<MaskPixels> { return missingModuleFailure(); },
};

static const FormatModule& module()
{
    static const auto* loaded = static_cast<const FormatModule*>(contentOfModule("formats"));
    return loaded ? *loaded : noModule;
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

Result<StoredPicture> decodeHeif(const ReadRequest& request)
{
    static const auto* loaded = static_cast<const HeifModule*>(contentOfModule("heif"));
    return loaded ? loaded->decode(request) : missingModuleFailure();
}
