#pragma once

#include <QStringList>

#include <span>
#include <vector>

inline constexpr char developIdentifier[] = "DevelopAdjustmentLayer";
inline constexpr char developToneIdentifier[] = "DevelopToneAdjustmentSubLayer"; // a step of it
inline constexpr char dodgeAndBurnGroupIdentifier[] = "DodgeBurnGroupAdjustmentSubLayer";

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
    bool startsEnabled = true;
    bool isNeutral = true; // at its defaults; others are switched off in workspaces
};

// In the order in which they work on a picture; those beside the row of filters follow at the end.
const std::vector<FilterKind>& filterKinds();
std::span<const FilterKind> defaultFilters(); // that row: what a new picture has
const FilterKind* filterKind(const QString& identifier); // null when unknown
