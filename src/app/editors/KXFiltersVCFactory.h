#pragma once

#include <QHash>
#include <QStringList>

#include <functional>
#include <memory>

class KXEffectViewController;

// Makes the editor of an effect. One that has an editor of its own binds it here, beside the class:
//
//     static const bool registered
//         = KXFiltersVCFactory::registerFilterVC<KXMyViewController>({"VQRLMyEffect"});
//
// So does a filter that one editor shows as a whole. All other effects are shown as lists of their
// parameters.
class KXFiltersVCFactory {
public:
    using Editor = std::shared_ptr<KXEffectViewController>;

    template <class Controller> static bool registerFilterVC(const QStringList& identifiers)
    {
        for (const QString& identifier : identifiers)
            controllersMap()[identifier] = [] { return std::make_shared<Controller>(); };
        return true;
    }
    static bool hasFilterVCForIdentifier(const QString& identifier); // of its own
    static Editor filterVCForIdentifier(const QString& identifier);

private:
    static QHash<QString, std::function<Editor()>>& controllersMap();
};
