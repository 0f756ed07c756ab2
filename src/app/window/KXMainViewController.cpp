#include "window/KXMainViewController.h"

#include "classes/classes.h"
#include "document/KXInjectorService.h"
#include "document/KXMode.h"
#include "hosts/KXSPluginModeManager.h"
#include "views/subviews.h"
#include "window/CanvasBar.h"
#include "window/fileDrops.h"

static const bool registered = registerClass<KXMainViewController, KXViewController>();

QWidget* KXMainViewController::panel(const char* protocol)
{
    m_panels.push_back(KXInjectorService::makeInstanceByProtocol<KXViewController>(protocol));
    return m_panels.back()->contentView();
}

QWidget* KXMainViewController::makeView()
{
    auto* view = new QWidget;
    auto* columns = new QHBoxLayout(view);
    columns->setContentsMargins({});
    columns->setSpacing(0);
    auto* canvas = new QVBoxLayout;
    canvas->setSpacing(0);
    canvas->addWidget(m_canvasBar = new CanvasBar);
    addOutlet(canvas, previewContainer, "previewContainer");
    previewContainer->addContentWithFitToSize(panel("KXPreviewProtocol"));
    columns->addLayout(canvas, 1);

    columns->addWidget(panel("KXNavigationToolProtocol"), 0, Qt::AlignTop);
    QWidget* histogram = panel("KXHistogramProtocol");
    histogram->setFixedWidth(300);
    columns->addWidget(histogram, 0, Qt::AlignTop);

    addFileDrops(view);
    return view;
}

void KXMainViewController::setMainModel(std::shared_ptr<KXDocument> model)
{
    KXViewController::setMainModel(model);
    contentView();
    m_canvasBar->setDocument(model);
    for (const auto& panel : m_panels)
        panel->setMainModel(model);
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
