#include "picturefiles/exposures.h"

#include "picturefiles/Shot.h"
#include "time/threads.h"

#include <cmath>
#include <numeric>
#include <set>

static constexpr double smallestStep = 0.25; // stops; no camera brackets in finer ones
static constexpr double longestPause = 5; // seconds between two shots of a bracketed set

static Shot shotOf(const QUrl& url) { return Shot::ofFile(url.toLocalFile()); }

// Stops of light. Comparable only between photographs that tell the same things of themselves.
static std::optional<double> lightOf(const Shot& shot)
{
    if (shot.seconds <= 0)
        return {};
    return std::log2(shot.seconds) + (shot.isoSpeed > 0 ? std::log2(shot.isoSpeed) : 0)
        - (shot.fNumber > 0 ? 2 * std::log2(shot.fNumber) : 0);
}

// A lens without contacts tells no aperture, but then in none of the files.
static std::optional<double> stopsBetween(const Shot& from, const Shot& to)
{
    const auto first = lightOf(from), second = lightOf(to);
    const bool isSameScale
        = (from.isoSpeed > 0) == (to.isoSpeed > 0) && (from.fNumber > 0) == (to.fNumber > 0);
    if (!first || !second || !isSameScale)
        return {};
    return *second - *first;
}

std::optional<double> lightValueOfFile(const QString& path)
{
    const Shot shot = Shot::ofFile(path);
    if (shot.seconds <= 0 || shot.isoSpeed <= 0 || shot.fNumber <= 0)
        return {};
    return std::log2(100.) - *lightOf(shot);
}

static std::vector<Shot> shotsOf(const QStringList& paths)
{
    std::vector<Shot> shots;
    for (const QString& path : paths)
        shots.push_back(Shot::ofFile(path));
    return shots;
}

static std::vector<double> exposuresByLight(const std::vector<Shot>& shots)
{
    std::vector<double> exposures;
    for (const Shot& shot : shots)
        if (const auto stops = stopsBetween(shots[(shots.size() - 1) / 2], shot))
            exposures.push_back(*stops);
    return exposures.size() == shots.size() ? exposures : std::vector<double>();
}

// Empty unless the photographer, or the camera for him, set another compensation for each shot.
static std::vector<double> exposuresByBias(const std::vector<Shot>& shots)
{
    std::vector<double> exposures;
    for (const Shot& shot : shots)
        if (shot.bias)
            exposures.push_back(*shot.bias);
    const std::set<double> different(exposures.begin(), exposures.end());
    return different.size() == shots.size() ? exposures : std::vector<double>();
}

std::vector<double> exposuresOfFiles(const QStringList& paths)
{
    return exposuresByLight(shotsOf(paths));
}

std::pair<QList<QUrl>, QList<double>> sortedByExposure(const QList<QUrl>& urls)
{
    std::vector<Shot> shots;
    for (const QUrl& url : urls)
        shots.push_back(shotOf(url));
    std::vector<double> exposures = exposuresByBias(shots);
    const bool isByLight = exposures.empty();
    if (isByLight)
        exposures = exposuresByLight(shots);

    std::vector<size_t> order(exposures.size());
    std::iota(order.begin(), order.end(), 0);
    std::stable_sort(order.begin(), order.end(),
        [&](size_t a, size_t b) { return exposures[a] < exposures[b]; });
    const double middle
        = isByLight && !order.empty() ? exposures[order[(order.size() - 1) / 2]] : 0;
    std::pair<QList<QUrl>, QList<double>> sorted;
    for (const size_t index : order) {
        sorted.first.append(urls[index]);
        sorted.second.append(exposures[index] - middle);
    }
    return sorted;
}

void sortUrlsByEvsWithCompletion(const QList<QUrl>& urls, SortedByExposure completion)
{
    performBackgroundBlock([=] { return sortedByExposure(urls); },
        [=](const std::pair<QList<QUrl>, QList<double>>& sorted) {
            completion(sorted.first, sorted.second);
        });
}

static bool isTakenInOneGo(const Shot& shot, const Shot& other)
{
    if (!shot.taken.isValid() || !other.taken.isValid())
        return false;
    const double seconds = std::abs(shot.taken.msecsTo(other.taken)) / 1000.;
    // After a long exposure the camera may take a dark one of the same length.
    return seconds <= longestPause + 2 * std::max({0., shot.seconds, other.seconds});
}

bool isBracketWithURL(const QUrl& url, const QUrl& other)
{
    if (url == other)
        return true;
    const Shot first = shotOf(url), second = shotOf(other);
    return first.camera == second.camera && first.format == second.format
        && first.size == second.size && first.orientation == second.orientation
        && isTakenInOneGo(first, second);
}

bool isEqualExposure(const QUrl& url, const QUrl& other, bool isEVsCorrect)
{
    if (isEVsCorrect)
        return biasValue(url) == biasValue(other);
    const auto stops = stopsBetween(shotOf(url), shotOf(other));
    return !stops || std::abs(*stops) < smallestStep;
}

double biasValue(const QUrl& url) { return shotOf(url).bias.value_or(0); }

template <class T> static int compare(const T& a, const T& b) { return a < b ? -1 : b < a; }

int compareByDatestampWithURL(const QUrl& url, const QUrl& other)
{
    const auto time
        = [](const Shot& shot) { return shot.taken.isValid() ? shot.taken : shot.changed; };
    return compare(time(shotOf(url)), time(shotOf(other)));
}

int compareByExpWithURL(const QUrl& url, const QUrl& other)
{
    const auto exposure = [](const Shot& shot) {
        const std::optional<double> light = lightOf(shot);
        // Hundredths: the same light may be reached by different numbers.
        return std::pair(
            light ? std::optional(std::lround(*light * 100)) : std::nullopt, shot.bias);
    };
    return compare(exposure(shotOf(url)), exposure(shotOf(other)));
}

void clearMetadataCache() { Shot::forgetFiles(); }
