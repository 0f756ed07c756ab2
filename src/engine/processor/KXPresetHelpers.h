#pragma once

#include "looks/KXPresetService.h"
#include "processor/KXImageProcessor.h"

// Makes looks of layers, and gives layers their looks.
class KXPresetHelpers {
public:
    using Preset = KXPresetService::Preset;
    using Layer = KXImageProcessor::Layer;
    using Processor = KXImageProcessor::Processor;

    // From then on the layer has this look. Options as in KXLayer::serializeWithOptions.
    static Result<> createPresetWithName(
        const QString& name, const Layer& layer, const QVariantMap& options = {});

    // Keeps the filters of the layer in place of those that the look had.
    static Result<> updatePreset(const Preset& preset, const Layer& withLayer);

    // Gives the active layer a look with its amount, as one step of the history.
    static void installLayersCreatedWithPreset(
        const Preset& preset, const Processor& withImageProcessor);
    // The same without a history, for pictures that nobody edits. Any thread.
    static void installBatchLayersCreatedWithPreset(const Preset& preset, const Layer& onLayer);
};
