#include "commands/toolCommands.h"
#include "document/KXDocument.h"
#include "hosts/KXSPluginModeManager.h"
#include "notifications/KXNotification.h"
#include "tools/crop/KXCropModeSettings.h"

#include <numbers>

static bool canCrop(KXDocument&, const QVariant&)
{
    return !KXSPluginModeManager::sharedManager().needsSameSize();
}

template <class F> static void changeCrop(KXDocument& document, F change)
{
    KXCropModeSettings* settings = document.appState()->settings<KXCropModeSettings>();
    const auto processor = document.imageProcessor();
    if (!settings->cropDescription || !processor || processor->canvasSize().isEmpty())
        return;
    change(*settings->cropDescription, processor->canvasSize());
    postNotificationName(KXCropDescParamDidChangeNotification, settings);
}

// One side of the frame, moved and enlarged, but never beyond the picture.
static std::pair<double, double> placed(
    double start, double length, double move, double growth, double room)
{
    const double wanted = std::clamp(length + growth, 1.0, room);
    const double place = std::clamp(start + move, 0.0, room - std::min(length, wanted));
    return {place, std::min(wanted, room - place)};
}

static Reaction cropRect(double x, double y, double width, double height)
{
    return [=](KXDocument& document, const QVariant& object) {
        const double step = numberOf(object, 10);
        changeCrop(document, [=](HWNCropDescription& crop, QSizeF canvas) {
            const QRectF rect = crop.cropRect();
            const auto [left, wide]
                = placed(rect.x(), rect.width(), x * step, width * step, canvas.width());
            const auto [bottom, high]
                = placed(rect.y(), rect.height(), y * step, height * step, canvas.height());
            crop.setCropRect({left, bottom, wide, high});
        });
    };
}

static void cropRotate(KXDocument& document, const QVariant& radians)
{
    const double delta = numberOf(radians, 0.8);
    changeCrop(document, [=](HWNCropDescription& crop, QSizeF) {
        // A small turn back may be written as nearly a whole one forwards.
        const double angle = std::remainder(crop.rotation() + delta, 2 * std::numbers::pi);
        crop.setRotation(std::clamp(angle, -std::numbers::pi / 4, std::numbers::pi / 4));
    });
}

static void cropAspectRatio(KXDocument& document, const QVariant& ratio)
{
    changeCrop(document, [=](HWNCropDescription& crop, QSizeF) {
        crop.setAspectRatio(ratio.canConvert<QSizeF>() ? ratio.toSizeF() : KXAspectRatioFreeform);
    });
}

static void resetCropRotate(KXDocument& document, const QVariant&)
{
    changeCrop(document, [](HWNCropDescription& crop, QSizeF) { crop.setRotation(0); });
}

static void resetCropSize(KXDocument& document, const QVariant&)
{
    changeCrop(document, [](HWNCropDescription& crop, QSizeF canvas) {
        crop.setImageSize(canvas);
        crop.setCropRect({{}, canvas});
    });
}

static const bool registered = registerCommands({
    {COMMAND(KXUIIdCrop), .title = "Crop", .keys = {key('c')}, .reaction = chooseTool(KXModeCrop),
        .isPossible = canCrop, .isOn = isMode(KXModeCrop)},
    {COMMAND(KXUIIdCropApply), .reaction = applyTool},
    {COMMAND(KXUIIdCropLeft), .reaction = cropRect(-1, 0, 0, 0)},
    {COMMAND(KXUIIdCropRight), .reaction = cropRect(1, 0, 0, 0)},
    {COMMAND(KXUIIdCropUp), .reaction = cropRect(0, 1, 0, 0)},
    {COMMAND(KXUIIdCropDown), .reaction = cropRect(0, -1, 0, 0)},
    {COMMAND(KXUIIdCropRotate), .reaction = cropRotate},
    {COMMAND(KXUIIdCropAspectRatio), .reaction = cropAspectRatio},
    {COMMAND(KXUIIdResetCropRotate), .reaction = resetCropRotate},
    {COMMAND(KXUIIdAdjustCropSize), .reaction = cropRect(-1, -1, 2, 2)},
    {COMMAND(KXUIIdResetCropSize), .reaction = resetCropSize},
});
