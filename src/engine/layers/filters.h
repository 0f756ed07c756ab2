#pragma once

#include <QStringList>

#include <span>
#include <vector>

// A kind of filter, or of a step inside one.
struct FilterKind {
    QString identifier;
    QString name; // shown
    QStringList effects; // in the order in which they work
    QStringList subLayers{}; // steps of these kinds follow them
    QStringList categories{}; // of the catalogue; none for steps
    QString tooltip{};
    QString picture{}; // of the tooltip
    QString rawName{}; // shown in its place for camera files
    bool hasRawEffects = false; // other forms of its effects work on camera files
    bool startsEnabled = true;
    bool isNeutral = true; // at its defaults; others are switched off in workspaces

    bool isDevelopment = false; // lens and development of the layer's own picture: always the first
    bool isPainted = false; // works where its own tool has painted; mask commands leave it alone
    bool staysOpen = false; // while the panel opens one filter at a time
};

// In the order in which they work on a picture; those that new pictures lack follow at the end.
const std::vector<FilterKind>& filterKinds();
std::span<const FilterKind> defaultFilters(); // the row of filters of a new picture
const FilterKind* filterKind(const QString& identifier); // null when unknown
const FilterKind& developmentFilter(); // lens and development
