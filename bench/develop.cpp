// Opens a picture, applies a look, moves sliders of the filters and writes the result, to see and
// to measure what the engine does as a whole:
//
//   develop [--look NAME] [--set Filter.Parameter=value]... [--tone] [--float]
//           [--ghosts | --ghosts-low | --ghosts-high] PICTURE... OUTPUT
//
// The output's name says its format. Several pictures are exposures of one scene and are merged,
// with --ghosts as if something had moved between them. With --tone a single one gets the tone that
// it has when the program opens it. With --float it is the light of the scene before any
// development, as a linear 32-bit TIFF with sRGB primaries.

#include "defaultFilters.h"
#include "looks/KXLayerManager.h"
#include "looks/KXPresetService.h"
#include "merging/mergedBracket.h"
#include "picturefiles/KXImageUtils.h"
#include "picturefiles/KXTypeIdentifier.h"
#include "processor/KXHDRImageProcessor.h"
#include "rendering/KXVqrlService.h"

#include <QCoreApplication>
#include <QFileInfo>

#include <tbb/parallel_for.h>

#include <lcms2.h>

#include <iostream>

struct Wish {
    QString filter, parameter;
    double value = 0;
};

struct Arguments {
    QString look;
    std::vector<Wish> wishes;
    bool isFloat = false, removesGhosts = false, mapsTone = false;
    int ghostAmount = 1; // as in the settings of the merge
    QStringList pictures;
    QString output;
};

static std::optional<Wish> wishFrom(const QString& text)
{
    const QStringList sides = text.split('=');
    const QStringList name = sides.front().split('.');
    bool isNumber = false;
    const double value = sides.back().toDouble(&isNumber);
    if (sides.size() != 2 || name.size() != 2 || !isNumber)
        return {};
    return Wish{name[0], name[1], value};
}

static std::optional<Arguments> argumentsFrom(QStringList texts)
{
    Arguments arguments;
    texts.removeFirst();
    while (!texts.isEmpty()) {
        const QString text = texts.takeFirst();
        if (text == "--float") {
            arguments.isFloat = true;
        } else if (text == "--look") {
            arguments.look = texts.isEmpty() ? "" : texts.takeFirst();
        } else if (text == "--ghosts") {
            arguments.removesGhosts = true;
        } else if (text == "--ghosts-low" || text == "--ghosts-high") {
            arguments.removesGhosts = true;
            arguments.ghostAmount = text == "--ghosts-low" ? 0 : 2;
        } else if (text == "--tone") {
            arguments.mapsTone = true;
        } else if (text == "--set") {
            const auto wish = texts.isEmpty() ? std::nullopt : wishFrom(texts.takeFirst());
            if (!wish)
                return {};
            arguments.wishes.push_back(*wish);
        } else {
            arguments.pictures.append(text);
        }
    }
    if (arguments.pictures.size() < 2)
        return {};
    arguments.output = arguments.pictures.takeLast();
    return arguments;
}

static int fail(const QString& reason)
{
    std::cerr << "develop: " << reason.toStdString() << '\n';
    return 1;
}

static VECTORIZED void toLinearSRGB(Tile& tile, bool isSceneLight)
{
    forEachPixel(tile, [isSceneLight](Color c) {
        const Color light = decoded(c);
        return sRGBFromWorking * (isSceneLight ? c : light);
    });
}

static ColorProfile::Ref linearSRGB()
{
    const cmsCIExyY white = {0.3127, 0.3290, 1};
    const cmsCIExyYTRIPLE primaries = {{0.64, 0.33, 1}, {0.30, 0.60, 1}, {0.15, 0.06, 1}};
    cmsToneCurve* curve = cmsBuildGamma(nullptr, 1);
    cmsToneCurve* const curves[] = {curve, curve, curve};
    const cmsHPROFILE profile = cmsCreateRGBProfile(&white, &primaries, curves);
    cmsFreeToneCurve(curve);
    cmsUInt32Number size = 0;
    cmsSaveProfileToMem(profile, nullptr, &size);
    QByteArray icc(int(size), '\0');
    cmsSaveProfileToMem(profile, icc.data(), &size);
    cmsCloseProfile(profile);
    return ColorProfile::fromICC(icc);
}

static KXHDRSettings settingsFor(const Arguments& arguments)
{
    KXHDRSettings settings;
    settings.ghostReduction = arguments.removesGhosts;
    settings.ghostAmount = arguments.ghostAmount;
    settings.singleImageToneMapping = arguments.mapsTone;
    return settings;
}

static Result<Source::Ref> lightOf(const Arguments& arguments)
{
    if (arguments.pictures.size() == 1)
        return Source::open(arguments.pictures.front());
    auto merged = mergedBracket(arguments.pictures, settingsFor(arguments), [](MergePhase) {}, {});
    if (!merged)
        return merged.error();
    return Source::fromFile(std::move(merged->picture));
}

