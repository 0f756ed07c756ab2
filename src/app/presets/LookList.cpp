#include "presets/LookList.h"

#include "defaults/KXUserDefaults.h"
#include "resources/KXBundle.h"
#include "resources/KXSLocalization.h"

KXPresets LookList::looks() const
{
    if (group)
        return group->loadPresets();
    KXPresets looks = KXPresetService::allPresets();
    if (identifier == all)
        return KXPresetService::sortedPresetsByName(looks);
    std::erase_if(looks, [](const auto& look) { return !look->isFavorite(); });
    return looks;
}

// A pack brings its own picture along.
QImage LookList::picture() const
{
    if (!group)
        return {};
    const QString file = "pictures/catg_" + QString(identifier).toLower().replace(' ', '_');
    const QString ofProgram = appBundle().pathForResource(file, "jpg");
    return QImage(ofProgram.isEmpty() ? group->path() + "/icon@2x.png" : ofProgram);
}

std::vector<LookList> LookList::lists()
{
    std::vector<LookList> ofProgram, packs;
    KXPresetService::Group user;
    for (const auto& group : KXPresetService::loadGroups()) {
        const LookList list{
            .identifier = group->identifier(), .name = group->name(), .group = group};
        if (group->identifier() == userGroupIdentifier)
            user = group;
        else
            (group->editable() ? packs : ofProgram).push_back(list);
    }
    std::vector<LookList> lists = std::move(ofProgram);
    lists.insert(lists.end(), packs.rbegin(), packs.rend());
    lists.push_back({all, localized("KXCustKeyAllPresets"), "all_presets"});
    lists.push_back({favorites, localized("Favorite"), "favorite_preset"});
    lists.push_back(
        {userGroupIdentifier, localized("KXCustKeyUserPresets"), "custom_preset", user});
    return lists;
}

std::optional<LookList> LookList::withIdentifier(const QString& identifier)
{
    const std::vector<LookList> known = lists();
    const auto found = std::ranges::find(known, identifier, &LookList::identifier);
    return found == known.end() ? std::nullopt : std::optional(*found);
}

static constexpr char rememberedKey[] = "KXPresetGroupSelectedIdentifierKey";

QString LookList::remembered()
{
    return KXUserDefaults::standardUserDefaults().stringForKey(rememberedKey);
}

void LookList::remember(const QString& identifier)
{
    KXUserDefaults::standardUserDefaults().setObject(identifier, rememberedKey);
}
