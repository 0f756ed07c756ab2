#include "effects/LensProfile.h"

#include <QPointF>
#include <QString>

#include <lensfun.h>

#include <map>
#include <mutex>
#include <thread>

struct KnownLens {
    const lfLens* lens = nullptr;
    double cropFactor = 1; // of the camera
};

// Cameras whose lens can't be changed have a mount of their own, which begins with a small letter.
static bool hasFixedLens(const lfCamera& camera) { return QChar(camera.Mount[0]).isLower(); }

static KnownLens search(const lfDatabase& database, const PictureInfo& info)
{
    KnownLens known;
    const QByteArray maker = info.cameraMaker.toUtf8(), model = info.cameraModel.toUtf8(),
                     name = info.lens.toUtf8();
    const lfCamera** cameras = database.FindCamerasExt(maker, model);
    if (!cameras)
        return known;
    const lfCamera& camera = *cameras[0];
    if (!name.isEmpty() || hasFixedLens(camera)) {
        const bool isNamed = !hasFixedLens(camera);
        if (const lfLens** lenses
            = database.FindLenses(&camera, nullptr, isNamed ? name.constData() : nullptr)) {
            known = {lenses[0], camera.CropFactor};
            lf_free(lenses);
        }
    }
    lf_free(cameras);
    return known;
}

// Lenses live as long as the program.
static const lfDatabase& loadedDatabase()
{
    static const lfDatabase* const database = [] {
        auto* loaded = new lfDatabase;
        loaded->Load();
        return loaded;
    }();
    return *database;
}

void LensProfile::loadDatabase()
{
    static const std::jthread loading([] { loadedDatabase(); });
}

static KnownLens knownLens(const PictureInfo& info)
{
    static std::mutex lock;
    static std::map<QString, KnownLens> known;

    if (info.cameraMaker.isEmpty() || info.cameraModel.isEmpty())
        return {};
    const std::lock_guard guard(lock);
    const QString key = QStringList{info.cameraMaker, info.cameraModel, info.lens}.join('\n');
    const auto found = known.find(key);
    return found != known.end() ? found->second : known[key] = search(loadedDatabase(), info);
}

std::shared_ptr<const LensProfile> LensProfile::of(const PictureInfo& info)
{
    const KnownLens known = knownLens(info);
    if (!known.lens || info.focalLength <= 0 || info.size.isEmpty())
        return nullptr;
    return std::shared_ptr<const LensProfile>(new LensProfile(
        known.lens, info.cropFactor > 0 ? info.cropFactor : known.cropFactor, info));
}

LensProfile::LensProfile(const lfLens* lens, double cropFactor, const PictureInfo& info)
    : m_lens(lens)
    , m_cropFactor(cropFactor)
    , m_info(info)
    , m_distortion(modifier(LF_MODIFY_DISTORTION))
    , m_fringes(modifier(LF_MODIFY_TCA))
    , m_vignetting(modifier(LF_MODIFY_VIGNETTING))
{
}

std::shared_ptr<lfModifier> LensProfile::modifier(int what) const
{
    const auto modifier = std::make_shared<lfModifier>(
        m_lens, float(m_cropFactor), m_info.size.width(), m_info.size.height());
    const float fNumber = m_info.fNumber > 0 ? m_info.fNumber : 8;
    const float distance = m_info.focusDistance > 0 ? m_info.focusDistance : 1000;
    const int used = modifier->Initialize(m_lens, LF_PF_F32, float(m_info.focalLength), fNumber,
        distance, 1, m_lens->Type, what, false);
    return used & what ? modifier : nullptr;
}

// A point on the diagonal, in pixels of the picture; the library counts from their centers.
static QPointF onDiagonal(QSize size, double radius)
{
    return {(1 + radius) * size.width() / 2 - 0.5, (1 + radius) * size.height() / 2 - 0.5};
}

static double radiusOnDiagonal(QSize size, QPointF point)
{
    return std::hypot(point.x() + 0.5 - size.width() / 2.0, point.y() + 0.5 - size.height() / 2.0)
        / (std::hypot(size.width(), size.height()) / 2);
}

double LensProfile::distorted(double radius) const
{
    alignas(16) float place[2];
    const QPointF point = onDiagonal(m_info.size, radius);
    if (!m_distortion
        || !m_distortion->ApplyGeometryDistortion(float(point.x()), float(point.y()), 1, 1, place))
        return radius;
    return radiusOnDiagonal(m_info.size, {place[0], place[1]});
}

double LensProfile::fringed(int channel, double radius) const
{
    alignas(16) float places[6];
    const QPointF point = onDiagonal(m_info.size, radius);
    if (!m_fringes->ApplySubpixelDistortion(float(point.x()), float(point.y()), 1, 1, places))
        return radius;
    return radiusOnDiagonal(m_info.size, {places[2 * channel], places[2 * channel + 1]});
}

double LensProfile::brightening(double radius) const
{
    alignas(16) float pixel[4] = {1, 1, 1, 1};
    const QPointF point = onDiagonal(m_info.size, radius);
    if (m_vignetting)
        m_vignetting->ApplyColorModification(pixel, float(point.x()), float(point.y()), 1, 1,
            LF_CR_4(RED, GREEN, BLUE, UNKNOWN), sizeof pixel);
    return pixel[1];
}

bool hasLensProfile(const PictureInfo& info) { return LensProfile::of(info) != nullptr; }
