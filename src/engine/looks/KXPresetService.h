#pragma once

#include "looks/KXPresetGroup.h"
#include "notifications/Notice.h"

#include <QUrl>

// A look was stored, or deleted. It is the object, too. Of looks that come together only one is
// told.
inline constexpr Notice<std::shared_ptr<KXPreset>> kKXAddPresetNotification{
    "kKXAddPresetNotification"};
inline constexpr Notice<std::shared_ptr<KXPreset>> kKXRemovePresetNotification{
    "kKXRemovePresetNotification"};

// The store of looks. Any thread; notifications come on the main thread. There is one object for
// each look and group for the whole run. A failure leaves everything as it was.
class KXPresetService {
public:
    using Preset = std::shared_ptr<KXPreset>;
    using Group = std::shared_ptr<KXPresetGroup>;

    static KXPresetGroups loadGroups(); // packs, the newest first; the program's; the user's
    static KXPresets allPresets();
    static KXPresets loadPresetsFromGroupIdentifier(const QString& identifier);
    static Preset extractPresetWithUUID(const QString& uuid); // or null

    static KXPresets sortedPresetsByName(KXPresets presets);
    static KXPresets sortedPresetsByDefault(KXPresets presets); // as in the store

    static bool isPresetNameAlreadyTaken(const QString& name); // among the user's

    // A look dictionary with "kKXPresetIdentifierKey", and the strength with which it is applied.
    static Result<Preset> createPresetWithDic(const QVariantMap& dictionary, double amount = 1);
    static Result<> updatePreset(const Preset& preset); // stores its layers and amount
    static Result<> updatePreset(const Preset& preset, const QString& withNewName);
    static void setFavorite(bool isFavorite, const QString& forPresetUUID);
    static Result<> deletePreset(const Preset& preset);
    static Result<> deleteGroup(const Group& group); // a pack

    // From outside, also of Lyrafen 2017. What can't be read stops nothing. A look whose name is
    // taken gets a number; a pack is added to its earlier version.
    static FailedLooks importPresetsWithPaths(const QStringList& paths);
    static Result<FailedLooks> addPresetPackWithContentOfURL(const QUrl& url);

    static void showFolder(); // of the user's looks
    static void showInFinderPreset(const Preset& preset);

    // For a host program: a list of groups with "GroupName" and "Presets", each with "Name" and
    // "UUID".
    static bool storePresetsInfoToPath(const QString& path);
};
