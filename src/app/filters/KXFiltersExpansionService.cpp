#include "filters/KXFiltersExpansionService.h"

#include "defaults/KXSharedPropertyList.h"
#include "files/KXFileManager.h"
#include "resources/KXBundle.h"
#include "time/KXDelayedCall.h"

#include <QFileInfo>

static QString path() { return KXFileManager::containerDirectory() + "/FiltersExpandedStates"; }

static void keep(const QVariantMap& changes)
{
    if (const auto kept = KXSharedPropertyList(path()).merge(changes); !kept)
        qWarning("%ls", qUtf16Printable(kept.error().text));
}

static QVariantMap statesAtStart()
{
    if (!QFileInfo::exists(path()))
        keep(resourcesBundle().dictionaryFromPlistNamed("FiltersExpandedStates"));
    QVariantMap states = KXSharedPropertyList(path()).read().value_or(QVariantMap());
    states.removeIf([](const auto& entry) { return entry.value().toBool(); });
    return states;
}

static QVariantMap& states()
{
    static QVariantMap states = statesAtStart();
    return states;
}

std::optional<bool> KXFiltersExpansionService::isExpandedForIdentifier(const QString& identifier)
{
    const QVariant state = states().value(identifier);
    return state.isValid() ? std::optional(state.toBool()) : std::nullopt;
}

void KXFiltersExpansionService::setExpanded(bool isExpanded, const QString& forIdentifier)
{
    static QVariantMap changes; // of this turn: opening all filters is one change of the file
    if (forIdentifier.isEmpty())
        return;
    if (changes.isEmpty())
        callLater(0, [] { keep(std::exchange(changes, {})); });
    changes[forIdentifier] = states()[forIdentifier] = isExpanded;
}
