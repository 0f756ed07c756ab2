#pragma once

#include <QUrl>

#include <optional>

// One photograph of a set that is to be merged.
struct Exposure {
    QUrl url;
    std::optional<double> ev; // stops; none until the files were looked at

    QString evText() const; // "EV +1.0"
    QString title() const; // "harbor (EV +1.0)"
    bool operator==(const Exposure&) const = default;
};
