#include "picturefiles/CameraRaw.h"

#include <tbb/parallel_for.h>

#include <memory>

CameraRaw::CameraRaw()
{
    constexpr unsigned memory = 1024; // in MB, for half a gigapixel
#if LIBRAW_VERSION < LIBRAW_MAKE_VERSION(0, 21, 0)
    callbacks.mem_cb = nullptr; // would write to the console, as data_cb
    imgdata.params.max_raw_memory_mb = memory;
    imgdata.params.raw_processing_options |= LIBRAW_PROCESSING_ZEROFILTERS_FOR_MONOCHROMETIFFS;
#else
    imgdata.rawparams.max_raw_memory_mb = memory;
    imgdata.rawparams.options |= LIBRAW_RAWOPTIONS_ZEROFILTERS_FOR_MONOCHROMETIFFS;
#endif
    callbacks.data_cb = nullptr;
    callbacks.interpolate_xtrans_cb = [](void* raw) {
        static_cast<CameraRaw*>(static_cast<LibRaw*>(raw))->interpolateInStrips();
    };
}

// A strip is a small picture of its own. It must begin with the first row of the pattern.
void CameraRaw::interpolateStrip(ushort (*pixels)[4], int height)
{
    const auto strip = std::make_unique<CameraRaw>();
    libraw_data_t& data = strip->imgdata;
    data.sizes = imgdata.sizes;
    data.sizes.height = data.sizes.iheight = ushort(height);
    data.idata.colors = imgdata.idata.colors;
    data.idata.filters = imgdata.idata.filters;
    std::copy_n(&imgdata.idata.xtrans[0][0], 36, &data.idata.xtrans[0][0]);
    std::copy_n(&imgdata.color.rgb_cam[0][0], 12, &data.color.rgb_cam[0][0]);
    data.image = pixels;
    const auto keep = [](libraw_data_t* used) { used->image = nullptr; }; // else it would be freed
    const std::unique_ptr<libraw_data_t, decltype(keep)> guard(&data, keep);
    strip->xtrans_interpolate(3);
}

void CameraRaw::interpolateInStrips()
{
    constexpr int margin = 18; // rows that are worked on twice, since the edge of a strip is poor
    const int width = imgdata.sizes.width, height = imgdata.sizes.height;
    const int count = std::max(height / 500, 1); // LibRaw refuses less than 512 rows
    const auto border
        = [=](int strip) { return strip == count ? height : strip * height / count / 6 * 6; };

    struct Strip {
        int from = 0, to = 0;
        std::unique_ptr<ushort[][4]> pixels;
    };
    std::vector<Strip> strips(count);
    tbb::parallel_for(0, count, [&](int i) {
        Strip& strip = strips[i];
        strip.from = std::max(border(i) - margin, 0);
        strip.to = std::min(border(i + 1) + margin, height);
        const size_t size = size_t(strip.to - strip.from) * width;
        strip.pixels = std::make_unique_for_overwrite<ushort[][4]>(size);
        memcpy(strip.pixels.get(), imgdata.image + size_t(strip.from) * width, size * 8);
    });
    tbb::parallel_for(0, count, [&](int i) {
        const Strip& strip = strips[i];
        interpolateStrip(strip.pixels.get(), strip.to - strip.from);
        memcpy(imgdata.image + size_t(border(i)) * width,
            strip.pixels.get() + size_t(border(i) - strip.from) * width,
            size_t(border(i + 1) - border(i)) * width * 8);
    });
}