static int writeLight(const Arguments& arguments)
{
    const auto source = lightOf(arguments);
    if (!source)
        return fail(source.error().text);
    const QSize size = (*source)->info().size;
    cv::Mat pixels(size.height(), size.width(), CV_32FC3);
    tbb::parallel_for(0, (size.height() + 63) / 64, [&](int strip) {
        const QRect rect
            = QRect(0, strip * 64, size.width(), 64).intersected(QRect(QPoint(), size));
        Tile tile(rect);
        (*source)->sample(tile, {});
        toLinearSRGB(tile, (*source)->info().isSceneLight);
        cv::Mat target = pixels(cv::Rect(0, rect.y(), rect.width(), rect.height()));
        cv::merge(tile.planes.data(), 3, target);
    });
    const auto image = std::make_shared<KXImage>(pixels, linearSRGB());
    const QString error
        = KXImageUtils::writeImage(image, arguments.output, "public.tiff", {{"Depth", 32}}, {});
    return error.isEmpty() ? 0 : fail(error);
}

static bool setParameter(const KXLayer& filter, const Wish& wish)
{
    for (const auto& effect : filter.effects())
        for (const auto& parameter : effect->parameters())
            if (parameter->identifier() == wish.parameter) {
                parameter->setValue(wish.value);
                return true;
            }
    return std::ranges::any_of(
        filter.subLayers(), [&](const auto& part) { return setParameter(*part, wish); });
}

static bool set(const KXLayer& layer, const Wish& wish)
{
    for (const auto& filter : layer.subLayers())
        if (filter->identifier() == wish.filter + "AdjustmentLayer"
            && setParameter(*filter, wish)) {
            filter->setEnabled(true);
            return true;
        }
    return false;
}

static bool applyLook(const QString& look, KXImageProcessor& processor)
{
    const auto layer = processor.activeLayer();
    for (const auto& preset : KXPresetService::allPresets())
        if (preset->name() == look) {
            layer->applyLook(KXLayerManager::createLayersWithPreset(preset, layer), preset->uuid());
            return true;
        }
    return false;
}

static int develop(const Arguments& arguments)
{
    const auto processor = std::make_shared<KXHDRImageProcessor>();
    processor->setExportMode(true);
    processor->setHdrSettings(std::make_shared<KXHDRSettings>(settingsFor(arguments)));
    int result = -1;
    const auto write = [&](const std::shared_ptr<KXImage>& image, const QString& reason) {
        if (!image) {
            result = fail(reason);
            return;
        }
        const int orientation = processor->orientation();
        const auto upright
            = orientation > 1 ? image->imageByApplyingOrientation(orientation) : image;
        const QString error = KXImageUtils::writeImage(upright, arguments.output,
            KXTypeIdentifier::forExtension(QFileInfo(arguments.output).suffix()),
            {{"Quality", 0.92}}, KXImageUtils::metadataWithPath(arguments.pictures.front()));
        result = error.isEmpty() ? 0 : fail(error);
    };
    QList<QUrl> urls;
    for (const QString& picture : arguments.pictures)
        urls.append(QUrl::fromLocalFile(QFileInfo(picture).absoluteFilePath()));
    processor->loadImageFromURLs(urls, false, [&](const auto&, const auto&) {
        if (!processor->isLoaded()) {
            result = fail(processor->loadFailure());
            return;
        }
        if (arguments.look.isEmpty())
            addDefaultFilters(*processor);
        else if (!applyLook(arguments.look, *processor)) {
            result = fail(QString("there is no look %1").arg(arguments.look));
            return;
        }
        processor->activeLayer()->developLayer(); // lens and perspective are wishes, too
        for (const Wish& wish : arguments.wishes)
            if (!set(*processor->activeLayer(), wish)) {
                result = fail(QString("there is no %1.%2").arg(wish.filter, wish.parameter));
                return;
            }
        processor->render({.colorSpace = 1, .depth = 8, .usesCache = false},
            [&](const RenderAnswer& answer) { write(answer.image, answer.reason); });
    });
    while (result < 0)
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    return result;
}

int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    const auto arguments = argumentsFrom(QCoreApplication::arguments());
    if (!arguments)
        return fail("develop [--look NAME] [--set Filter.Parameter=value]... [--tone] [--float] "
                    "[--ghosts | --ghosts-low | --ghosts-high] PICTURE... OUTPUT");
    KXVqrlService::vqrlInitWithResourcePath({});
    if (arguments->isFloat)
        return writeLight(*arguments);
    return develop(*arguments);
}
