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

    bool isDevelopment = false; // of the layer's own picture: one for each layer, before all others
    bool isPainted = false; // on the picture, with an editor of its own; its mask is no other's
    bool staysOpen = false; // when only one filter is to be open
};

// In the order in which they work on a picture; those beside the row of filters follow at the end.
const std::vector<FilterKind>& filterKinds();
std::span<const FilterKind> defaultFilters(); // the row alone: what a new picture has
const FilterKind* filterKind(const QString& identifier); // null when unknown
const FilterKind& developmentFilter(); // the one that isDevelopment
