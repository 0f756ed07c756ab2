#include "looks/KXLayerManager.h"

#include "../history/photograph.h"
#include "../rendering/RenderedPicture.h"
#include "effects/KXDCPHelper.h"
#include "history/KXHistoryManager.h"
#include "layers/KXIPEffectsProvider.h"
#include "light/whiteBalance.h"
#include "processor/KXImageProcessor.h"
#include "wait.h"

#include <QImage>
#include <QTemporaryDir>

#include <gtest/gtest.h>

static KXLayer::Ref made(const char* filter, const KXLayer::Ref& layer = {})
{
    return KXIPEffectsProvider::sharedEffectsProvider()->makeAdjustmentLayerWithIdentifier(
        filter, layer);
}

static std::shared_ptr<KXEffectParameter> parameter(const KXLayer::Ref& filter, const char* name)
{
    for (const auto& effect : filter->effects())
        if (const auto found = effect->parameterWithIdentifier(name))
            return found;
    ADD_FAILURE() << "no " << name;
    return nullptr;
}

static KXLayer::Ref photographOf(const PictureInfo& info)
{
    PictureFile file;
    file.pixels = cv::Mat(30, 40, CV_8UC3, cv::Scalar::all(128));
    file.profile = ColorProfile::working();
    file.info = info;
    file.info.size = {40, 30};
    const auto layer = std::make_shared<KXLayer>();
    layer->setSource(Source::fromFile(file));
    return layer;
}

TEST(KXLayerManager, GivesBackTheFiltersOfALayer)
{
    PictureInfo raw;
    raw.isRaw = true;
    raw.temperature = 4200;
    const KXLayer::Ref layer = photographOf(raw);
    const auto curves = made("CurvesAdjustmentLayer", layer);
    const auto dodging = made("DodgeBurnAdjustmentLayer", layer);
    layer->addLayer(curves);
    layer->addLayer(dodging);
    curves->setAmount(0.25);
    curves->setEnabled(false);
    curves->setBlendMode(KXBlendMode::blendModeWithIdentifier("Overlay"));
    parameter(curves, "R")
        ->setOptionalData(QVariantList{0.5, 0., 0.1, 1., 0.9}, DataType::ToneCurve);
    dodging->subLayers()[0]->setEnabled(true); // as it is with painted light
    const auto development = layer->developLayer()->subLayers()[1];
    parameter(development, "Temperature")->setValue(7500);
    parameter(development, "Clarity")->setValue(20);

    const auto filters
        = KXLayerManager::createLayersWithPresetDict(layer->serialize(), layer, false);
    ASSERT_EQ(filters.size(), 3u);
    for (size_t i = 0; i < filters.size(); ++i) {
        const auto& original = layer->subLayers()[i];
        EXPECT_EQ(filters[i]->identifier(), original->identifier());
        EXPECT_EQ(filters[i]->isEnabled(), original->isEnabled());
        EXPECT_EQ(filters[i]->amount(), original->amount());
        EXPECT_EQ(filters[i]->blendMode().identifier(), original->blendMode().identifier());
    }
    EXPECT_EQ(parameter(filters[1], "R")->optionalData(), parameter(curves, "R")->optionalData());
    EXPECT_FALSE(filters[2]->subLayers()[0]->isEnabled()) << "the light is of one photograph";
    EXPECT_NEAR(parameter(filters[0]->subLayers()[1], "Temperature")->value(), 7500, 0.01);
    EXPECT_EQ(parameter(filters[0]->subLayers()[1], "Clarity")->value(), 20);
    EXPECT_TRUE(parameter(filters[0]->subLayers()[1], "Clarity")->fillFromPreset());
}

