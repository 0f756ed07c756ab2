#include "document/Exposure.h"

#include "files/urls.h"
#include "merging/measuredExposures.h"
#include "picturefiles/exposures.h"
#include "resources/KXSLocalization.h"

#include <QFileInfo>

#include <cmath>

QString Exposure::evText() const
{
    if (!ev)
        return {};
    const double shown = std::round(*ev * 10) / 10 + 0.0; // never "-0.0"
    return localized("EV %1").arg((shown > 0 ? "+" : "") + QString::number(shown, 'f', 1));
}

QString Exposure::title() const
{
    const QString name = QFileInfo(url.fileName()).completeBaseName();
    return ev ? name + " (" + evText() + ')' : name;
}

QList<QUrl> urlsOf(const QList<Exposure>& exposures)
{
    QList<QUrl> urls;
    for (const Exposure& exposure : exposures)
        urls << exposure.url;
    return urls;
}

QList<Exposure> toldExposures(const QList<QUrl>& urls)
{
    const auto [sorted, evs] = sortedByExposure(urls);
    if (evs.isEmpty() || (evs.size() > 1 && std::ranges::max(evs) - std::ranges::min(evs) <= 0.1))
        return {};
    QList<Exposure> exposures;
    for (int i = 0; i < sorted.size(); ++i)
        exposures << Exposure{sorted[i], evs[i], true};
    return exposures;
}

void sortByLight(QList<Exposure>& exposures)
{
    if (std::ranges::all_of(exposures, [](const Exposure& each) { return each.ev.has_value(); }))
        std::ranges::stable_sort(exposures, {}, &Exposure::ev);
}

QList<QUrl> sortedByLight(const QList<QUrl>& urls, std::stop_token stop)
{
    if (urls.size() < 2)
        return urls;
    QList<Exposure> exposures = toldExposures(urls);
    if (exposures.isEmpty()) {
        const auto evs = measuredExposures(pathsArray(urls), stop);
        for (int i = 0; i < urls.size(); ++i)
            exposures << Exposure{urls[i], evs[i]};
        sortByLight(exposures);
    }
    return urlsOf(exposures);
}
