#pragma once

#include <QUrl>

#include <optional>

// One photograph of a set that is to be merged.
struct Exposure {
    QUrl url;
    std::optional<double> ev{}; // stops; none while it isn't known
    bool isPlaced = false; // among the others, by what the files say

    QString evText() const; // "EV +1.0", or nothing
    QString title() const; // "harbor (EV +1.0)", or "harbor"
    bool operator==(const Exposure&) const = default;
};
