#pragma once

#include <QVariantMap>

#include <any>
#include <functional>
#include <memory>

// Makes objects for those who know only what they need, not who does it. Each floor binds its own
// protocols; a later binding wins.
class KXBaseInjectorService {
public:
    template <class P>
    static bool bindProtocol(const QString& protocol,
        std::function<std::shared_ptr<P>(const QVariantMap&)> toImplementationClass)
    {
        bind(protocol, std::move(toImplementationClass));
        return true;
    }

    // P as it was bound. Null when nothing is.
    template <class P>
    static std::shared_ptr<P> makeInstanceByProtocol(
        const QString& protocol, const QVariantMap& withParams = {})
    {
        const std::any bound = binding(protocol);
        const auto* maker
            = std::any_cast<std::function<std::shared_ptr<P>(const QVariantMap&)>>(&bound);
        return maker ? (*maker)(withParams) : nullptr;
    }

    static bool resolveImplementationClassForProtocol(const QString& protocol);

private:
    static void bind(const QString& protocol, std::any maker);
    static std::any binding(const QString& protocol);
};
