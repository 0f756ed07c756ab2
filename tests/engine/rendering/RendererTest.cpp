#include "RenderedPicture.h"
#include "layers/filters.h"

#include <gtest/gtest.h>

#include <opencv2/imgproc.hpp>

static Color waves(double x, double y)
{
    return {float(0.5 + 0.4 * std::sin(x * 40)), float(0.5 + 0.4 * std::sin(y * 30)),
        float(0.2 + 0.6 * x * y)};
}

static std::vector<LayerState::Ref> strongFilters()
{
    return {RenderedPicture::filter("VQRLToneEffect", "Contrast", 60),
        RenderedPicture::filter("VQRLHighlightsEffect", "Shadows", 80),
        RenderedPicture::filter("VQRLDenoiseEffect", "Luminance", 50),
        RenderedPicture::filter("VQRLSharpenEffect", "Amount", 100)};
}

TEST(Renderer, LeavesAPictureAloneUntilAFilterDoesSomething)
{
    RenderedPicture picture({300, 200}, waves);
    const cv::Mat before = picture.render();
    picture.setFilters(
        {RenderedPicture::filter("VQRLToneEffect"), RenderedPicture::filter("VQRLHighlightsEffect"),
            RenderedPicture::filter("VQRLSharpenEffect")});
    EXPECT_EQ(meanDifference(picture.render(), before), 0);
    EXPECT_EQ(Program(std::make_shared<PictureState>(picture.state)).steps.size(), 1);
}

// Seams between tiles and between what is kept and what is new would show here.
TEST(Renderer, GivesTheSamePixelsForEveryRoad)
{
    RenderedPicture picture({900, 700}, waves);
    picture.setFilters(strongFilters());
    const cv::Mat whole = picture.render();
    const QRectF region(230, 120, 400, 300); // y up
    const cv::Mat part = whole(cv::Rect(230, 700 - 120 - 300, 400, 300));

    EXPECT_LT(meanDifference(picture.render(region), part), 1e-5) << "a region";
    for (double value : {20., 40., 60.}) {
        auto filters = strongFilters();
        filters.back() = RenderedPicture::filter("VQRLSharpenEffect", "Amount", value);
        picture.setFilters(filters);
        picture.render(region);
    }
    picture.setFilters(strongFilters());
    EXPECT_LT(meanDifference(picture.render(region), part), 1e-5) << "a slider that came back";
}

// What is kept of one layer must not outlive a change of it, nor of what it depends on.
TEST(Renderer, FollowsEveryLayerOfAStack)
{
    const auto layer = [](const LayerState::Ref& former, double contrast) {
        auto changed = std::make_shared<LayerState>(*former);
        changed->subLayers = {RenderedPicture::filter("VQRLToneEffect", "Contrast", contrast),
            RenderedPicture::filter("VQRLHighlightsEffect", "Shadows", 50),
            RenderedPicture::filter("VQRLSharpenEffect", "Amount", 60)};
        return changed;
    };
    RenderedPicture picture({600, 400}, waves);
    const RenderedPicture other({300, 400}, [](double x, double y) { return waves(y, x * x); });
    auto turned = layer(other.state.layers.front(), 30);
    turned->affineTransform = QTransform(0.9, 0.3, -0.3, 0.9, 150, 20);
    auto adjustment = layer(RenderedPicture::newLayer(), -40);
    adjustment->isAdjustmentLayer = true;
    picture.state.layers = {layer(picture.state.layers.front(), 50), turned, adjustment};

    int mapSide = Program::sharpMapSide;
    const auto expectFreshPixels = [&](const char* what) {
        RenderedPicture fresh({1, 1}, waves);
        fresh.state = picture.state;
        for (const QRectF region : {QRectF(0, 200, 300, 200), QRectF()}) {
            const RenderRequest request{.region = region, .mapSide = mapSide};
            fresh.cache.clear();
            EXPECT_LT(meanDifference(picture.render(request), fresh.render(request)), 1e-6)
                << what << ", map " << mapSide;
        }
    };
    for (const double contrast : {10, 20, 30, 40}) {
        for (LayerState::Ref& changed : picture.state.layers) {
            changed = layer(changed, contrast);
            expectFreshPixels("another slider");
        }
        mapSide = contrast < 20 ? Program::sharpMapSide : 64;
        expectFreshPixels("another map");
    }
    mapSide = Program::sharpMapSide;
    expectFreshPixels("the first map again");
    const auto mixed = layer(picture.state.layers.back(), 40);
    mixed->blendMode = "Multiply";
    picture.state.layers.back() = mixed;
    expectFreshPixels("another blend mode");
    picture.state.layers.push_back(layer(adjustment, 20));
    expectFreshPixels("a new layer");
    std::swap(picture.state.layers[1], picture.state.layers[2]);
    expectFreshPixels("another order");
    for (const double contrast : {10, 20}) {
        const auto moved = layer(picture.state.layers.front(), contrast);
        moved->affineTransform = QTransform(0.8, 0.2, -0.2, 0.8, contrast, 40);
        picture.state.layers.front() = moved;
        expectFreshPixels("a moved photograph");
    }
}

