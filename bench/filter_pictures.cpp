// Makes the pictures by which the catalog of filters explains them: the sample image, its right
// half gone through the filter.
//
//   filter_pictures FOLDER

#include "editors/KXLUTModelCollection.h"
#include "layers/KXMask.h"
#include "picturefiles/KXImageUtils.h"
#include "processor/KXHDRImageProcessor.h"
#include "rendering/KXVqrlService.h"
#include "tools/dodgeburn/KXDodgeBurnSettings.h"
#include "wait.h"
#include "window/samplePictures.h"

#include <QApplication>
#include <QPainter>

using Values = QMap<QString, double>;
using Filter = std::shared_ptr<KXLayer>;

struct Example {
    const char* filter;
    Values values{};
    QRectF part{0, 0, 1, 1}; // of the picture, from the top left
    std::function<void(const Filter&)> prepare{};
    bool startsWithGrain = false;
};

static constexpr QSize size(420, 280);

static void setData(const Filter& filter, const char* parameter, const QVariant& data)
{
    const auto changed = filter->effects().front()->parameterWithIdentifier(parameter);
    changed->setOptionalData(data, changed->dataType());
}

static void useTable(const Filter& filter)
{
    const QString path = KXLUTModelCollection::bundleLutPaths().value(4);
    setData(filter, "Texture",
        QVariantMap{{KXParameterOptionalDataPathKey, path},
            {KXParameterOptionalDataOrigFileNameKey, "Table"}});
}

static void paintLight(const Filter& filter)
{
    KXDodgeBurnSettings settings;
    settings.layer = filter->subLayers().front();
    settings.prepareDodgeLayer();
    const auto mask = settings.dodgeBurnLayer()->mask();
    for (const auto& [mode, place] : {std::pair(1, QPointF(0.62, 0.3)), {0, {0.8, 0.75}}}) {
        mask->setBrushMode(mode);
        mask->beginStrokeUpdatePreview(false);
        for (int dab = 0; dab < 9; ++dab)
            mask->updateAtRelativePoint(place, 0.2, 100, 100);
        mask->endStroke();
    }
}

static std::vector<Example> examples()
{
    const QRectF table(0.2, 0.6, 0.4, 0.4), flowers(0.62, 0.32, 0.3, 0.3), plant(0.1, 0, 0.3, 0.3);
    return {
        {"HDRBasic", {{"Exposure", 20}, {"Contrast", 30}, {"Shadows", 40}}},
        {"WhiteBalance", {{"Temperature", -45}}},
        {"Color", {{"Saturation", 45}, {"Vibrance", 30}}},
        {"Structure", {{"Structure", 100}, {"MicroStructure", 100}}, table},
        {"Haze", {{"Amount", -70}}},
        {"ColorRanges", {{"HueOrange", 100}, {"HueRed", 100}}, flowers},
        {"BlackWhite", {{"Contrast", 20}}},
        {"Curves", {}, {0, 0, 1, 1},
            [](const Filter& filter) {
                setData(filter, "RGB", QVariantList{0.5, 0, 0, 0.25, 0.1, 0.75, 0.9, 1, 1});
            }},
        {"ColorBalance", {{"ShadowsBlue", 70}, {"MidtonesRed", 60}, {"HighlightsBlue", -60}}},
        {"SplitToning", {{"HighlightsSaturation", 60}, {"ShadowsSaturation", 70}}},
        {"PhotoFilter", {{"Amount", 80}, {"Hue", 200}}},
        {"LUTMapping", {}, {0, 0, 1, 1}, useTable},
        {"AdjustableGradient", {{"TopExposure", -60}, {"BottomExposure", 30}}},
        {"TopBottomLighting", {{"TopLighting", -100}, {"BottomLighting", 100}}},
        {"BiColorToning", {{"Amount", 90}, {"TopColorEnabled", 10}, {"BottomColorEnabled", 10}}},
        {"DodgeBurn", {}, {0, 0, 1, 1}, paintLight},
        {"TextureOverlay", {{"FlipH", 10}}, {0, 0, 1, 1},
            [](const Filter& filter) { setData(filter, "Texture", samplePictures().front()); }},
        {"Denoise", {{"Luminance", 100}, {"Color", 100}}, flowers, {}, true},
        {"SunRays", {{"Amount", 90}, {"X", 70}, {"Y", 25}}},
        {"Glow", {{"Amount", 80}}},
        {"Vignette", {{"Amount", 100}, {"Vignette Size", 30}}},
        {"Grain", {{"Amount", 70}, {"Size", 60}}, flowers},
        {"Sharpen", {{"Amount", 100}}, {0.7, 0.78, 0.15, 0.15}},
        {"SolidColor", {{"R", 0.9}, {"G", 0.5}, {"A", 0.5}}},
        {"FocusBlur",
            {{"Amount", 100}, {"RelativeOriginX", 0.77}, {"RelativeOriginY", 0.45},
                {"InnerRadius", 0.14}, {"OuterRadius", 0.28}, {"AspectRatio", 1.7}}},
    };
}

