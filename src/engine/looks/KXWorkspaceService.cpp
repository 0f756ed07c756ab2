#include "looks/KXWorkspaceService.h"

#include "defaults/KXUserDefaults.h"

static constexpr char identifierKey[] = "KXDefaultWorkspaceIdentifier";

QString KXWorkspaceService::defaultWorkspaceIdentifier()
{
    const QString stored = KXUserDefaults::standardUserDefaults().stringForKey(identifierKey);
    return stored.isEmpty() ? "default" : stored;
}

void KXWorkspaceService::saveDefaultWorkspaceByIdentifier(const QString& identifier)
{
    KXUserDefaults::standardUserDefaults().setObject(identifier, identifierKey);
}
