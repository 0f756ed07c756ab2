#include "batch/bracketsOf.h"

#include "picturefiles/exposures.h"

#include <QFileInfo>

#include <set>

static QString folderOf(const QUrl& url) { return QFileInfo(url.toLocalFile()).path(); }

void sortURLsByExtensionAndTime(QList<QUrl>& urls)
{
    const auto extension = [](const QUrl& url) { return QFileInfo(url.path()).suffix(); };
    std::ranges::stable_sort(urls, [&](const QUrl& a, const QUrl& b) {
        const int place = folderOf(a).compare(folderOf(b));
        const int kind = extension(a).compare(extension(b), Qt::CaseInsensitive);
        return place != 0 ? place < 0 : kind != 0 ? kind < 0 : compareByDatestampWithURL(a, b) < 0;
    });
}

static void sortURLsByExposure(QList<QUrl>& urls)
{
    std::ranges::stable_sort(
        urls, [](const QUrl& a, const QUrl& b) { return compareByExpWithURL(a, b) < 0; });
}

static bool haveDifferentCompensations(const QList<QUrl>& set)
{
    std::set<double> values;
    for (const QUrl& url : set)
        values.insert(biasValue(url));
    return qsizetype(values.size()) == set.size();
}

// A camera that starts again has begun the next set, however soon it was.
static bool belongsTo(const QList<QUrl>& set, const QUrl& next)
{
    const bool isByCompensation = set.size() > 1 && haveDifferentCompensations(set);
    const auto isRepeated
        = [&](const QUrl& url) { return isEqualExposure(url, next, isByCompensation); };
    return folderOf(set.back()) == folderOf(next) && isBracketWithURL(set.back(), next)
        && std::ranges::none_of(set, isRepeated);
}

QList<QList<QUrl>> bracketsOf(QList<QUrl> urls, const QSet<QUrl>& finished, std::stop_token stop)
{
    sortURLsByExtensionAndTime(urls);
    QList<QList<QUrl>> sets, alone;
    for (const QUrl& url : urls) {
        if (stop.stop_requested())
            return {};
        if (finished.contains(url)) {
            alone << QList{url};
            continue;
        }
        if (sets.isEmpty() || !belongsTo(sets.back(), url))
            sets << QList<QUrl>();
        sets.back() << url;
    }
    for (QList<QUrl>& set : sets)
        sortURLsByExposure(set);
    return sets + alone;
}
