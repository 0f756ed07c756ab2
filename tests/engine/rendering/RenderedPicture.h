#pragma once

#include "rendering/RenderCache.h"
#include "rendering/Renderer.h"

// A picture of a few layers, made in the test, and renders of it.
struct RenderedPicture {
    PictureState state;
    RenderCache cache{size_t(1) << 30};

    // Display values by place, 0 to 1 over the picture; the origin is at the top left.
    explicit RenderedPicture(QSize size, const std::function<Color(double x, double y)>& color)
    {
        cv::Mat pixels(size.height(), size.width(), CV_32FC3);
        for (int y = 0; y < size.height(); ++y)
            for (int x = 0; x < size.width(); ++x) {
                const Color c = color((x + 0.5) / size.width(), (y + 0.5) / size.height());
                pixels.at<cv::Vec3f>(y, x) = {c.r, c.g, c.b};
            }
        PictureFile file;
        file.pixels = pixels;
        file.profile = ColorProfile::working();
        file.info.size = size;
        auto layer = newLayer();
        layer->source = Source::fromFile(file);
        state.canvasSize = size;
        state.layers = {layer};
    }

    static std::shared_ptr<LayerState> newLayer()
    {
        auto layer = std::make_shared<LayerState>();
        layer->mask = std::make_shared<MaskState>();
        return layer;
    }

    // A filter with one effect, its other values at their defaults.
    static std::shared_ptr<LayerState> filter(
        const char* effect, const std::string& parameter = {}, double value = 0)
    {
        const EffectKind* kind = effectKind(effect);
        std::vector<EffectValues::Value> values;
        for (const ParameterKind& p : kind->parameters) {
            const std::string name = p.identifier.toStdString();
            values.push_back({name, name == parameter ? value : p.defaultValue, p.defaultValue});
        }
        auto layer = newLayer();
        layer->identifier = effect;
        layer->isAdjustmentLayer = true;
        layer->effects
            = {std::make_shared<EffectState>(EffectState{kind, EffectValues(values), {}})};
        return layer;
    }

    void setFilters(std::vector<LayerState::Ref> filters)
    {
        auto layer = std::make_shared<LayerState>(*state.layers.front());
        layer->subLayers = std::move(filters);
        state.layers.front() = layer;
    }

    cv::Mat render(RenderRequest request)
    {
        request.picture = std::make_shared<PictureState>(state);
        const auto image = ::render(request, cache);
        return image ? (*image)->pixels() : cv::Mat();
    }
    cv::Mat render(QRectF region = {}, QSize size = {})
    {
        return render({.region = region, .size = size});
    }
};

inline double meanDifference(const cv::Mat& a, const cv::Mat& b)
{
    return a.size() == b.size() ? cv::norm(a, b, cv::NORM_L1) / double(a.total() * a.channels())
                                : 1;
}
