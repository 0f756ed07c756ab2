#pragma once

#include <QString>

#include <any>
#include <functional>
#include <memory>
#include <typeinfo>

// Classes that are made by their name, as one of their base classes.

QString nameOfClass(const std::type_info& type);

// Name of the product's own version of a class: "KXDocument" gives "KXLyrDocument".
QString properClassName(const QString& name);

bool isClassRegistered(const QString& name); // under any base class

namespace classes {
void add(const QString& name, const std::type_info& base, std::any maker);
std::any maker(const QString& name, const std::type_info& base);
}

// Written beside the class: static const bool registered = registerClass<KXMyPanel, KXPanel>();
template <class T, class Base = T> bool registerClass()
{
    using Maker = std::function<std::shared_ptr<Base>()>;
    classes::add(nameOfClass(typeid(T)), typeid(Base), Maker([] { return std::make_shared<T>(); }));
    return true;
}

// Null for an unknown name.
template <class Base> std::shared_ptr<Base> makeInstanceOfClass(const QString& name)
{
    using Maker = std::function<std::shared_ptr<Base>()>;
    const std::any maker = classes::maker(name, typeid(Base));
    return maker.has_value() ? std::any_cast<const Maker&>(maker)() : nullptr;
}

// The product's own version where one is registered for T, else T.
template <class T> std::shared_ptr<T> newInstance()
{
    auto variant = makeInstanceOfClass<T>(properClassName(nameOfClass(typeid(T))));
    return variant ? variant : std::make_shared<T>();
}
