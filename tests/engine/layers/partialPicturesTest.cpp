#include "layers/partialPictures.h"

#include "../rendering/RenderedPicture.h"

#include <gtest/gtest.h>

static RenderedPicture plain(QSize size, float value)
{
    return RenderedPicture(size, [=](double, double) { return Color{value, value, value}; });
}

// What free transform shows: the layer that is moved, as it is by itself, and what lies beside it.
TEST(partialPictures, TakeALayerOut)
{
    RenderedPicture below = plain({60, 40}, 0.2f), above = plain({30, 30}, 0.8f);
    const auto layer = std::make_shared<LayerState>(*above.state.layers.front());
    layer->id = 5;
    layer->amount = 0.5;
    layer->blendMode = "Multiply";
    layer->affineTransform = QTransform::fromScale(0.1, 0.1);
    PictureState both = below.state;
    both.layers.push_back(layer);
    both.activeLayer = 1;

    const auto shown = [](const PictureState::Ref& picture) {
        RenderCache cache(1 << 20);
        const auto image = render({.picture = picture}, cache);
        return image ? std::pair((*image)->size(), (*image)->pixels().at<cv::Vec3f>(20, 20)[0])
                     : std::pair(QSizeF(), 0.f);
    };
    const auto alone = shown(layerAlone(both, 5)), rest = shown(pictureWithout(both, 5));
    EXPECT_EQ(alone.first, QSizeF(30, 30));
    EXPECT_NEAR(alone.second, 0.8, 1e-4);
    EXPECT_EQ(rest.first, QSizeF(60, 40));
    EXPECT_NEAR(rest.second, 0.2, 1e-4);
    EXPECT_EQ(shown(pictureWithout(above.state, above.state.layers.front()->id)).first, QSizeF())
        << "nothing is left";
}
