#include "picturefiles/FormatModule.h"
#include "picturefiles/lightOfTelevision.h"
#include "pictures/ColorProfile.h"
#include "pictures/PictureMemory.h"
#include "pictures/lcms.h"

#include <QFile>

#include <libheif/heif.h>

namespace {

struct Release {
    void operator()(heif_context* context) const { heif_context_free(context); }
    void operator()(heif_image_handle* handle) const { heif_image_handle_release(handle); }
    void operator()(heif_image* image) const { heif_image_release(image); }
    void operator()(heif_color_profile_nclx* profile) const
    {
        heif_nclx_color_profile_free(profile);
    }
};
template <class T> using Held = std::unique_ptr<T, Release>;

}

static QSize sizeOf(const Held<heif_image_handle>& handle)
{
    return {heif_image_handle_get_width(handle.get()), heif_image_handle_get_height(handle.get())};
}

static int longerSide(QSize size) { return std::max(size.width(), size.height()); }

// A small picture beside the large one, where it is large enough.
static Held<heif_image_handle> previewFor(
    const Held<heif_image_handle>& handle, int leastLongerSide)
{
    heif_item_id identifier = 0;
    heif_image_handle* preview = nullptr;
    if (leastLongerSide > 0
        && heif_image_handle_get_list_of_thumbnail_IDs(handle.get(), &identifier, 1) == 1)
        heif_image_handle_get_thumbnail(handle.get(), identifier, &preview);
    Held<heif_image_handle> held(preview);
    return held && longerSide(sizeOf(held)) >= leastLongerSide ? std::move(held) : nullptr;
}

static Held<heif_color_profile_nclx> numberedColors(const heif_image_handle* handle)
{
    heif_color_profile_nclx* colors = nullptr;
    heif_image_handle_get_nclx_color_profile(handle, &colors);
    return Held<heif_color_profile_nclx>(colors);
}

// Either a profile or the numbers by which films name their colors.
static QByteArray profileOf(const heif_image_handle* handle)
{
    if (const size_t size = heif_image_handle_get_raw_color_profile_size(handle)) {
        QByteArray icc(int(size), Qt::Uninitialized);
        heif_image_handle_get_raw_color_profile(handle, icc.data());
        return icc;
    }
    const auto colors = numberedColors(handle);
    const int primaries = colors ? colors->color_primaries : heif_color_primaries_unspecified;
    return ColorProfile::withCode(primaries == heif_color_primaries_ITU_R_BT_2020_2_and_2100_0 ? 0
            : primaries == heif_color_primaries_SMPTE_EG_432_1                                 ? 4
                                                                                               : 1)
        ->icc();
}

static heif_chroma chromaFor(const StoredPicture& picture)
{
    if (picture.depth == 8)
        return picture.hasAlpha ? heif_chroma_interleaved_RGBA : heif_chroma_interleaved_RGB;
    return picture.hasAlpha ? heif_chroma_interleaved_RRGGBBAA_LE
                            : heif_chroma_interleaved_RRGGBB_LE;
}

static cv::Mat pixelsOf(const heif_image* image, int type)
{
    int bytesOfRow = 0;
    const auto* bytes = heif_image_get_plane_readonly(image, heif_channel_interleaved, &bytesOfRow);
    const cv::Mat pixels(heif_image_get_primary_height(image), heif_image_get_primary_width(image),
        type, const_cast<uint8_t*>(bytes), bytesOfRow);
    const int bits = heif_image_get_bits_per_pixel_range(image, heif_channel_interleaved);
    cv::Mat result;
    pixels.convertTo(result, type, bits > 8 ? 65535.0 / ((1 << bits) - 1) : 1);
    return result;
}

// Cameras for high dynamic range store light by the curves of television.
static void openCurve(const heif_image_handle* handle, StoredPicture& picture)
{
    const auto colors = numberedColors(handle);
    if (!colors || heif_image_handle_get_raw_color_profile_size(handle) > 0)
        return;
    const bool isPQ
        = colors->transfer_characteristics == heif_transfer_characteristic_ITU_R_BT_2100_0_PQ;
    if (!isPQ
        && colors->transfer_characteristics != heif_transfer_characteristic_ITU_R_BT_2100_0_HLG)
        return;
    const float xy[] = {colors->color_primary_red_x, colors->color_primary_red_y,
        colors->color_primary_green_x, colors->color_primary_green_y, colors->color_primary_blue_x,
        colors->color_primary_blue_y, colors->color_primary_white_x, colors->color_primary_white_y};
    picture.pixels = lightOfTelevision(picture.pixels, isPQ ? lightFromPQ : lightFromHLG);
    picture.depth = 32;
    picture.icc = dataOfProfile(makeProfileOfLight(xy).get());
}

static Result<StoredPicture> decode(const ReadRequest& request)
{
    const Held<heif_context> context(heif_context_alloc());
    heif_error error
        = heif_context_read_from_file(context.get(), QFile::encodeName(request.path), nullptr);
    heif_image_handle* found = nullptr;
    if (error.code == heif_error_Ok)
        error = heif_context_get_primary_image_handle(context.get(), &found);
    Held<heif_image_handle> handle(found);
    if (error.code != heif_error_Ok)
        return damagedFailure(error.message);

    StoredPicture picture;
    picture.size = sizeOf(handle);
    picture.icc = profileOf(handle.get());
    if (auto preview = previewFor(handle, request.leastLongerSide))
        handle = std::move(preview);
    picture.hasAlpha = heif_image_handle_has_alpha_channel(handle.get());
    picture.isMultiplied = heif_image_handle_is_premultiplied_alpha(handle.get());
    picture.depth = heif_image_handle_get_luma_bits_per_pixel(handle.get()) > 8 ? 16 : 8;
    if (!request.needsPixels)
        return picture;

    if (const auto fits = checkMemory(picture, picture.depth); !fits)
        return fits.error();
    heif_image* decoded = nullptr;
    error = heif_decode_image(
        handle.get(), &decoded, heif_colorspace_RGB, chromaFor(picture), nullptr);
    const Held<heif_image> image(decoded);
    if (error.code == heif_error_Memory_allocation_error)
        return failureFrom(std::bad_alloc());
    if (error.code != heif_error_Ok)
        return damagedFailure(error.message);
    if (request.stop.stop_requested())
        return cancelledFailure();
    picture.pixels = pixelsOf(image.get(), picture.type());
    openCurve(handle.get(), picture);
    return picture;
}

extern "C" Q_DECL_EXPORT const HeifModule content;
const HeifModule content{decode};