TEST(KXLayerManager, ReadsEntriesForCameraFilesAndOthers)
{
    const struct {
        const char *what, *effect;
        bool isRaw;
        QVariantMap entry;
        double expected;
    } cases[] = {
        {"slider to kelvin", "VQRLWhiteBalanceEffect", true, {{"Value", 0}}, 6500},
        {"slider to slider", "VQRLWhiteBalanceEffect", false, {{"Value", 25}}, 25},
        {"kelvin to kelvin", "VQRLRawWhiteBalanceEffect", true, {{"Value", 5000}}, 5000},
        {"kelvin to slider", "VQRLRawWhiteBalanceEffect", false, {{"Value", 6500}}, 0},
        {"without a value", "VQRLWhiteBalanceEffect", true, {}, 6500},
        {"of another effect", "VQRLColorEffect", true, {{"Value", 50}}, 4200},
    };
    for (const auto& [what, effect, isRaw, entry, expected] : cases) {
        PictureInfo info;
        info.isRaw = isRaw;
        info.temperature = 4200;
        const QVariantMap filter{{"Identifier", "DevelopToneAdjustmentSubLayer"},
            {"Effects",
                QVariantList{QVariantMap{{"Identifier", effect},
                    {"Parameters", QVariantMap{{"Temperature", entry}, {"Unknown", entry}}}}}}};
        const QVariantMap later{{"Identifier", "OfALaterVersion"}};
        const auto filters = KXLayerManager::createLayersWithPresetDict(
            {{"AdjustmentLayers", QVariantList{later, filter}}}, photographOf(info), false);
        ASSERT_EQ(filters.size(), 1u) << what;
        EXPECT_NEAR(parameter(filters[0], "Temperature")->value(), expected, 0.01) << what;
    }
    EXPECT_TRUE(KXLayerManager::createLayersWithPresetDict({}, nullptr, false).empty());
}

using Values = QMap<QString, double>;

static void develop(const KXLayer::Ref& photograph, const Values& values)
{
    for (const KXLayer::Ref& step : photograph->developLayer()->subLayers())
        for (const auto& effect : step->effects())
            for (const auto& value : effect->parameters())
                if (values.contains(value->identifier()))
                    value->setValue(values[value->identifier()]);
}

static QVariantMap lookThatDevelops(const Values& values)
{
    PictureInfo raw;
    raw.isRaw = true;
    const KXLayer::Ref photograph = photographOf(raw);
    develop(photograph, values);
    return photograph->serialize();
}

TEST(KXLayerManager, DevelopsAPhotographWithoutWipingWhatItHas)
{
    PictureInfo raw;
    raw.isRaw = true;
    const KXLayer::Ref layer = photographOf(raw);
    develop(layer, {{"Exposure", 20}, {"Vertical", 15}, {"ChromaticAberrationOn", 10}});
    const struct {
        const char* what;
        QVariantMap look;
        Values expected; // others are at 0
        Values changed{}; // by hand, afterwards
    } cases[] = {
        {"nothing of one photograph",
            lookThatDevelops({{"ChromaticAberrationOn", 10}, {"Vertical", 50}, {"Scale", 80}}),
            {{"Exposure", 20}}},
        {"beside the present values",
            lookThatDevelops({{"Clarity", 30}, {"Contrast", 10}, {"Vertical", 50}}),
            {{"Exposure", 20}, {"Clarity", 30}, {"Contrast", 10}}, {{"Contrast", 40}}},
        {"without those of the look before", lookThatDevelops({{"Exposure", 5}}),
            {{"Exposure", 5}, {"Contrast", 40}}},
        {"and back to the photograph's own", {}, {{"Exposure", 20}, {"Contrast", 40}}},
    };
    for (const auto& [what, look, expected, changed] : cases) {
        layer->applyLook(KXLayerManager::createLayersWithPresetDict(look, layer, false), what);
        const auto steps = layer->developLayer()->subLayers();
        EXPECT_EQ(parameter(steps[0], "Vertical")->value(), 15) << what;
        EXPECT_EQ(parameter(steps[0], "Scale")->value(), 100) << what;
        EXPECT_EQ(parameter(steps[0], "ChromaticAberrationOn")->value(), 10) << what;
        for (const char* name : {"Exposure", "Clarity", "Contrast"})
            EXPECT_EQ(parameter(steps[1], name)->value(), expected[name]) << what << ": " << name;
        develop(layer, changed);
    }
}

