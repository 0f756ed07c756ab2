#pragma once

#include <QList>
#include <QUrl>

#include <optional>
#include <stop_token>

// One photograph of a set that is to be merged.
struct Exposure {
    QUrl url;
    std::optional<double> ev{}; // stops; none while it isn't known
    bool isPlaced = false; // among the others, by what the files say

    QString evText() const; // "EV +1.0", or nothing
    QString title() const; // "harbor (EV +1.0)", or "harbor"
    bool operator==(const Exposure&) const = default;
};

QList<QUrl> urlsOf(const QList<Exposure>& exposures);

// Darkest first, by what the files say of their light. Empty where that isn't enough: some say
// nothing, and files that were developed from one photograph all tell its exposure. (any thread)
QList<Exposure> toldExposures(const QList<QUrl>& urls);

void sortByLight(QList<Exposure>& exposures); // darkest first, if all are known

// Darkest first, by their pixels where the files don't tell it. They stay as they came where these
// don't either. (any thread; may take seconds)
QList<QUrl> sortedByLight(const QList<QUrl>& urls, std::stop_token stop = {});
