#include "effects/CameraProfile.h"

#include "basics/isSmallFile.h"
#include "light/TaggedNumbers.h"
#include "resources/KXSLocalization.h"

#include <QFile>

// The documented entries of a profile. Those for the second lamp follow the first.
enum Tag {
    ColorMatrix = 50721,
    Illuminant = 50778,
    HueSatMapDims = 50937,
    HueSatMapData = 50938,
    ToneCurve = 50940,
    ForwardMatrix = 50964,
    LookTableDims = 50981,
    LookTableData = 50982,
    HueSatMapEncoding = 51107,
    LookTableEncoding = 51108,
    ExposureOffset = 51109,
};

// The colors in which the tables of profiles work: those of ProPhoto RGB, white D50.
constexpr Matrix XYZFromTable{{{0.7976749f, 0.1351917f, 0.0313534f},
    {0.2880402f, 0.7118741f, 0.0000857f}, {0, 0, 0.8252100f}}};

constexpr Matrix XYZFromXYZ50{{{0.9555766f, -0.0230393f, 0.0631636f},
    {-0.0282895f, 1.0099416f, 0.0210077f}, {0.0122982f, -0.0204830f, 1.3299098f}}};

static std::optional<Matrix> matrixOf(const std::vector<float>& numbers)
{
    if (numbers.size() != 9)
        return {};
    Matrix matrix;
    for (int i = 0; i < 9; ++i) {
        if (!std::isfinite(numbers[i]))
            return {};
        matrix.m[i / 3][i % 3] = numbers[i];
    }
    return matrix;
}

// Evenly spaced; the points of a file are not.
static std::vector<float> evenCurve(const std::vector<float>& points)
{
    constexpr int last = 4096;
    const size_t count = points.size() / 2;
    for (size_t i = 0; i < count; ++i)
        if (!(points[2 * i] >= (i ? points[2 * i - 2] : 0)) || !std::isfinite(points[2 * i + 1]))
            return {};
    if (count < 2)
        return {};

    std::vector<float> curve(last + 1);
    size_t next = 1;
    for (int i = 0; i <= last; ++i) {
        const float x = float(i) / last;
        while (next + 1 < count && points[2 * next] < x)
            ++next;
        const float* from = &points[2 * next - 2];
        const float share = clamped((x - from[0]) / std::max(from[2] - from[0], 1e-9f));
        curve[i] = clamped(mix(from[1], from[3], share));
    }
    return curve;
}

Result<CameraProfile> CameraProfile::read(const QString& path)
{
    QFile file(path);
    const bool isOpen = isSmallFile(path, largestFile) && file.open(QIODevice::ReadOnly);
    const auto numbers = isOpen ? TaggedNumbers::read(file.readAll()) : std::nullopt;
    if (!numbers)
        return Failure{localized("The camera profile can't be read.")};

    const TaggedNumbers& entries = *numbers;
    const auto single = [&](int tag) { return entries[tag].empty() ? 0 : entries[tag].front(); };
    CameraProfile profile;
    for (int i = 0; i < 2; ++i) {
        const double kelvin = kelvinOfLamp(int(single(Illuminant + i)));
        if (i == 0 || kelvin > 0)
            profile.m_lamps.push_back({kelvin > 0 ? kelvin : 6500,
                matrixOf(entries[ColorMatrix + i]), matrixOf(entries[ForwardMatrix + i]),
                {entries[HueSatMapDims], entries[HueSatMapData + i],
                    single(HueSatMapEncoding) == 1}});
    }
    profile.m_look
        = {entries[LookTableDims], entries[LookTableData], single(LookTableEncoding) == 1};
    profile.m_toneCurve = evenCurve(entries[ToneCurve]);
    profile.m_exposure = clamped(single(ExposureOffset), -10, 10);
    return profile;
}

double CameraProfile::shareOfSecondLamp(double temperature) const
{
    return m_lamps.size() < 2 ? 0
                              : shareOfSecond({m_lamps[0].kelvin, m_lamps[1].kelvin}, temperature);
}

Matrix CameraProfile::workingFromBalanced(const PictureInfo& picture) const
{
    const Lamp &first = m_lamps.front(), &second = m_lamps.back();
    if (first.XYZFromBalanced && second.XYZFromBalanced)
        return keepingWhite(workingFromXYZ * XYZFromXYZ50
            * mix(*first.XYZFromBalanced, *second.XYZFromBalanced,
                shareOfSecondLamp(picture.temperature)));
    if (!first.sensorFromXYZ || !second.sensorFromXYZ)
        return picture.workingFromCamera;

    const SensorColors colors{
        {*first.sensorFromXYZ, *second.sensorFromXYZ}, {first.kelvin, second.kelvin}};
    const Matrix lit = balanceOf({picture.temperature, picture.tint}).inverted();
    return colors.workingFromBalanced(
        colors.sensorFromXYZAt(picture.temperature) * (XYZFromWorking * (lit * Color{1, 1, 1})));
}

VECTORIZED static void applyMatrix(const Matrix& matrix, Tile& tile)
{
    forEachPixel(tile, [=](Color light) { return matrix * light; });
}

VECTORIZED static void splitHues(const Matrix& tableFromWorking, Tile& tile)
{
    forEachPixel(tile, [=](Color light) {
        const auto seen = [](float x) { return std::max(x, 0.f); };
        const HueColor c = hueColorOf(eachChannel(tableFromWorking * light, seen));
        return Color{c.hue, c.saturation, c.value};
    });
}

VECTORIZED static void joinHues(const Matrix& workingFromTable, Tile& tile)
{
    forEachPixel(tile, [=](Color c) { return workingFromTable * colorOf({c.r, c.g, c.b}); });
}

TileWork CameraProfile::workFor(const PictureInfo& picture) const
{
    Matrix working = workingFromBalanced(picture) * picture.workingFromCamera.inverted();
    for (auto& row : working.m)
        for (float& share : row)
            share *= std::exp2(m_exposure);

    const HueTable table = m_lamps.front().table.mixedWith(
        m_lamps.back().table, float(shareOfSecondLamp(picture.temperature)));
    if (table.isEmpty() && m_look.isEmpty())
        return [working](const Place&, Tile& tile) { applyMatrix(working, tile); };

    const Matrix workingFromTable = keepingWhite(workingFromXYZ * XYZFromXYZ50 * XYZFromTable);
    const Matrix tableFromWorking = workingFromTable.inverted() * working;
    return [=, look = m_look](const Place&, Tile& tile) {
        splitHues(tableFromWorking, tile);
        table.apply(tile);
        look.apply(tile);
        joinHues(workingFromTable, tile);
    };
}

TileWork cameraProfileWork(const QString& path, const PictureInfo& picture)
{
    if (picture.isRaw)
        if (const auto profile = CameraProfile::read(path))
            return profile->workFor(picture);
    return [](const Place&, Tile&) {};
}

std::vector<float> cameraProfileToneCurve(const QString& path)
{
    const auto profile = CameraProfile::read(path);
    return profile ? profile->toneCurve() : std::vector<float>{};
}