TEST(Renderer, ShowsInAPreviewWhatTheExportWillBe)
{
    RenderedPicture picture({1200, 800}, waves);
    picture.setFilters(strongFilters());
    cv::Mat reduced;
    cv::resize(picture.render(), reduced, {300, 200}, 0, 0, cv::INTER_AREA);
    EXPECT_LT(meanDifference(picture.render({}, {300, 200}), reduced), 0.01);
}

TEST(Renderer, FindsPlacesThroughTheCrop)
{
    const auto dot = [](double x, double y) {
        const bool isDot = std::hypot(x * 400 - 100, y * 300 - 200) < 6; // (100, 100) with y up
        return isDot ? Color{1, 1, 1} : Color{};
    };
    const struct {
        const char* what;
        QRectF crop;
        double rotation;
        QRectF region;
        QSize size;
        QPoint expected; // in the result, from the top left
    } cases[] = {
        {"no crop", {}, 0, {0, 0, 400, 300}, {400, 300}, {100, 200}},
        {"half the size", {}, 0, {0, 0, 400, 300}, {200, 150}, {50, 100}},
        {"crop", {50, 60, 200, 100}, 0, {0, 0, 200, 100}, {200, 100}, {50, 60}},
        {"region in the crop", {50, 60, 200, 100}, 0, {20, 10, 100, 80}, {100, 80}, {30, 50}},
        {"enlarged", {50, 60, 200, 100}, 0, {20, 10, 100, 80}, {200, 160}, {60, 100}},
        // The dot lies 50 left of the crop's center; the crop is turned a quarter
        // counter-clockwise.
        {"turned", {50, 50, 200, 100}, M_PI / 2, {0, 0, 200, 100}, {200, 100}, {100, 0}},
    };
    for (const auto& [what, crop, rotation, region, size, expected] : cases) {
        RenderedPicture picture({400, 300}, dot);
        if (!crop.isEmpty()) {
            picture.state.crop = HWNCropDescription::descriptionForImageSize({400, 300});
            picture.state.crop->setCropRect(crop);
            picture.state.crop->setRotation(rotation);
        }
        const cv::Mat image = picture.render(region, size);
        const cv::Vec3f* found = nullptr;
        const QPoint place(std::clamp(expected.x(), 0, size.width() - 1),
            std::clamp(expected.y(), 0, size.height() - 1));
        found = &image.at<cv::Vec3f>(place.y(), place.x());
        EXPECT_GT((*found)[0], 0.9) << what;
    }
}

TEST(Renderer, CorrectsTheLensOfATurnedPicture)
{
    RenderedPicture picture({300, 300}, waves);
    const auto lens = RenderedPicture::filter("VQRLLensCorrectionEffect", "Distortion", 100);
    lens->identifier = developmentFilter().identifier;
    picture.setFilters({lens});
    cv::Mat expected;
    cv::rotate(picture.render(), expected, cv::ROTATE_90_COUNTERCLOCKWISE);
    const auto turned = std::make_shared<LayerState>(*picture.state.layers.front());
    turned->affineTransform = QTransform(0, 1, -1, 0, 300, 0);
    picture.state.layers = {turned};
    EXPECT_LT(meanDifference(picture.render(), expected), 1e-4);
}

TEST(Renderer, LeavesNothingBesideATransformedPhotograph)
{
    const auto inGrey = [](float value) {
        return [=](double, double) { return Color{value, value, value}; };
    };
    const struct {
        const char* parameter;
        double value, share; // of the canvas that is covered
    } cases[] = {
        {"Scale", 80, 0.64},
        {"OffsetX", 50, 0.75},
        {"Rotate", -45, 2 * std::sqrt(2) - 2},
        {"Scale", 120, 1},
        {"Vertical", 100, 1},
        {"Distortion", 100, 1},
        {"Distortion", -100, 1},
    };
    for (const auto& [parameter, value, share] : cases) {
        RenderedPicture white({300, 300}, inGrey(1));
        const auto lens = RenderedPicture::filter("VQRLLensCorrectionEffect", parameter, value);
        lens->identifier = developmentFilter().identifier;
        white.setFilters({lens});
        RenderedPicture above({300, 300}, inGrey(0.25f));
        above.state.layers.push_back(white.state.layers.front());
        for (const QSize size : {QSize(300, 300), QSize(100, 100)}) {
            EXPECT_NEAR(cv::mean(white.render({}, size))[0], share, 2e-3) << parameter << value;
            const cv::Mat both = above.render({}, size);
            EXPECT_NEAR(cv::mean(both)[0], 0.25 + 0.75 * share, 2e-3) << parameter << value;
            double darkest, brightest;
            cv::minMaxLoc(both.reshape(1), &darkest, &brightest);
            EXPECT_GT(darkest, 0.2499) << "a dark seam, " << parameter << value;
            EXPECT_LT(brightest, 1.0001) << "a bright seam, " << parameter << value;
        }
    }
}

