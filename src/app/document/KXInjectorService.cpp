#include "document/KXInjectorService.h"

#include <QHash>

namespace {

struct Implementation {
    QString className;
    bool hasVariant = true; // the product's own version of the class goes first
};

const QHash<QString, Implementation> implementations{
    // The window
    {"KXTopbarProtocol", {"KXTopbarViewController"}},
    {"KXOptionSegmentProtocol", {"KXOptionSegmentViewController"}},
    {"KXToolbarProtocol", {"KXToolbarViewController", false}},
    {"KXPreviewProtocol", {"KXPreviewViewController", false}},
    {"KXPresetViewProtocol", {"KXPresetViewController", false}},
    {"KXNavigationToolProtocol", {"KXNavigationToolViewController", false}},
    {"KXEffectSelectionProtocol", {"KXEffectSelectionController", false}},
    {"KXTouchBarProtocol", {"KXTouchBarController", false}},
    {"KXImageInfoProtocol", {"KXInfoViewController"}},
    {"KXOpenImageControllerProtocol", {"KXOpenImageController"}},
    {"KXAdjustSavePresetProtocol", {"KXSaveAsPresetViewController"}},
    {"KXOnboardingViewControllerProtocol", {"KXOnboardTourViewController", false}},

    // The panels at its right
    {"KXToolbarHeaderProtocol", {"KXAdjustHeaderViewController"}},
    {"KXHistogramProtocol", {"KXHistogramViewController", false}},
    {"KXLayerListProtocol", {"KXLayerListViewController"}},
    {"KXAdjustListProtocol", {"KXAdjustListViewController"}},
    {"KXLayersListHeaderProtocol", {"KXLayersListHeaderController", false}},
    {"KXWorkspaceSelectionProtocol", {"KXWorkspaceSelectionController"}},
    {"KXAdjustListHeaderProtocol", {"KXAdjustListHeaderController"}},
    {"KXHeaderToolsProtocol", {"KXHeaderToolsController"}},
};

} // namespace

bool KXInjectorService::resolveImplementationClassForProtocol(const QString& protocol)
{
    return std::ranges::any_of(classesForProtocol(protocol), isClassRegistered)
        || KXBaseInjectorService::resolveImplementationClassForProtocol(protocol);
}

QStringList KXInjectorService::classesForProtocol(const QString& protocol)
{
    const auto found = implementations.find(protocol);
    if (found == implementations.end())
        return {};
    if (!found->hasVariant)
        return {found->className};
    return {properClassName(found->className), found->className};
}
