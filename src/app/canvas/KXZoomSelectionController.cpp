#include "canvas/KXZoomSelectionController.h"

#include "canvas/zoomPercent.h"
#include "commands/KXUIReaction.h"
#include "commands/KXUserInterfaceService.h"
#include "document/KXDocument.h"
#include "menus/styles.h"
#include "resources/KXSLocalization.h"

static constexpr struct {
    KXUIMark mark;
    int percent;
} zooms[] = {
    {KXUIIdZoom25, 25},
    {KXUIIdZoom50, 50},
    {KXUIIdZoom100, 100},
    {KXUIIdZoom200, 200},
    {KXUIIdZoom300, 300},
    {KXUIIdZoom600, 600},
    {KXUIIdZoom1200, 1200},
};

KXZoomSelectionController::KXZoomSelectionController(const std::shared_ptr<KXDocument>& document)
    : KXSuperMenu(applicationToolBarStyle())
    , m_mainModel(document)
{
    settings.senderPosition = 1;
    addZoom(KXUIIdZoomFit, localized("Fit to Screen"), [this] {
        const auto model = m_mainModel.lock();
        return model && model->appState()->isFitToScreen;
    });
    addItem(KXSuperMenuItem::separatorItem());
    for (const auto& [mark, percent] : zooms)
        addZoom(mark, localized(QString("%1%").arg(percent)),
            [this, shown = percent] { return isPresentPercent(shown); });
}

std::shared_ptr<KXZoomSelectionController>
KXZoomSelectionController::selectionControllerWithMainModel(
    const std::shared_ptr<KXDocument>& document)
{
    return std::make_shared<KXZoomSelectionController>(document);
}

void KXZoomSelectionController::addZoom(
    KXUIMark mark, const QString& title, std::function<bool()> isPresent)
{
    auto* item = KXSuperMenuItem::itemWithTitle(title, [this](KXSuperMenuItem* chosen) {
        if (const auto document = m_mainModel.lock())
            KXUIReaction(*document).reactionIdentifier(chosen->kxIdentifier);
    });
    item->kxIdentifier = KXUserInterfaceService::sharedInstance().identifierForMark(mark);
    item->validate = [isPresent = std::move(isPresent)](KXSuperMenuItem* shown) {
        shown->setChecked(isPresent());
        return true;
    };
    addItem(item);
}

bool KXZoomSelectionController::isPresentPercent(int percent) const
{
    const auto document = m_mainModel.lock();
    return document && zoomPercent(document->appState()->imageScale) == percent;
}
