#include "processor/merging.h"
#include "keptPicture.h"
#include "layers/KXMask.h"

#include <QTemporaryDir>

#include <OpenImageIO/imageio.h>

using Picture = KXImageProcessor;

static void addFilter(Picture& picture, const KXLayer::Ref& layer, const char* filter,
    const char* parameter, double value)
{
    layer->addLayer(picture.effectsProvider()->makeAdjustmentLayerWithIdentifier(
        QString(filter) + "AdjustmentLayer", layer));
    for (const auto& effect : layer->subLayers().back()->effects())
        if (const auto found = effect->parameterWithIdentifier(parameter))
            found->setValue(value);
}

// An adjustment layer on top, with one filter.
static KXLayer::Ref addAdjustment(
    Picture& picture, const char* filter, const char* parameter, double value)
{
    const KXLayer::Ref layer = picture.createLayer();
    addFilter(picture, layer, filter, parameter, value);
    return layer;
}

static KXLayer::Ref brighten(Picture& picture, double value = 60)
{
    return addAdjustment(picture, "HDRBasic", "Exposure", value);
}

static void cover(const KXLayer::Ref& layer, double feather = 0)
{
    cv::Mat mask(160, 240, CV_32FC1, cv::Scalar(0.1));
    mask({60, 40, 100, 70}) = 0.9f;
    layer->applyMask(std::make_shared<KXMask>(
        MaskState{.pixels = MaskPixels::fromPlane(mask), .feather = feather}));
}

// Leaves corners of the frame free.
static void turn(const KXLayer::Ref& layer)
{
    for (const auto& effect : layer->developLayer()->effects())
        if (const auto angle = effect->parameterWithIdentifier("Rotate"))
            angle->setValue(20);
}

class mergingTest : public testing::Test {
protected:
    mergingTest()
    {
        QImage photograph(240, 160, QImage::Format_RGB32), clouds = photograph;
        for (int y = 0; y < photograph.height(); ++y)
            for (int x = 0; x < photograph.width(); ++x) {
                const int detail = (x / 3 + y / 4) % 5 * 9;
                photograph.setPixelColor(x, y, QColor(x, 60 + detail, 200 - y));
                clouds.setPixelColor(x, y, QColor(90 + y, 250 - detail, 120 + x / 2));
            }
        EXPECT_TRUE(photograph.save(path) && clouds.save(cloudsPath));
    }

    // An image layer on top that covers a part of the picture.
    KXLayer::Ref addClouds(Picture& picture) const
    {
        const KXLayer::Ref layer = picture.createImageLayerAtIndex(20);
        std::optional<bool> isRead;
        layer->setTextureFromURL(
            QUrl::fromLocalFile(cloudsPath), [&](bool ok, int) { isRead = ok; });
        EXPECT_TRUE(processEventsUntil([&] { return isRead.has_value(); }) && *isRead);
        layer->setAffineTransform(QTransform(0.6, 0.1, -0.1, 0.6, 50.3, 20.6));
        return layer;
    }

    static Result<> merge(Picture& picture, const QList<int>& indexes, int leaveState)
    {
        std::optional<Result<>> answer;
        picture.mergeLayersWithIndexes(
            indexes, LeaveState(leaveState), [&](const Result<>& merged) { answer = merged; });
        EXPECT_FALSE(answer) << "never within the call";
        EXPECT_TRUE(processEventsUntil([&] { return answer.has_value(); }));
        return answer.value_or(Failure{});
    }

    QTemporaryDir folder;
    const QString path = folder.filePath("photograph.png"),
                  cloudsPath = folder.filePath("clouds.png");
};

static double difference(const cv::Mat& a, const cv::Mat& b)
{
    cv::Mat first, second;
    a.convertTo(first, CV_8U, 255); // as it is seen
    b.convertTo(second, CV_8U, 255);
    return cv::norm(first, second, cv::NORM_INF);
}

