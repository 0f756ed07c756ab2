#include "picturefiles/StoredPicture.h"

#include "resources/KXSLocalization.h"

#include <webp/decode.h>

Result<StoredPicture> decodeWebP(const ReadRequest& request)
{
    const FileData file = request.data();
    const QByteArray& data = file.bytes;
    const auto* bytes = reinterpret_cast<const uint8_t*>(data.constData());
    WebPBitstreamFeatures features;
    if (WebPGetFeatures(bytes, data.size(), &features) != VP8_STATUS_OK)
        return damagedFailure(localized("its header can't be read"));
    if (features.has_animation)
        return Failure{localized("Animated pictures can't be read.")};

    StoredPicture picture;
    picture.hasAlpha = features.has_alpha;
    picture.size = QSize(features.width, features.height);
    if (!request.needsPixels)
        return picture;
    constexpr int bytesOfDecoder = 4; // without losses
    if (const auto fits = checkMemory(picture, bytesOfDecoder); !fits)
        return fits.error();

    picture.pixels.create(features.height, features.width, picture.type());
    const auto decode = picture.hasAlpha ? WebPDecodeRGBAInto : WebPDecodeRGBInto;
    const size_t size = picture.pixels.total() * picture.pixels.elemSize();
    if (!decode(bytes, data.size(), picture.pixels.data, size, int(picture.pixels.step)))
        return damagedFailure(localized("a part of it is missing"));
    return picture;
}
