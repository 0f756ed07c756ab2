#include "window/KXMainViewController.h"

#include "classes/classes.h"
#include "document/KXInjectorService.h"
#include "document/KXMode.h"
#include "hosts/KXSPluginModeManager.h"
#include "views/subviews.h"
#include "window/fileDrops.h"

static const bool registered = registerClass<KXMainViewController, KXViewController>();

QWidget* KXMainViewController::makeView()
{
    auto* view = new QWidget;
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins({});
    addOutlet(rows, previewContainer, "previewContainer");
    m_preview = KXInjectorService::makeInstanceByProtocol<KXViewController>("KXPreviewProtocol");
    previewContainer->addContentWithFitToSize(m_preview->contentView());

    addFileDrops(view);
    return view;
}

void KXMainViewController::setMainModel(std::shared_ptr<KXDocument> model)
{
    KXViewController::setMainModel(model);
    contentView();
    m_preview->setMainModel(model);
}

std::vector<KXNotificationObserver> KXMainViewController::notificationObserversForMainModel()
{
    const auto state = mainModel->appState();
    const auto updateEditedMark = [this](const KXNotification&) {
        contentView()->window()->setWindowModified(mainModel->isDocumentEdited());
    };
    return {
        {kKXTransitPreEscapeNotification, state,
            [this](const KXNotification& transit) {
                const auto from = transit.userInfo[kKXFromMode].toULongLong();
                if (from == KXModeUnknown || from == KXModeLoad)
                    openImageShow(false);
            }},
        {kKXTransitPreEnterNotification, state,
            [this](const KXNotification& transit) {
                if (transit.userInfo[kKXToMode] == KXModeLoad)
                    openImageShow(true);
            }},
        {KXHistoryCurrentLevelDidChangeNotification, {}, updateEditedMark},
        {KXHistoryLastSavedLevelDidChangeNotification, {}, updateEditedMark},
    };
}

void KXMainViewController::openImageShow(bool isShown)
{
    if (!isShown) {
        m_openImageHandler = nullptr;
    } else if (!m_openImageHandler && !KXSPluginModeManager::sharedManager().isPluginMode()) {
        m_openImageHandler = KXInjectorService::makeInstanceByProtocol<KXViewController>(
            "KXOpenImageControllerProtocol", mainModel.lock());
        if (m_openImageHandler)
            embedInContainer(m_openImageHandler->contentView(), contentView());
    }
}
