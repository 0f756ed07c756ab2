#include "editors/KXFiltersVCFactory.h"

#include "editors/KXEffectViewController.h"

QHash<QString, std::function<KXFiltersVCFactory::Editor()>>& KXFiltersVCFactory::controllersMap()
{
    static QHash<QString, std::function<Editor()>> map;
    return map;
}

bool KXFiltersVCFactory::hasFilterVCForIdentifier(const QString& identifier)
{
    return controllersMap().contains(identifier);
}

KXFiltersVCFactory::Editor KXFiltersVCFactory::filterVCForIdentifier(const QString& identifier)
{
    const auto make = controllersMap().value(identifier);
    return make ? make() : std::make_shared<KXEffectViewController>();
}
