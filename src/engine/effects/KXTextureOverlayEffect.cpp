#include "crop/upright.h"
#include "effects/Effect.h"
#include "effects/SharedFiles.h"
#include "light/blending.h"
#include "picturefiles/Source.h"

namespace {

struct Texture {
    Source::Ref source;
    bool isDark = false; // like dust or stray light, of which only the bright parts count

    // Display values.
    Tile colors(QRect part, const QTransform& toTexture) const;
};

}

VECTORIZED static void closeLight(Tile& tile)
{
    forEachPixel(tile, [](Color light) { return closed(light); });
}

Tile Texture::colors(QRect part, const QTransform& toTexture) const
{
    Tile tile(part);
    source->sample(tile, toTexture);
    if (source->info().isSceneLight)
        closeLight(tile);
    return tile;
}

static double meanBrightness(const Texture& texture)
{
    constexpr int side = 64;
    const QSizeF size = texture.source->info().size;
    const Tile small = texture.colors(
        QRect(0, 0, side, side), QTransform::fromScale(size.width() / side, size.height() / side));
    double sum = 0;
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x)
            sum += brightness({small.row(0, y)[x], small.row(1, y)[x], small.row(2, y)[x]});
    return sum / (side * side);
}

static std::shared_ptr<const Texture> readTexture(const QString& path)
{
    Result<PictureFile> file = readPictureFile(path);
    if (!file) {
        qWarning("No texture: %s", qUtf8Printable(file.error().text));
        return nullptr;
    }
    const auto texture = std::make_shared<Texture>();
    texture->source = Source::fromFile(std::move(*file));
    texture->isDark = meanBrightness(*texture) < 0.25;
    return texture;
}

namespace {

// The texture covers the cropped photograph about its center; both are seen upright.
struct Layout {
    double zoom = 1;
    bool keepsAspectRatio = true, isMirrored = false, isUpsideDown = false;

    // From pixels of the whole photograph to those of the texture's file.
    QTransform toTexture(const Place& place, const PictureInfo& texture) const
    {
        const QTransform upright = uprightFromStored(texture.orientation);
        const Place seen = place.seen();
        const QSizeF frame = seen.croppedSize;
        const QSizeF size = upright.mapRect(QRectF(QPointF(), texture.size)).size();
        double x = size.width() / frame.width(), y = size.height() / frame.height();
        if (keepsAspectRatio)
            x = y = std::min(x, y);
        return seen.toCropped * QTransform::fromTranslate(-frame.width() / 2, -frame.height() / 2)
            * QTransform::fromScale((isMirrored ? -x : x) / zoom, (isUpsideDown ? -y : y) / zoom)
            * upright.inverted()
            * QTransform::fromTranslate(texture.size.width() / 2., texture.size.height() / 2.);
    }
};

}

static void lay(const Texture& texture, const QTransform& toTexture, float amount, Tile& tile)
{
    const Tile colors = texture.colors(tile.rect(), toTexture);
    cv::Mat coverage;
    if (!texture.source->isOpaque())
        coverage = texture.source->coverage(tile, toTexture);
    blendOver(tile.planes, colors.planes, coverage.empty() ? nullptr : &coverage, amount,
        texture.isDark ? BlendMode::Screen : BlendMode::Overlay);
}

static TileWork prepareOverlay(const EffectValues& values, const EffectInput&)
{
    static SharedFiles<Texture> textures;
    const QString path = values.file("Texture");
    const auto texture = textures.get(path, [&] { return readTexture(path); });
    if (!texture)
        return [](const Place&, Tile&) {};
    const Layout layout{values["Zoom"] / 100, values["KeepAspectRatio"] > 0, values["FlipH"] > 0,
        values["FlipV"] > 0};
    return
        [texture, layout, amount = float(values["Amount"] / 100)](const Place& place, Tile& tile) {
            lay(*texture, layout.toTexture(place, texture->source->info()), amount, tile);
        };
}

static const bool registered = registerEffect({
    .identifier = "VQRLTextureOverlayEffect",
    .parameters
    = {data("Texture", DataType::Texture), slider("Amount", 50), range("Zoom", 100, 400, 100),
        toggle("KeepAspectRatio", 10), toggle("FlipH", 0), toggle("FlipV", 0)},
    .isNeutral =
        [](const EffectValues& values) {
            return values["Amount"] == 0 || values.file("Texture").isEmpty();
        },
    .prepare = prepareOverlay,
});
