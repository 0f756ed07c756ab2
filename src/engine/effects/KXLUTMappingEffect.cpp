#include "effects/KXLUTMappingEffect.h"

#include "effects/Colorfulness.h"
#include "effects/Effect.h"
#include "effects/SharedFiles.h"
#include "effects/tones.h"
#include "effects/wideMaps.h"
#include "formats/ColorTable.h"
#include "resources/modules.h"

static std::shared_ptr<const ColorTable> readTable(const QString& path)
{
    static const auto* module
        = static_cast<const ColorTableModule*>(contentOfModule("colortables"));
    return module ? module->read(path) : nullptr;
}

static SharedFiles<ColorTable>& sharedTables()
{
    static SharedFiles<ColorTable> tables;
    return tables;
}

static std::shared_ptr<const ColorTable> tableIn(const QString& path)
{
    return sharedTables().get(path, [&] { return readTable(path); });
}

LookupTable readLookupTable(const QString& path) { return tableIn(path); }

void shareWithCopy(const LookupTable& table, const QString& path)
{
    sharedTables().add(path, std::static_pointer_cast<const ColorTable>(table));
}

namespace {

struct Mapping {
    std::shared_ptr<const ColorTable> table;
    float amount = 0;
    float scale = 1; // below 1, what the table does to middle tones is spread over all tones
};

}

static Color askedFor(Color sRGB, float scale)
{
    return eachChannel(sRGB, [=](float x) { return 0.5f + (clamped(x) - 0.5f) * scale; });
}

// Fills the second tile with the colors to look up in the table.
VECTORIZED static void ask(Tile& tile, Tile& asked, float scale)
{
    forEachPixel(tile, [](Color value) { return encoded(sRGBFromWorking * decoded(value)); });
    asked = tile.clone();
    forEachPixel(asked, [=](Color value) { return askedFor(value, scale); });
}

VECTORIZED static void answer(Tile& tile, const Tile& answers, float scale, float amount)
{
    // Damaged tables may hold what is no number.
    const auto change = [](float asked, float answered) {
        return std::abs(answered) < 100 ? answered - asked : 0;
    };
    forEachPixelWith(tile, answers, [=](Color value, Color answered) {
        const Color asked = askedFor(value, scale);
        const Color mapped = askedFor(value, 1)
            + Color{change(asked.r, answered.r), change(asked.g, answered.g),
                change(asked.b, answered.b)};
        return encoded(workingFromSRGB * decoded(mix(value, mapped, amount)));
    });
}

VECTORIZED static void changeColors(Tile& tile, Colorfulness colorfulness)
{
    forEachOKLab(tile, colorfulness);
}

static void map(Tile& tile, const Mapping& mapping)
{
    Tile answers;
    ask(tile, answers, mapping.scale);
    (*mapping.table)(answers);
    answer(tile, answers, mapping.scale, mapping.amount);
}

static TileWork prepareMapping(const EffectValues& values, const EffectInput&)
{
    const Mapping mapping{tableIn(values.file("Texture")), float(values["Amount"] / 100),
        float(100 / values["Zoom"])};
    if (!mapping.table)
        return [](const Place&, Tile&) {};
    const float contrast = values["Contrast"] / 100, saturation = values["Saturation"] / 100;
    return [=](const Place&, Tile& tile) {
        map(tile, mapping);
        changeContrast(tile, contrast);
        if (saturation == 0)
            return;
        convert(tile, TileColors::Encoded, TileColors::Perceptual);
        changeColors(tile, Colorfulness(saturation, 0));
        convert(tile, TileColors::Perceptual, TileColors::Encoded);
    };
}

static const bool registered = registerEffect({
    .identifier = "VQRLLUTMappingEffect",
    .parameters = {data("Texture", DataType::NamedFile), slider("Amount", 100),
        range("Zoom", 100, 300, 100), balance("Contrast"), balance("Saturation")},
    .isNeutral =
        [](const EffectValues& values) {
            return values["Amount"] == 0 || values.file("Texture").isEmpty();
        },
    .prepare = prepareMapping,
});