// Above everything lies a layer that brings back colors that the merged ones have pushed beyond
// what a display shows.
TEST_F(mergingTest, LooksAsBefore)
{
    struct Case {
        std::string what;
        std::function<void(Picture&)> arrange;
        QList<int> indexes;
        int leaveState = 0;
        size_t layers = 2; // that are left, with the one above
    };
    std::vector<Case> cases{
        {"all", [](Picture& p) { brighten(p), brighten(p, 40)->setAmount(0.5); }, {0, 1, 2}},
        {"colors beyond a display",
            [](Picture& p) { addAdjustment(p, "Color", "Saturation", 100), brighten(p, 20); },
            {0, 1, 2}},
        {"a soft mask", [](Picture& p) { cover(brighten(p), 9), brighten(p)->setAmount(0.3); },
            {1, 2}, 0, 3},
        {"pictures that cover a part",
            [this](Picture& p) { addClouds(p)->setAmount(0.7), cover(addClouds(p)); }, {1, 2}, 0,
            3},
        {"filters that look around",
            [](Picture& p) {
                addAdjustment(p, "Structure", "Structure", 80);
                cover(addAdjustment(p, "FocusBlur", "Amount", 70));
            },
            {1, 2}, 0, 3},
        {"hidden ones stay",
            [](Picture& p) {
                brighten(p)->setAmount(0.5), brighten(p)->setEnabled(false), cover(brighten(p));
            },
            {0, 1, 2, 3}, 1, 3},
        {"one between them",
            [this](Picture& p) {
                cover(brighten(p), 5), addClouds(p), addAdjustment(p, "Structure", "Structure", 90);
                cover(brighten(p));
            },
            {1, 4}, 0, 5},
        {"one between them and the photograph",
            [](Picture& p) {
                brighten(p, 20)->setEnabled(false);
                addAdjustment(p, "Structure", "Structure", 90), cover(brighten(p));
            },
            {0, 3}, 0, 3},
        {"cropped and turned",
            [](Picture& p) {
                HWNCropDescription crop = HWNCropDescription::descriptionForImageSize({240, 160});
                crop.setCropRect({40, 30, 120, 80});
                crop.setRotation(0.1);
                p.setCropDescription(crop);
                p.rotateFlip(Turn::Left);
                addAdjustment(p, "Vignette", "Amount", 80), cover(brighten(p));
            },
            {0, 1, 2}},
        {"stamped", [](Picture& p) { brighten(p), cover(brighten(p)); }, {1, 2}, 2, 5},
        {"stamped photograph", [](Picture& p) { brighten(p), cover(brighten(p)); }, {0, 1}, 2, 5},
        {"filters into pixels",
            [](Picture& p) {
                const auto layer = addAdjustment(p, "Structure", "Structure", 80);
                cover(layer, 4), layer->setAmount(0.6);
                layer->setBlendMode(KXBlendMode::blendModeWithIdentifier("Screen"));
            },
            {1}, 3, 3},
        {"picture with filters into pixels",
            [this](Picture& p) {
                const auto layer = addClouds(p);
                addFilter(p, layer, "HDRBasic", "Exposure", 60);
                cover(layer), layer->setAmount(0.6);
                layer->setBlendMode(KXBlendMode::blendModeWithIdentifier("Multiply"));
            },
            {1}, 3, 3},
        {"filters over a moved photograph into pixels",
            [](Picture& p) {
                p.initialLayer()->setAffineTransform(QTransform(0.6, 0.1, -0.1, 0.6, 50.3, 20.6));
                addAdjustment(p, "Structure", "Structure", 80);
            },
            {1}, 3, 3},
        {"moved photograph into pixels",
            [](Picture& p) {
                p.initialLayer()->setAffineTransform(QTransform(0.6, 0.1, -0.1, 0.6, 50.3, 20.6));
            },
            {0}, 3, 2},
        {"turned photograph into pixels", [](Picture& p) { turn(p.initialLayer()); }, {0}, 3, 2},
        {"turned picture into pixels", [this](Picture& p) { turn(addClouds(p)); }, {1}, 3, 3},
        {"turned picture and a filter",
            [this](Picture& p) { turn(addClouds(p)), cover(brighten(p)); }, {1, 2}, 0, 3},
    };
    for (const auto& mode : KXBlendMode::blendModeInstances())
        if (mode)
            cases.push_back({mode->identifier().toStdString(),
                [mode, this](Picture& p) {
                    for (const auto& layer : {brighten(p, 30), addClouds(p)})
                        layer->setBlendMode(*mode), layer->setAmount(0.8);
                },
                {1, 2}, 0, 3});

    for (const auto& [what, arrange, indexes, leaveState, layers] : cases) {
        const KeptPicture kept(path);
        Picture& picture = *kept.processor;
        arrange(picture);
        addAdjustment(picture, "Color", "Saturation", -70)->setAmount(0.9);
        const cv::Mat before = kept.render();
        const qint64 level = kept.history->currentLevelOfHistory();

        const Result<> merged = merge(picture, indexes, leaveState);
        EXPECT_TRUE(merged) << what;
        EXPECT_EQ(picture.layers().size(), layers) << what;
        const cv::Mat after = kept.render();
        EXPECT_LE(difference(after, before), 1) << what;
        EXPECT_EQ(kept.history->currentLevelOfHistory(), level + 1) << what;

        const KeptPicture reopened(path, kept);
        EXPECT_EQ(cv::norm(reopened.render(), after, cv::NORM_INF), 0) << what << ", reopened";
        reopened.history->undo();
        EXPECT_LE(difference(reopened.render(), before), 1) << what << ", taken back";
    }
}

