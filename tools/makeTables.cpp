// Writes the color tables that come with the program, from the looks of the same names:
//
//   makeTables Looks.json FOLDER
//
// A table knows nothing but the color of a pixel, so it takes those filters of a look that ask for
// no more.

#include "layers/KXIPEffectsProvider.h"
#include "layers/KXImageEffect.h"

#include <QDir>
#include <QFile>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QSaveFile>

static const QStringList looks{
    "Warm Film", "Teal and Orange", "Faded", "Cross Process", "Golden Hour", "Blue Hour"};
static const QStringList colorFilters{"HDRBasic", "WhiteBalance", "Color", "ColorRanges",
    "BlackWhite", "Curves", "ColorBalance", "SplitToning", "PhotoFilter"}; // as they follow

static constexpr int steps = 33; // in each direction

// Every color of the table once, red changing first.
static Tile allColors()
{
    Tile tile(QRect(0, 0, steps, steps * steps));
    for (int y = 0; y < steps * steps; ++y)
        for (int x = 0; x < steps; ++x) {
            const float sRGB[] = {float(x), float(y % steps), float(y / steps)};
            for (int channel = 0; channel < 3; ++channel)
                tile.row(channel, y)[x] = sRGB[channel] / (steps - 1);
        }
    return tile;
}

static void setValue(KXEffectParameter& parameter, const QJsonValue& value)
{
    if (!value.isArray())
        return parameter.setValue(parameter.valueOfSlider(value.toDouble()));
    QVariantList curve{0.5};
    for (const QJsonValue& point : value.toArray())
        curve << point[0].toDouble() << point[1].toDouble();
    parameter.setOptionalData(curve, DataType::ToneCurve);
}

static void apply(const EffectState& effect, Tile& tile)
{
    const EffectKind& kind = *effect.kind;
    if (kind.readsMap || kind.isNeutral(effect.values))
        return;
    convert(tile, TileColors::Encoded, kind.colors);
    if (kind.prepare)
        kind.prepare(effect.values, {PictureInfo(), {}, {}, {}})({}, tile);
    else
        kind.apply(effect.values, {}, tile);
    convert(tile, kind.colors, TileColors::Encoded);
}

static void applyFilter(const QString& name, const QJsonObject& values, Tile& tile)
{
    const auto filter
        = KXIPEffectsProvider::sharedEffectsProvider()->makeAdjustmentLayerWithIdentifier(
            name + "AdjustmentLayer", nullptr);
    for (const auto& effect : filter->effects()) {
        for (const auto& parameter : effect->parameters())
            if (const auto value = values.find(parameter->identifier()); value != values.end())
                setValue(*parameter, *value);
        apply(*effect->state(), tile);
    }
}

static QByteArray tableOf(const QString& name, const QJsonObject& filters)
{
    Tile tile = allColors();
    forEachPixel(tile, [](Color sRGB) { return encoded(workingFromSRGB * decoded(sRGB)); });
    for (const QString& filter : colorFilters)
        if (filters.contains(filter))
            applyFilter(filter, filters[filter].toObject(), tile);
    forEachPixel(tile, [](Color value) { return encoded(sRGBFromWorking * decoded(value)); });

    QByteArray table = "TITLE \"" + name.toUtf8() + "\"\nLUT_3D_SIZE " + QByteArray::number(steps);
    for (int y = 0; y < tile.height(); ++y)
        for (int x = 0; x < steps; ++x)
            for (int channel = 0; channel < 3; ++channel)
                table += (channel ? ' ' : '\n')
                    + QByteArray::number(clamped(tile.row(channel, y)[x]), 'f', 5);
    return table + '\n';
}

static bool write(const QString& path, const QByteArray& content)
{
    QSaveFile file(path);
    return file.open(QFile::WriteOnly) && file.write(content) == content.size() && file.flush()
        && file.commit();
}

int main(int argc, char** argv)
{
    QFile file(argc == 3 ? argv[1] : "");
    const QDir folder(argc == 3 ? argv[2] : "");
    if (!file.open(QFile::ReadOnly) || !folder.mkpath("."))
        return 1;
    int written = 0;
    for (const QJsonValue& group : QJsonDocument::fromJson(file.readAll()).array())
        for (const QJsonValue& look : group["looks"].toArray()) {
            const QString name = look["name"].toString();
            if (looks.contains(name))
                written += write(
                    folder.filePath(name + ".cube"), tableOf(name, look["filters"].toObject()));
        }
    return written == looks.size() ? 0 : 1;
}
