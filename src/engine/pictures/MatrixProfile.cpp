#include "pictures/MatrixProfile.h"

VECTORIZED static void toWorkingColors(Tile& tile, PowerCurve curve, Matrix toWorking)
{
    forEachPixel(tile, [=](Color value) {
        return exactlyEncoded(
            toWorking * eachChannel(value, [=](float v) { return curve.light(v); }));
    });
}

VECTORIZED static void fromWorkingColors(Tile& tile, PowerCurve curve, Matrix fromWorking)
{
    forEachPixel(tile, [=](Color value) {
        return eachChannel(
            fromWorking * exactlyDecoded(value), [=](float v) { return curve.value(v); });
    });
}

VECTORIZED static void toWorkingColors(
    Tile& tile, const std::array<TableCurve, 3>& curves, Matrix toWorking)
{
    forEachPixel(tile, [&curves, toWorking](Color value) {
        return exactlyEncoded(toWorking
            * Color{curves[0].light(value.r), curves[1].light(value.g), curves[2].light(value.b)});
    });
}

VECTORIZED static void fromWorkingColors(
    Tile& tile, const std::array<TableCurve, 3>& curves, Matrix fromWorking)
{
    forEachPixel(tile, [&curves, fromWorking](Color value) {
        const Color light = fromWorking * exactlyDecoded(value);
        return Color{curves[0].value(light.r), curves[1].value(light.g), curves[2].value(light.b)};
    });
}

void MatrixProfile::toWorking(Tile& tile) const
{
    if (this != working().get())
        std::visit([&](const auto& curve) { toWorkingColors(tile, curve, m_toWorking); }, m_curves);
}

void MatrixProfile::fromWorking(Tile& tile) const
{
    if (this != working().get())
        std::visit(
            [&](const auto& curve) { fromWorkingColors(tile, curve, m_fromWorking); }, m_curves);
}

// From light of its primaries to the colors by which profiles are connected.
static std::optional<Matrix> readPrimaries(cmsHPROFILE profile)
{
    Matrix matrix;
    const cmsTagSignature tags[3]
        = {cmsSigRedColorantTag, cmsSigGreenColorantTag, cmsSigBlueColorantTag};
    for (int channel = 0; channel < 3; ++channel) {
        const auto* color = static_cast<const cmsCIEXYZ*>(cmsReadTag(profile, tags[channel]));
        if (!color)
            return {};
        matrix.m[0][channel] = float(color->X);
        matrix.m[1][channel] = float(color->Y);
        matrix.m[2][channel] = float(color->Z);
    }
    return matrix;
}

static bool isFinite(const Matrix& matrix)
{
    return std::all_of(
        &matrix.m[0][0], &matrix.m[0][0] + 9, [](float number) { return std::abs(number) < 100; });
}

static std::vector<cmsToneCurve*> readCurves(cmsHPROFILE profile)
{
    std::vector<cmsToneCurve*> curves;
    for (const cmsTagSignature tag : {cmsSigRedTRCTag, cmsSigGreenTRCTag, cmsSigBlueTRCTag})
        if (auto* curve = static_cast<cmsToneCurve*>(cmsReadTag(profile, tag)))
            curves.push_back(curve);
    return curves;
}

// A pure power rises without limit from black, where rounding then shows as color. So the curve
// begins with a straight toe, which no picture can tell from the power.
static PowerCurve curveOfGamma(double gamma)
{
    constexpr float toeEnd = 1 / 256.f;
    const float power = clamped(float(gamma), 1, 10);
    return {.power = power, .toeEnd = toeEnd, .toeSlope = std::pow(toeEnd, power - 1)};
}

// Tables of 16 bits stray a little in the shadows.
static bool describes(const PowerCurve& power, const std::vector<cmsToneCurve*>& curves)
{
    for (float value = 0; value <= 1; value += 1 / 256.f)
        for (const cmsToneCurve* curve : curves) {
            const float light = std::max(cmsEvalToneCurveFloat(curve, value), 0.f);
            const float expected = power.light(value);
            if (!(std::abs(light - expected) < 1e-5f
                    || std::abs(std::sqrt(light) - std::sqrt(expected)) < 1e-3f))
                return false;
        }
    return true;
}

std::shared_ptr<const MatrixProfile> MatrixProfile::fromProfile(
    cmsHPROFILE profile, const QByteArray& icc)
{
    static const Matrix connectionFromWorking = *readPrimaries(makeProfile(0).get());
    const std::optional<Matrix> primaries = readPrimaries(profile);
    const std::vector<cmsToneCurve*> curves = readCurves(profile);
    if (!primaries || curves.size() != 3)
        return {};

    auto result = std::make_shared<MatrixProfile>();
    result->m_name = nameOfProfile(profile);
    result->m_icc = icc;
    result->m_toWorking = connectionFromWorking.inverted() * *primaries;
    result->m_fromWorking = result->m_toWorking.inverted();
    if (!isFinite(result->m_toWorking) || !isFinite(result->m_fromWorking))
        return {};

    for (const PowerCurve& power : {curveOfSRGB, curveOfGamma(cmsEstimateGamma(curves[0], 1))})
        if (describes(power, curves)) {
            result->m_curves = power;
            return result;
        }

    auto& tables = result->m_curves.emplace<1>();
    for (int channel = 0; channel < 3; ++channel) {
        const auto table = TableCurve::fromFunction(
            [&](float value) { return cmsEvalToneCurveFloat(curves[channel], value); });
        if (!table)
            return {};
        tables[channel] = *table;
    }
    return result;
}

std::optional<Matrix> MatrixProfile::workingFromLight() const
{
    const auto* curve = std::get_if<PowerCurve>(&m_curves);
    return curve && std::abs(curve->power - 1) < 0.001f ? std::optional(m_toWorking) : std::nullopt;
}

bool MatrixProfile::isLike(const MatrixProfile& other) const
{
    const auto* curve = std::get_if<PowerCurve>(&m_curves);
    const auto* otherCurve = std::get_if<PowerCurve>(&other.m_curves);
    return curve && otherCurve && std::abs(curve->power - otherCurve->power) < 0.001f
        && curve->toeEnd == otherCurve->toeEnd
        && std::equal(&m_toWorking.m[0][0], &m_toWorking.m[0][0] + 9, &other.m_toWorking.m[0][0],
            [](float a, float b) { return std::abs(a - b) < 0.001f; });
}
