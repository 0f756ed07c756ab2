#pragma once

#include "looks/KXPresetService.h"

#include <QImage>

#include <optional>

// Looks that the strip shows together: a group of the store, or all, the favorites, those of the
// user.
struct LookList {
    QString identifier; // as the program remembers the chosen one
    QString name{}; // shown
    const char* pictogram = "preset_icon"; // where there is no picture
    KXPresetService::Group group{}; // null for the others

    KXPresets looks() const;
    QImage picture() const; // of the group; null without one

    static constexpr char all[] = "/all"; // no folder of a group is called like that
    static constexpr char favorites[] = "/favorites";
    static constexpr char more[] = "/more"; // has no looks but a link to some

    static std::vector<LookList> lists(); // in the order of the picker
    static std::optional<LookList> withIdentifier(const QString& identifier);

    static QString remembered(); // the identifier of the one that the strip shows, now or next time
    static void remember(const QString& identifier);
};