TEST(Renderer, FindsNoLightBesideThePhotograph)
{
    RenderedPicture white({300, 300}, [](double, double) { return Color{1, 1, 1}; });
    const auto lens = RenderedPicture::filter("VQRLLensCorrectionEffect", "OffsetX", 50);
    lens->identifier = developmentFilter().identifier;
    white.setFilters({lens});
    const quint64 layer = white.state.layers.front()->id;
    EXPECT_TRUE(lightOfScene(white.state, layer, {100, 100, 5, 5}));
    EXPECT_FALSE(lightOfScene(white.state, layer, {50, 100, 5, 5}));
}

// A view may still ask for what it showed before a crop.
TEST(Renderer, GoesOnWithTheEdgeBesideThePicture)
{
    RenderedPicture picture({600, 400}, [](double x, double) {
        const auto value = float(x);
        return Color{value, value, value};
    });
    for (const QSize size : {QSize(500, 40), QSize(125, 10)}) { // in full and reduced
        const cv::Mat beside = picture.render({900, 180, 500, 40}, size);
        EXPECT_NEAR(beside.at<cv::Vec3f>(5, 5)[0], 1, 0.01) << size.width();
        const cv::Mat across = picture.render({400, 180, 500, 40}, size);
        EXPECT_NEAR(across.at<cv::Vec3f>(5, size.width() - 1)[0], 1, 0.01) << size.width();
    }
}

TEST(Renderer, MixesLayersByAmountMaskAndBlendMode)
{
    const auto grey = [](double, double) { return Color{0.5f, 0.5f, 0.5f}; };
    const auto white = [](double, double) { return Color{1, 1, 1}; };
    RenderedPicture picture({64, 64}, grey), above({64, 64}, white);
    auto layer = std::make_shared<LayerState>(*above.state.layers.front());
    layer->amount = 0.5;
    picture.state.layers = {picture.state.layers.front(), layer};
    EXPECT_NEAR(picture.render().at<cv::Vec3f>(9, 9)[0], 0.75, 1e-4);

    auto masked = std::make_shared<LayerState>(*layer);
    auto mask = std::make_shared<MaskState>();
    cv::Mat right(64, 64, CV_32FC1, cv::Scalar(0));
    right(cv::Rect(32, 0, 32, 64)) = 1.f;
    mask->pixels = MaskPixels::fromPlane(right);
    masked->mask = mask;
    masked->blendMode = "Multiply";
    masked->amount = 1;
    auto dark = std::make_shared<LayerState>(*picture.state.layers.front());
    picture.state.layers = {above.state.layers.front(), masked};
    masked->source = dark->source;
    const cv::Mat result = picture.render();
    EXPECT_NEAR(result.at<cv::Vec3f>(9, 5)[0], 1, 1e-4) << "outside the mask";
    EXPECT_NEAR(result.at<cv::Vec3f>(9, 60)[0], 0.5, 1e-4) << "inside the mask";
}

// Documents keep the grey of dodge and burn as an overlay, by which full shade would be black here.
TEST(Renderer, LeavesSkinInThePaintedShade)
{
    RenderedPicture picture({16, 16}, [](double, double) { return Color{0.5f, 0.4f, 0.3f}; });
    const auto painted = RenderedPicture::newLayer();
    painted->identifier = "DodgeBurnGroupAdjustmentSubLayer";
    painted->blendMode = "Overlay";
    painted->subLayers = {RenderedPicture::filter("VQRLSolidColorEffect", "A", 1)};
    picture.setFilters({painted});
    const auto shade = picture.render().at<cv::Vec3f>(9, 9);
    EXPECT_GT(shade[0], shade[2] + 0.05);
    EXPECT_GT(shade[2], 0.1);
}

TEST(Renderer, MarksWhatIsClipped)
{
    RenderedPicture picture({90, 10}, [](double x, double) {
        const float value = x < 0.33 ? 0 : x < 0.66 ? 0.6f : 1;
        return Color{value, value, value};
    });
    RenderRequest request;
    request.colorSpace = 1;
    request.depth = 8;
    request.marksHighlights = request.marksShadows = true;
    const cv::Mat image = picture.render(request);
    EXPECT_EQ(image.at<cv::Vec3b>(5, 80), cv::Vec3b(230, 40, 40));
    EXPECT_EQ(image.at<cv::Vec3b>(5, 10), cv::Vec3b(40, 90, 230));
    EXPECT_EQ(image.at<cv::Vec3b>(5, 45), cv::Vec3b(153, 153, 153));
}

TEST(Renderer, StopsWhenAskedTo)
{
    RenderedPicture picture({300, 200}, waves);
    std::stop_source stop;
    stop.request_stop();
    const auto image = render(
        {.picture = std::make_shared<PictureState>(picture.state), .stop = stop.get_token()},
        picture.cache);
    ASSERT_FALSE(image);
    EXPECT_EQ(image.error().text, renderWasCancelled);
}
