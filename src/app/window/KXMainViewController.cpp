#include "window/KXMainViewController.h"

#include "classes/classes.h"
#include "document/KXInjectorService.h"
#include "document/KXMode.h"
#include "hosts/KXSPluginModeManager.h"
#include "views/subviews.h"
#include "window/PictureView.h"
#include "window/fileDrops.h"

static const bool registered = registerClass<KXMainViewController, KXViewController>();

QWidget* KXMainViewController::makeView()
{
    auto* view = new QWidget;
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins({});
    addOutlet(rows, previewContainer, "previewContainer");
    m_picture = new PictureView;
    previewContainer->addContentWithFitToSize(m_picture);

    addFileDrops(view);
    return view;
}

void KXMainViewController::setMainModel(std::shared_ptr<KXDocument> model)
{
    KXViewController::setMainModel(std::move(model));
    showPicture(); // the old one takes much memory, which the next one needs while it loads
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
        {kKXWorkingProcessorDidChange, state, [this](const KXNotification&) { showPicture(); }},
        {KXHistoryCurrentLevelDidChangeNotification, {}, updateEditedMark},
        {KXHistoryLastSavedLevelDidChangeNotification, {}, updateEditedMark},
    };
}

void KXMainViewController::showPicture()
{
    contentView();
    m_picture->setProcessor(mainModel ? mainModel->appState()->workingProcessor() : nullptr);
    m_picture->setAccessibleName(mainModel ? mainModel->originalImageName() : QString());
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
