#include "classes/classes.h"

#include <cxxabi.h>

#include <cstdlib>
#include <map>
#include <typeindex>

using Makers = std::map<std::pair<QString, std::type_index>, std::any>;

static Makers& makers()
{
    static Makers all;
    return all;
}

QString nameOfClass(const std::type_info& type)
{
    const std::unique_ptr<char, void (*)(void*)> name(
        abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr), std::free);
    return QString::fromLatin1(name.get()).section("::", -1);
}

QString properClassName(const QString& name)
{
    const qsizetype prefix = name.indexOf("KX");
    if (prefix < 0 || name.contains("KXLyr"))
        return name;
    return QString(name).replace(prefix, 2, "KXLyr");
}

bool isClassRegistered(const QString& name)
{
    return std::ranges::any_of(
        makers(), [&](const auto& entry) { return entry.first.first == name; });
}

void classes::add(const QString& name, const std::type_info& base, std::any maker)
{
    makers()[{name, base}] = std::move(maker);
}

std::any classes::maker(const QString& name, const std::type_info& base)
{
    const auto found = makers().find({name, base});
    return found == makers().end() ? std::any() : found->second;
}
