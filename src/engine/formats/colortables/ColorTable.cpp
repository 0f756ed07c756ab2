#include "formats/ColorTable.h"

#include <OpenColorIO/OpenColorIO.h>

#include <QFileInfo>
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

static void lookUp(const OCIO::CPUProcessor& table, Tile& tile)
{
    auto& [red, green, blue] = tile.planes;
    OCIO::PlanarImageDesc pixels(red.data, green.data, blue.data, nullptr, tile.width(),
        tile.height(), OCIO::BIT_DEPTH_F32, sizeof(float), red.step);
    table.apply(pixels);
}

static std::shared_ptr<const ColorTable> read(const QString& path)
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
            return std::make_shared<const ColorTable>([table = processor->getDefaultCPUProcessor()](
                                                          Tile& tile) { lookUp(*table, tile); });
    } catch (const std::exception&) { // the warning below tells it
    }
    qWarning("This file holds no color table that can be used: %s", qUtf8Printable(path));
    return nullptr;
}

extern "C" Q_DECL_EXPORT const ColorTableModule content;
const ColorTableModule content{read};