// A warmer light, a little brighter; the look was saved at half of its strength.
TEST(KXLayerManager, DevelopsAsStronglyAsTheLookWorks)
{
    const QVariantMap look = lookThatDevelops(
        {{"Exposure", 40}, {"Clarity", 30}, {"Temperature", 9000}, {"DefringeOn", 10}});
    for (const bool isRaw : {true, false}) {
        PictureInfo info;
        info.isRaw = isRaw;
        info.temperature = 5000;
        const KXLayer::Ref layer = photographOf(info);
        develop(layer, {{"Exposure", 20}});
        const auto steps = layer->developLayer()->subLayers();
        const auto place = [&] { return parameter(steps[1], "Temperature")->sliderValue(); };
        const double own = place(), ofLook = kelvinOfSlider(9000, true);
        const auto filters = KXLayerManager::createLayersWithPresetDict(look, layer, false);
        const auto profile = parameter(filters[0]->subLayers()[1], "Texture");
        profile->setIsNamedByLook(true);
        profile->setOptionalData(
            QVariantMap{{KXParameterOptionalDataPathKey, "/camera.dcp"}}, DataType::NamedFile);
        layer->applyLook(filters, "look", {1, 0.5});
        const struct {
            double strength, share;
        } cases[] = {{1, 1}, {0.1, 0.2}, {0, 0}, {0.25, 0.5}, {0.5, 1}};
        for (const auto& [strength, share] : cases) {
            layer->setEffectsAmount(strength);
            EXPECT_NEAR(parameter(steps[1], "Exposure")->value(), 20 + 20 * share, 1e-9);
            EXPECT_NEAR(place(), std::lerp(own, ofLook, share), 1e-6) << strength;
            EXPECT_EQ(parameter(steps[0], "DefringeOn")->value(), share > 0 ? 10 : 0) << strength;
            EXPECT_EQ(parameter(steps[1], "Texture")->path(), share > 0 ? "/camera.dcp" : "");
        }

        layer->setEffectsAmount(0.25);
        develop(layer, {{"Clarity", 50}});
        layer->setEffectsAmount(0.1);
        EXPECT_EQ(parameter(steps[1], "Clarity")->value(), 50) << "changed by hand";
        layer->applyLook({}, "another");
        EXPECT_EQ(parameter(steps[1], "Exposure")->value(), 20);
        EXPECT_NEAR(place(), own, 1e-9);
        EXPECT_EQ(parameter(steps[1], "Clarity")->value(), 50);
    }
}

TEST(KXLayerManager, WeakensTheLookThatWasMadeOfThePhotograph)
{
    PictureInfo raw;
    raw.isRaw = true;
    raw.temperature = 4200;
    const KXLayer::Ref layer = photographOf(raw);
    develop(layer, {{"Exposure", 40}, {"Temperature", 7500}});
    const auto value = [&](const char* name) {
        return parameter(layer->developLayer()->subLayers()[1], name)->value();
    };
    const QVariantMap look = layer->serialize();
    const auto filters
        = [&] { return KXLayerManager::createLayersWithPresetDict(look, layer, false); };
    const std::function<void()> ways[] = {
        [&] { layer->adoptLook(filters(), "own"); },
        [&] { layer->applyLook(filters(), "own"); }, // chosen once more
    };
    for (const auto& has : ways) {
        has();
        layer->setEffectsAmount(0.5);
        EXPECT_EQ(value("Exposure"), 20);
        layer->setEffectsAmount(0);
        EXPECT_EQ(value("Exposure"), 0);
        EXPECT_NEAR(value("Temperature"), 4200, 1e-6);
    }
    layer->applyLook({}, "another");
    EXPECT_EQ(value("Exposure"), 40) << "developed by hand";
    EXPECT_EQ(value("Temperature"), 7500);
}

TEST(KXLayerManager, DevelopsWhatLiesBelowAnAdjustmentLayer)
{
    RenderedPicture picture({300, 200}, [](double x, double y) {
        return Color{float(x), float(y), x > 0.5 ? 0.2f : 0.6f};
    });
    const auto photograph = std::make_shared<KXLayer>(picture.state.layers.front());
    const auto above = std::make_shared<KXLayer>();
    above->setIsAdjustmentLayer(true);
    const auto applyLook = [](const KXLayer::Ref& layer, const Values& values) {
        layer->applyLook(
            KXLayerManager::createLayersWithPresetDict(lookThatDevelops(values), layer, false),
            "look");
    };
    const auto render = [&](double strength) {
        for (const auto& layer : {photograph, above})
            layer->setEffectsAmount(strength);
        picture.state.layers = {photograph->snapshot(), above->snapshot()};
        return picture.render();
    };
    const cv::Mat untouched = render(1);
    Values light{{"Exposure", 30}, {"Temperature", 9000}, {"Contrast", 20}, {"Clarity", 40}};
    applyLook(photograph, light);
    const cv::Mat expected = render(1), weaker = render(0.4);
    EXPECT_GT(meanDifference(untouched, expected), 0.05);

    applyLook(photograph, {});
    light["Vignette"] = -100; // is of the lens
    applyLook(above, light);
    EXPECT_LT(meanDifference(render(1), expected), 1e-4);
    EXPECT_LT(meanDifference(render(0.4), weaker), 1e-4);
    EXPECT_EQ(meanDifference(render(0), untouched), 0);
    EXPECT_FALSE(above->isLayerWithLens());
    EXPECT_FALSE(above->developLayer());

    above->setEffectsAmount(1);
    EXPECT_EQ(above->serialize()["AdjustmentLayers"].toList().size(), 1) << "can be saved";
    above->resetAdjustmentLayers();
    EXPECT_EQ(meanDifference(render(1), untouched), 0);
}

