#include "effects/KXLUTMappingEffect.h"

#include "effects/Colorfulness.h"
#include "effects/Effect.h"
#include "effects/SharedFiles.h"
#include "effects/tones.h"
#include "effects/wideMaps.h"

#include <OpenColorIO/OpenColorIO.h>

#include <QScopeGuard>

namespace OCIO = OCIO_NAMESPACE;

constexpr qint64 largestFile = 100 << 20; // bytes; the finest tables in use need half of it

// The library reads "nan" as a number and paints it black.
static bool holdsOnlyNumbers(const OCIO::Lut3DTransform& table)
{
    const unsigned long size = table.getGridSize();
    for (unsigned long i = 0; i < size * size * size; ++i) {
        float r = 0, g = 0, b = 0;
        table.getValue(i / size / size, i / size % size, i % size, r, g, b);
        if (!std::isfinite(r) || !std::isfinite(g) || !std::isfinite(b))
            return false;
    }
    return true;
}

static bool holdsOnlyNumbers(const OCIO::Processor& processor)
{
    const auto steps = processor.createGroupTransform();
    for (int i = 0; i < steps->getNumTransforms(); ++i) {
        const auto table = OCIO_DYNAMIC_POINTER_CAST<OCIO::Lut3DTransform>(steps->getTransform(i));
        if (table && !holdsOnlyNumbers(*table))
            return false;
    }
    return true;
}

static std::shared_ptr<const OCIO::CPUProcessor> readTable(const QString& path)
{
    const QFileInfo info(path);
    if (!info.isFile() || info.size() > largestFile) // a device or pipe may never end
        return nullptr;
    // Else the library would never look at the file again, not even when it has been mended.
    const auto forgetting = qScopeGuard([] { OCIO::ClearAllCaches(); });
    try {
        const OCIO::FileTransformRcPtr file = OCIO::FileTransform::Create();
        file->setSrc(path.toUtf8());
        file->setInterpolation(OCIO::INTERP_TETRAHEDRAL);
        const auto processor = OCIO::Config::CreateRaw()->getProcessor(file);
        if (holdsOnlyNumbers(*processor))
            return processor->getDefaultCPUProcessor();
    } catch (const std::exception&) { // the warning below tells it
    }
    qWarning("This file holds no color table that can be used: %s", qUtf8Printable(path));
    return nullptr;
}

static SharedFiles<OCIO::CPUProcessor>& sharedTables()
{
    static SharedFiles<OCIO::CPUProcessor> tables;
    return tables;
}

static std::shared_ptr<const OCIO::CPUProcessor> tableIn(const QString& path)
{
    return sharedTables().get(path, [&] { return readTable(path); });
}

LookupTable readLookupTable(const QString& path) { return tableIn(path); }

void shareWithCopy(const LookupTable& table, const QString& path)
{
    sharedTables().add(path, std::static_pointer_cast<const OCIO::CPUProcessor>(table));
}

namespace {

struct Mapping {
    std::shared_ptr<const OCIO::CPUProcessor> table;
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
    auto& [red, green, blue] = answers.planes;
    OCIO::PlanarImageDesc pixels(red.data, green.data, blue.data, nullptr, answers.width(),
        answers.height(), OCIO::BIT_DEPTH_F32, sizeof(float), red.step);
    mapping.table->apply(pixels);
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
