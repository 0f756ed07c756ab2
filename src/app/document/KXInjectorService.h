#pragma once

#include "classes/KXBaseInjectorService.h"
#include "classes/classes.h"
#include "document/KXContentProtocol.h"

// Makes the controllers, services and models of a window by what is asked of them. Which class does
// it stands in one table; the classes register themselves by name. What the table doesn't know is
// made by the floors below.
class KXInjectorService : public KXBaseInjectorService {
public:
    template <class P>
    static std::shared_ptr<P> makeInstanceByProtocol(
        const QString& protocol, const QVariantMap& withParams = {})
    {
        for (const QString& name : classesForProtocol(protocol)) {
            if (auto instance = makeInstanceOfClass<P>(name))
                return instance;
        }
        return KXBaseInjectorService::makeInstanceByProtocol<P>(protocol, withParams);
    }

    // The same; what shows a document is given this one.
    template <class P>
    static std::shared_ptr<P> makeInstanceByProtocol(
        const QString& protocol, std::shared_ptr<KXDocument> forMainModel)
    {
        auto instance = makeInstanceByProtocol<P>(protocol);
        if (const auto content = std::dynamic_pointer_cast<KXContentProtocol>(instance))
            content->setMainModel(std::move(forMainModel));
        return instance;
    }

    // Whether there is anything to make.
    static bool resolveImplementationClassForProtocol(const QString& protocol);

private:
    static QStringList classesForProtocol(const QString& protocol); // the first that exists is made
};