static QImage rendered(KXImageProcessor& picture, const QRectF& part)
{
    const QSizeF whole = picture.canvasSize();
    const QRectF region(part.x() * whole.width(), (1 - part.bottom()) * whole.height(),
        part.width() * whole.width(), part.height() * whole.height());
    QImage image;
    picture.render({.region = region, .size = size, .colorSpace = 1, .depth = 8},
        [&](const RenderAnswer& answer) { image = answer.image->CGImage().copy(); });
    processEventsUntil([&] { return !image.isNull(); });
    return image;
}

static Filter addFilter(const KXImageProcessor& picture, const char* name, const Values& values)
{
    const auto layer = picture.activeLayer();
    const Filter filter = picture.effectsProvider()->makeAdjustmentLayerWithIdentifier(
        QString(name) + "AdjustmentLayer", layer);
    layer->addLayer(filter);
    for (const auto& effect : filter->effects())
        for (const auto& [parameterName, value] : values.asKeyValueRange())
            if (const auto parameter = effect->parameterWithIdentifier(parameterName))
                parameter->setValue(value);
    return filter;
}

static bool make(KXImageProcessor& picture, const Example& example, const QString& folder)
{
    picture.activeLayer()->setLayers({});
    if (example.startsWithGrain)
        addFilter(picture, "Grain", {{"Amount", 40}, {"Size", 0}, {"GrainType", 1}});
    const QImage before = rendered(picture, example.part);
    const Filter filter = addFilter(picture, example.filter, example.values);
    if (example.prepare)
        example.prepare(filter);
    QImage result = rendered(picture, example.part);
    if (result == before)
        qWarning("%s changes nothing", example.filter);

    QPainter painter(&result);
    const int middle = size.width() / 2;
    painter.drawImage(QPoint(), before, QRect(0, 0, middle, size.height()));
    painter.fillRect(middle - 1, 0, 2, size.height(), Qt::white);
    painter.end();
    const QString name = filter->kind().picture + "_after.jpg";
    return result.save(folder + '/' + name, "JPEG", 80);
}

int main(int argc, char** argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(argc, argv);
    const QString folder = QCoreApplication::arguments().value(1);
    KXVqrlService::vqrlInitWithResourcePath({});
    const auto picture = std::make_shared<KXHDRImageProcessor>();
    picture->setHdrSettings(std::make_shared<KXHDRSettings>());
    bool isLoaded = false;
    QList<QUrl> urls;
    for (const QString& path : samplePictures())
        urls << QUrl::fromLocalFile(path);
    picture->loadImageFromURLs(urls, false, [&](const auto&, const auto&) { isLoaded = true; });
    processEventsUntil([&] { return isLoaded; });
    const auto all = examples();
    const auto isMade = [&](const Example& example) { return make(*picture, example, folder); };
    return !folder.isEmpty() && std::ranges::all_of(all, isMade) ? 0 : 1;
}