// In a view where no pixel is one of the photograph.
TEST_F(mergingTest, LeavesTheLightOfASceneAsSoftAsItWas)
{
    const QString scene = folder.filePath("scene.tiff");
    std::vector<float> light;
    for (int i = 0; i < 240 * 160 * 3; ++i)
        light.push_back(0.3f + 0.06f * std::sin(i / 3 % 240 * 2.f));
    const auto file = OIIO::ImageOutput::create("tiff");
    ASSERT_TRUE(file->open(scene.toStdString(), {240, 160, 3, OIIO::TypeDesc::FLOAT}));
    ASSERT_TRUE(file->write_image(OIIO::TypeDesc::FLOAT, light.data()) && file->close());

    const KeptPicture kept(scene);
    addAdjustment(*kept.processor, "Color", "Saturation", 20);
    const RenderRequest small{.longestSide = 200};
    const cv::Mat before = kept.render(small);
    ASSERT_TRUE(merge(*kept.processor, {0, 1}, 0));
    EXPECT_LE(difference(kept.render(small), before), 1);
    EXPECT_LE(difference(KeptPicture(scene, kept).render(small), before), 1);
}

TEST_F(mergingTest, IsOneStepThatCanBeTakenBack)
{
    const struct {
        int leaveState;
        const char *step, *name;
    } cases[] = {
        {0, "Merge All Layers", "photograph"},
        {1, "Merge All Visible Layers", "photograph"},
        {2, "Create New Stamped Layer", "Stamped Layer"},
        {3, "Layer: Rasterize", "photograph"},
    };
    for (const auto& [leaveState, step, name] : cases) {
        const KeptPicture kept(path);
        Picture& picture = *kept.processor;
        brighten(picture);
        const cv::Mat photograph = picture.originalLowResImage()->pixels();
        const qint64 levels = kept.history->levelsOfHistory();
        ASSERT_TRUE(merge(picture, leaveState == 3 ? QList{0} : QList{0, 1}, leaveState));

        EXPECT_EQ(kept.history->levelsOfHistory(), levels + 1) << step;
        EXPECT_EQ(kept.history->undoActionName(), step);
        const KXLayer::Ref merged = picture.activeLayer();
        EXPECT_EQ(merged->name(), name) << step;
        EXPECT_GT(merged->visibleLayers().size(), 3) << step << ": filters to go on with";

        const KeptPicture reopened(path, kept, false);
        EXPECT_LE(difference(reopened.render(), kept.render()), 1) << step;
        for (const KeptPicture* one : {&kept, &reopened}) {
            one->processor->setCropDescription({}); // forgets what is known of the original
            EXPECT_LE(difference(one->processor->originalLowResImage()->pixels(), photograph), 1)
                << step << ": comparisons show the photograph";
        }
        while (kept.history->canUndo())
            kept.history->undo();
        EXPECT_EQ(picture.initialLayer()->id(), kept.photograph->id()) << step;
    }
}

TEST_F(mergingTest, LeavesEverythingWhenThereIsNothingToMergeOrItFails)
{
    const struct {
        const char* what;
        std::function<void(const KeptPicture&)> arrange;
        QList<int> indexes;
        int leaveState;
        bool succeeds;
    } cases[] = {
        {"no folder",
            [](const KeptPicture& kept) {
                const QString resources = kept.history->resourcesPath();
                QDir(resources).removeRecursively();
                EXPECT_TRUE(QFile(resources).open(QFile::WriteOnly));
            },
            {0, 1}, 0, false},
        {"one is shown",
            [](const KeptPicture& kept) { kept.processor->layers()[1]->setEnabled(false); }, {0, 1},
            1, true},
        {"no such layer", [](const KeptPicture&) {}, {-1, 7}, 2, true},
        {"filters that do nothing",
            [](const KeptPicture& kept) { kept.processor->layers()[1]->resetAdjustmentLayers(); },
            {1}, 3, true},
    };
    for (const auto& [what, arrange, indexes, leaveState, succeeds] : cases) {
        const KeptPicture kept(path);
        brighten(*kept.processor);
        arrange(kept);
        const auto layers = kept.processor->snapshot()->layers;
        const qint64 level = kept.history->currentLevelOfHistory();
        const Result<> merged = merge(*kept.processor, indexes, leaveState);
        EXPECT_EQ(merged.has_value(), succeeds) << what;
        EXPECT_TRUE(merged || !merged.error().text.isEmpty()) << what;
        EXPECT_EQ(kept.processor->snapshot()->layers, layers) << what;
        EXPECT_EQ(kept.history->currentLevelOfHistory(), level) << what;
    }
}
