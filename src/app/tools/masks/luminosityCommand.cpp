#include "layers/luminosityMask.h"

#include "layers/KXMask.h"
#include "reports/events.h"
#include "resources/KXSLocalization.h"
#include "sheets/KXProgress.h"
#include "tools/masks/maskCommands.h"

// Leaves only what lies below a layer or around it, and the layer itself: what it works on and what
// it makes of that. False where it isn't among them.
static bool leaveUpTo(quint64 layer, std::vector<LayerState::Ref>& layers)
{
    for (size_t place = 0; place < layers.size(); ++place) {
        const auto branch = std::make_shared<LayerState>(*layers[place]);
        if (branch->id != layer && !leaveUpTo(layer, branch->subLayers))
            continue;
        layers.resize(place + 1);
        layers[place] = branch;
        return true;
    }
    return false;
}

static PictureState::Ref pictureUpTo(const KXLayer& layer, const KXImageProcessor& processor)
{
    const auto picture = std::make_shared<PictureState>(*processor.snapshot());
    leaveUpTo(layer.id(), picture->layers);
    return picture;
}

static void createLuminosityMask(KXDocument& document, const QVariant& object)
{
    const auto layer = layerOfMask(document, object);
    const QPointer<QWidget> window = document.appState()->currentWindow;
    KXEditImageScreenAction::luminosityMaskCreation().fire();

    // The sheet ends with the last copy of this function.
    const auto finish = [=, current = document.weak_from_this(),
                            sheet = KXProgress::progressHold(window,
                                "Creating Luminosity Mask...")](const RenderAnswer& answer) {
        if (current.expired() || !layer->owner()) // closed or deleted meanwhile
            return;
        if (!answer.image)
            return KXDialogs::shared().alert(
                {localized("The luminosity mask could not be made."), answer.reason}, window,
                [](KXAlertAnswer) {});
        layer->mask()->finishDrawing();
        if (const auto history = layer->historyManager())
            history->registerHistoryWithActionName("Luminosity Mask: Created");
        layer->applyMask(luminosityMask(*answer.image));
    };
    const auto processor = document.imageProcessor();
    processor->render({.picture = pictureUpTo(*layer, *processor),
                          .appliesCrop = false,
                          .depth = 16,
                          .usesCache = false},
        finish);
}

static const bool registered = registerCommands({
    {COMMAND(KXUIIdMaskCreateLuminosity), .title = "Create Luminosity Mask",
        .reaction = createLuminosityMask, .isPossible = canHaveMask},
});
