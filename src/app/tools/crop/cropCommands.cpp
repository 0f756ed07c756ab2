#include "commands/toolCommands.h"
#include "document/KXDocument.h"
#include "tools/crop/KXCropModeSettings.h"

#include <numbers>

// All of them mean the picture as it is seen, and do nothing without the tool.
static Reaction changeFrame(void (*change)(CropFrame& frame, const QVariant& object))
{
    return [=](KXDocument& document, const QVariant& object) {
        document.appState()->settings<KXCropModeSettings>()->change(
            [&](CropFrame& frame) { change(frame, object); });
    };
}

template <int x, int y> static void move(CropFrame& frame, const QVariant& pixels)
{
    frame.moveBy(QPointF(x, y) * numberOf(pixels, 10));
}

static void grow(CropFrame& frame, const QVariant& pixels)
{
    const double step = numberOf(pixels, 10);
    frame.setSize(frame.size() + 2 * QSizeF(step, step));
}

static void turn(CropFrame& frame, const QVariant& radians)
{
    // A small turn back may be written as nearly a whole one forwards.
    frame.setAngle(std::remainder(frame.angle() + numberOf(radians, 0.8), 2 * std::numbers::pi));
}

static void useRatio(CropFrame& frame, const QVariant& ratio)
{
    frame.setAspectRatio(ratio.canConvert<QSizeF>() ? ratio.toSizeF() : KXAspectRatioFreeform);
}

static const bool registered = registerCommands({
    {COMMAND(KXUIIdCropApply), .reaction = applyTool},
    {COMMAND(KXUIIdCropLeft), .reaction = changeFrame(move<-1, 0>)},
    {COMMAND(KXUIIdCropRight), .reaction = changeFrame(move<1, 0>)},
    {COMMAND(KXUIIdCropUp), .reaction = changeFrame(move<0, 1>)},
    {COMMAND(KXUIIdCropDown), .reaction = changeFrame(move<0, -1>)},
    {COMMAND(KXUIIdCropRotate), .reaction = changeFrame(turn)},
    {COMMAND(KXUIIdCropAspectRatio), .reaction = changeFrame(useRatio)},
    {COMMAND(KXUIIdResetCropRotate),
        .reaction = changeFrame([](CropFrame& frame, const QVariant&) { frame.setAngle(0); })},
    {COMMAND(KXUIIdAdjustCropSize), .reaction = changeFrame(grow)},
    {COMMAND(KXUIIdResetCropSize),
        .reaction = changeFrame([](CropFrame& frame, const QVariant&) { frame.setWholeSize(); })},
});