TEST(KXLayerManager, LeavesADevelopmentWithoutFiltersOnlyWhereItIsShown)
{
    PictureInfo raw;
    raw.isRaw = true;
    const auto above = std::make_shared<KXLayer>();
    above->setIsAdjustmentLayer(true);
    const struct {
        const char* what;
        KXLayer::Ref layer;
        double left;
    } cases[] = {
        {"of a camera file", photographOf(raw), 10},
        {"of another photograph", photographOf({}), 0},
        {"of what lies below", above, 0},
    };
    for (const auto& [what, layer, left] : cases) {
        const QVariantMap look = lookThatDevelops({{"Exposure", 40}});
        KXLayer::Refs filters = KXLayerManager::createLayersWithPresetDict(look, layer, false);
        filters.push_back(made("GlowAdjustmentLayer", layer));
        layer->applyLook(filters, "look", {0.25});
        const auto exposure = parameter(layer->subLayers()[0]->subLayers()[1], "Exposure");
        EXPECT_EQ(exposure->value(), 10) << what;
        layer->removeLayer(filters.back());
        EXPECT_EQ(layer->effectsAmount(), 1) << what;
        EXPECT_EQ(exposure->value(), left) << what;
        layer->applyLook({}, "another");
        EXPECT_EQ(exposure->value(), 0) << what;
    }
}

TEST(KXLayerManager, ResetsACameraFileToHowItWasOpened)
{
    for (const bool isRaw : {true, false}) { // others have their development beside the filters
        PictureInfo info;
        info.isRaw = isRaw;
        const KXLayer::Ref layer = photographOf(info);
        develop(layer, {{"ChromaticAberrationOn", 10}});
        layer->keepOpenedLens();
        EXPECT_FALSE(layer->developLayer()->canReset());
        develop(layer, {{"Vertical", 15}});
        EXPECT_TRUE(layer->developLayer()->canReset());
        develop(layer, {{"Exposure", 20}, {"ChromaticAberrationOn", 0}});
        layer->applyLook(KXLayerManager::createLayersWithPresetDict(
                             lookThatDevelops({{"Exposure", 5}}), layer, false),
            "");
        const auto steps = layer->developLayer()->subLayers();
        const auto values = [&] {
            return QList<double>{parameter(steps[0], "Vertical")->value(),
                parameter(steps[0], "ChromaticAberrationOn")->value(),
                parameter(steps[1], "Exposure")->value()};
        };
        EXPECT_EQ(values(), QList<double>({15, 0, 5}));
        layer->resetAdjustmentLayers();
        EXPECT_EQ(values(), isRaw ? QList<double>({0, 10, 0}) : QList<double>({15, 0, 20}));
        EXPECT_EQ(layer->developLayer()->canReset(), !isRaw);
    }
}

TEST(KXLayerManager, PassesOverWhatEarlierLooksTookAlong)
{
    const auto filtersWith = [](const QStringList& parameters) {
        QVariantMap values;
        for (const QString& parameter : parameters)
            values[parameter] = QVariantMap{{"Value", 10}};
        const QVariantMap lens{{"Identifier", "VQRLLensCorrectionEffect"}, {"Parameters", values}};
        const QVariantMap development{
            {"Identifier", "DevelopAdjustmentLayer"}, {"Effects", QVariantList{lens}}};
        return KXLayerManager::createLayersWithPresetDict(
            {{"AdjustmentLayers", QVariantList{development}}}, photographOf({}), false);
    };
    EXPECT_TRUE(filtersWith({"ChromaticAberrationOn", "Vertical", "OffsetX"}).empty());
    const auto filters = filtersWith({"ChromaticAberrationOn", "Vertical", "Vignette"});
    ASSERT_EQ(filters.size(), 1u);
    EXPECT_FALSE(parameter(filters[0], "Vertical")->hasChanges());
    EXPECT_TRUE(parameter(filters[0], "Vignette")->hasChanges());
}

