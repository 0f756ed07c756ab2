#include "classes/KXBaseInjectorService.h"

#include <map>

static std::map<QString, std::any>& bindings()
{
    static std::map<QString, std::any> all;
    return all;
}

bool KXBaseInjectorService::resolveImplementationClassForProtocol(const QString& protocol)
{
    return bindings().contains(protocol);
}

void KXBaseInjectorService::bind(const QString& protocol, std::any maker)
{
    bindings()[protocol] = std::move(maker);
}

std::any KXBaseInjectorService::binding(const QString& protocol)
{
    const auto found = bindings().find(protocol);
    return found == bindings().end() ? std::any() : found->second;
}
