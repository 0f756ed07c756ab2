#include "tools/pipette/WhiteBalancePick.h"

#include "commands/toolCommands.h"
#include "layers/partialPictures.h"
#include "light/whiteBalance.h"
#include "pictures/KXImage.h"
#include "rendering/Program.h"
#include "resources/KXSLocalization.h"
#include "time/threads.h"

// ---- measuring

using Layer = std::shared_ptr<KXLayer>;
using WhitePointAnswer = std::function<void(const std::optional<WhitePoint>&)>;

static std::optional<WhitePoint> whitePointIn(KXImage& image, const KXLayer& filter)
{
    const cv::Mat pixels(
        int(image.imageHeight()), int(image.imageWidth()), CV_32FC3, image.floatImageData());
    const cv::Scalar mean = cv::mean(pixels);
    const QColor grey = QColor::fromRgbF(float(mean[0]), float(mean[1]), float(mean[2]));
    float kelvin = 0, tint = 0;
    if (!filter.getTemperature(kelvin, tint, grey))
        return {};
    return WhitePoint{kelvin, tint};
}

// As the filter gets the picture: what comes after, and the filter itself, have colored what is on
// the screen.
static void measurePicture(
    KXImageProcessor& picture, const Layer& filter, QRectF region, const WhitePointAnswer& answer)
{
    const auto before = pictureBefore(*picture.snapshot(), filter->id());
    if (!before)
        return answer({});
    picture.render({.picture = before,
                       .region = region & QRectF({}, picture.canvasSize()),
                       .appliesCrop = false,
                       .colorSpace = 1,
                       .isClamped = true},
        [=](const RenderAnswer& rendered) {
            answer(rendered.image ? whitePointIn(*rendered.image, *filter) : std::nullopt);
        });
}

// The development of a camera file gets the light of the scene.
static void measureScene(
    KXImageProcessor& picture, const Layer& filter, QRectF region, const WhitePointAnswer& answer)
{
    const QRectF fromTop(region.x(), picture.canvasSize().height() - region.bottom(),
        region.width(), region.height());
    const auto measure = [snapshot = picture.snapshot(), part = fromTop.toRect(),
                             layer = filter->parent()->parent()->id()] {
        return lightOfScene(*snapshot, layer, part);
    };
    performBackgroundBlock(measure, [=](const std::optional<Color>& light) {
        constexpr float clipped = 0.98f;
        const bool isColor = light && std::min({light->r, light->g, light->b}) < clipped;
        answer(isColor ? filter->whitePointFor(*light) : std::nullopt);
    });
}

static void balance(KXImageEffect& effect, const WhitePoint& white)
{
    const bool isInKelvin = bool(effect.parameterWithIdentifier("Temperature")->valueMapper());
    const QString step = "White Balance: Custom";
    if (const auto history = effect.historyManager())
        history->registerHistoryWithActionName(step);
    effect.parent()->setEnabled(true); // else nothing would happen
    effect.setValues(
        {{"Temperature", isInKelvin ? white.temperature : kelvinOfSlider(white.temperature, true)},
            {"Tint", percentsTint(white.tint, true)}},
        step);
}

void WhiteBalancePick::setHotSpot(QPointF place, const std::shared_ptr<KXDocument>& document,
    const KXGuard& pick, std::function<void()> whenUsed)
{
    const auto filter = layer.lock();
    if (!filter || !effect)
        return whenUsed();
    constexpr double reach = 2; // pixels on each side, since a single one may be noise
    const QRectF region(
        std::floor(place.x()) - reach, std::floor(place.y()) - reach, 2 * reach + 1, 2 * reach + 1);
    const bool isInDevelopment = filter->parent() && filter->parent()->kind().isDevelopment;
    const auto measure = isInDevelopment ? measureScene : measurePicture;
    measure(*document->imageProcessor(), filter, region,
        pick([=, effect = effect](const std::optional<WhitePoint>& white) {
            if (const auto balanced = effect.lock(); balanced && white)
                balance(*balanced, *white);
            else
                document->tellNews(localized("There is no color to measure here."));
            whenUsed();
        }));
}

// ---- by its key

// The filter of the list; the development has a white balance, too.
static KXLayer::Ref whiteBalance(KXDocument& document)
{
    const auto picture = document.imageProcessor();
    const auto filters = picture ? picture->activeLayer()->subLayers() : KXLayer::Refs();
    const auto found
        = std::ranges::find(filters, "WhiteBalanceAdjustmentLayer", &KXLayer::identifier);
    return found == filters.end() ? nullptr : *found;
}

static bool isPicking(KXDocument& document)
{
    const auto state = document.appState();
    return state->isCurrentMode({KXModePipette}) && state->effectSettings<WhiteBalancePick>();
}

static bool canSwitchPipette(KXDocument& document, const QVariant&)
{
    return isPicking(document) || whiteBalance(document);
}

static void switchPipette(KXDocument& document, const QVariant&)
{
    if (isPicking(document)) // perhaps for the development
        return leaveEffect(document);
    const auto filter = whiteBalance(document);
    const auto pick = std::make_shared<WhiteBalancePick>();
    pick->effect = filter->effects().front();
    pick->layer = filter;
    document.appState()->currentModeFilterSettings = pick;
    document.appState()->transitStartWithRelease(KXModePipette);
}

static const bool hasCommand = registerCommands({
    {COMMAND(KXUIIdWhiteBalancePipette), .title = "Pick the White Balance", .keys = {key('w')},
        .reaction = switchPipette, .isPossible = canSwitchPipette,
        .hint = "This layer has no white balance.", .isOn = isPicking},
});