TEST(KXLayerManager, KeepsTheFilesOfALookWithThePicture)
{
    const QTemporaryDir folder;
    for (const char* name : {"copy.png", "reduced.png"})
        QImage(60, 60, QImage::Format_RGB32).save(folder.filePath(name));
    const QVariantMap look{
        {"AdjustmentLayers",
            QVariantList{QVariantMap{{"Identifier", "TextureOverlayAdjustmentLayer"},
                {"Effects",
                    QVariantList{QVariantMap{{"Identifier", "VQRLTextureOverlayEffect"},
                        {"Parameters",
                            QVariantMap{{"Texture",
                                QVariantMap{{"OptionalDataType", 4},
                                    {"OptionalData", "/elsewhere/leak.png"}}}}}}}}}}},
        {"CachedResources",
            QVariantMap{{"/elsewhere/leak.png", folder.filePath("copy.png")},
                {"/elsewhere/leak.png_thumb", folder.filePath("reduced.png")}}}};
    QVariantMap without = look;
    without.remove("CachedResources");

    const QString picture = folder.filePath("picture.png");
    QImage(200, 100, QImage::Format_RGB32).save(picture);
    const auto history = std::make_shared<KXHistoryManager>();
    const auto processor = std::make_shared<KXImageProcessor>();
    processor->setHistoryManager(history);
    bool isLoaded = false;
    processor->loadImageFromURLs(
        {QUrl::fromLocalFile(picture)}, false, [&](const auto&, const auto&) { isLoaded = true; });
    ASSERT_TRUE(processEventsUntil([&] { return isLoaded; }));

    const auto texture = [&](const QVariantMap& dictionary, bool forThumbnail) {
        const auto filters = KXLayerManager::createLayersWithPresetDict(
            dictionary, processor->activeLayer(), forThumbnail);
        return parameter(filters.at(0), "Texture")->path();
    };
    EXPECT_EQ(texture(look, true), folder.filePath("reduced.png"));
    EXPECT_TRUE(history->copiedFiles()->cachedPath(folder.filePath("reduced.png")).isEmpty());
    EXPECT_EQ(texture(without, false), "/elsewhere/leak.png");
    const QString kept = history->copiedFiles()->cachedPath(texture(look, false));
    EXPECT_TRUE(kept.startsWith(history->resourcesPath())) << "what a stored document looks for";
}

TEST(KXLayerManager, GivesCameraProfilesToTheUser)
{
    const QTemporaryDir folder;
    const QString copy = folder.filePath("copy.DCP");
    QFile file(copy);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly) && file.write("profile") > 0 && file.flush());
    const QVariantMap profile{{KXParameterOptionalDataPathKey, "/elsewhere/Portrait.dcp"},
        {KXParameterOptionalDataOrigFileNameKey, "../../Portrait.dcp"}};
    const QVariantMap parameter{{"OptionalDataType", 5}, {"OptionalData", profile}};
    const QVariantMap effect{{"Identifier", "VQRLRawDevelopCommonEffect"},
        {"Parameters", QVariantMap{{"Texture", parameter}}}};
    const QVariantMap filter{
        {"Identifier", "DevelopToneAdjustmentSubLayer"}, {"Effects", QVariantList{effect}}};
    const auto path = [&](bool forThumbnail) {
        const auto filters = KXLayerManager::createLayersWithPresetDict(
            {{"AdjustmentLayers", QVariantList{filter}}}, {{"/elsewhere/Portrait.dcp", copy}},
            nullptr, forThumbnail);
        return ::parameter(filters.at(0), "Texture")->path();
    };
    const QString own = KXDCPHelper::userDCPsFolder() + "/Portrait.dcp";
    EXPECT_EQ(path(true), copy);
    EXPECT_FALSE(QFile::exists(own));
    EXPECT_EQ(path(false), own);
    EXPECT_TRUE(QFile::remove(own));
}
