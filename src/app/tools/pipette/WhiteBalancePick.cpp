#include "tools/pipette/WhiteBalancePick.h"

#include "commands/toolCommands.h"
#include "layers/partialPictures.h"
#include "light/whiteBalance.h"
#include "pictures/KXImage.h"
#include "resources/KXSLocalization.h"

// The mean of some pixels, since a single one may be noise.
static QColor meanColor(KXImage& image)
{
    const cv::Mat pixels(
        int(image.imageHeight()), int(image.imageWidth()), CV_32FC3, image.floatImageData());
    const cv::Scalar mean = cv::mean(pixels);
    return QColor::fromRgbF(float(mean[0]), float(mean[1]), float(mean[2]));
}

static bool balance(const std::shared_ptr<KXImageEffect>& effect, const QColor& grey)
{
    const auto filter = effect ? effect->parent() : nullptr;
    float kelvin = 0, tint = 0;
    if (!filter || !filter->getTemperature(kelvin, tint, grey))
        return false;
    const bool isInKelvin = bool(effect->parameterWithIdentifier("Temperature")->valueMapper());
    const QString step = "White Balance: Custom";
    if (const auto history = effect->historyManager())
        history->registerHistoryWithActionName(step);
    filter->setEnabled(true); // else nothing would happen
    effect->setValues({{"Temperature", isInKelvin ? kelvin : kelvinOfSlider(kelvin, true)},
                          {"Tint", percentsTint(tint, true)}},
        step);
    return true;
}

// The picture is measured as the filter gets it: what comes after, and the filter itself, have
// colored the picture on the screen.
void WhiteBalancePick::setHotSpot(QPointF place, const std::shared_ptr<KXDocument>& document,
    const KXGuard& pick, std::function<void()> whenUsed)
{
    constexpr double reach = 2; // pixels on each side
    const auto picture = document->imageProcessor();
    const auto filter = layer.lock();
    const auto before = filter ? pictureBefore(*picture->snapshot(), filter->id()) : nullptr;
    if (!before)
        return whenUsed();
    const QRectF region(
        std::floor(place.x()) - reach, std::floor(place.y()) - reach, 2 * reach + 1, 2 * reach + 1);
    picture->render({.picture = before,
                        .region = region & QRectF({}, picture->canvasSize()),
                        .appliesCrop = false,
                        .colorSpace = 1,
                        .isClamped = true},
        pick([=, effect = effect](const RenderAnswer& answer) {
            if (answer.image && !balance(effect.lock(), meanColor(*answer.image)))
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
