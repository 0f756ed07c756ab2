#include "photos/PhotoEditingViewController.h"

#include "canvas/surface.h"
#include "document/KXDocumentController.h"
#include "document/KXInjectorService.h"
#include "document/KXLyrDocument.h"
#include "document/RWCommon.h"
#include "export/exporting.h"
#include "presets/importLooks.h"
#include "reporting/KXAnalytics.h"
#include "reporting/KXStatistics.h"
#include "resources/KXBundle.h"
#include "sheets/KXProgress.h"
#include "window/DocumentKeys.h"
#include "window/KXMainViewController.h"

#include <QVBoxLayout>

static constexpr int statusOfFailedLoad = 15; // for the library, which gets nothing

namespace {

// The library opens the pictures. Only looks may come by a drop.
class FilesOfExtension : public KXDocumentController {
public:
    explicit FilesOfExtension(QWidget* view)
        : m_view(view)
    {
    }
    void openDocument() override { }
    void openFiles(const QStringList& paths) override { openLooks(paths, m_view->window()); }
    bool canOpenFiles(const QList<QUrl>& urls) const override { return isLook(urls.front()); }
    bool canOpenDocument() const override { return false; }
    void quit() override { }

private:
    QWidget* const m_view;
};

}

PhotoEditingViewController::PhotoEditingViewController() = default;

PhotoEditingViewController::~PhotoEditingViewController() { clearContent(); }

QWidget* PhotoEditingViewController::makeView()
{
    auto* view = new QWidget;
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins({});
    rows->setSpacing(0);
    rows->addWidget(topContainer = new KXContainer);
    rows->addWidget(centerContainer = new KXContainer, 1);
    if (canDrawWithOpenGL())
        prepareWindowForOpenGL(view);
    m_files = std::make_unique<FilesOfExtension>(view);
    return view;
}

void PhotoEditingViewController::viewDidLoad()
{
    KXStatistics::start();
    KXAnalytics::loadConfiguration();
}

// ---- the picture comes

void PhotoEditingViewController::startContentEditingWithInput(
    std::shared_ptr<PHContentEditingInput> input)
{
    m_input = std::move(input);
    presentContent();
}

void PhotoEditingViewController::viewWillAppear()
{
    if (!m_keys)
        m_keys = std::make_unique<DocumentKeys>(view()->window());
    presentContent();
}

// As soon as there are both the picture and the window.
void PhotoEditingViewController::presentContent()
{
    if (!m_input || !m_keys || m_mainModel)
        return;
    m_mainModel = std::make_shared<KXLyrDocument>();
    m_mainModel->appState()->currentWindow = view()->window();
    m_topbarController
        = KXInjectorService::makeInstanceByProtocol<KXViewController>("KXTopbarProtocol");
    m_mainController = std::make_shared<KXMainViewController>();
    topContainer->addContentWithFitToSize(m_topbarController->contentView());
    centerContainer->addContentWithFitToSize(m_mainController->contentView());
    m_keys->setMainModel(m_mainModel);
    m_topbarController->setMainModel(m_mainModel);
    m_mainController->setMainModel(m_mainModel);
    loadContent();
}

void PhotoEditingViewController::loadContent()
{
    const QUrl photograph = m_input->fullSizeImageURL();
    QWidget* window = view()->window();
    if (RWCommon::isRawImage(photograph.toLocalFile()))
        m_longLoad.start(10, [=] { KXProgress::setTitle("RAW Processing...", window); });
    m_mainModel->setPhotographs({photograph}, nullptr);
    m_mainModel->load(m_guard([=, this](LoadEnd end, const KXAlert& problem) {
        m_longLoad.cancel();
        m_topbarController->reload();
        if (end == LoadEnd::Failed)
            KXDialogs::shared().alert(
                problem, window, [](KXAlertAnswer) { QCoreApplication::exit(statusOfFailedLoad); });
    }));
}

// ---- and goes back

static PHAdjustmentData adjustmentData()
{
    return {appBundle().infoDictionary()["CFBundleIdentifier"].toString() + ".photoextension",
        "1.0", "VeltrixExtentionAdjustData"};
}

void PhotoEditingViewController::finishContentEditingWithCompletionHandler(Finished completion)
{
    if (!m_mainModel)
        return completion({});
    const PHContentEditingOutput output{m_input->renderedContentURL(), adjustmentData()};
    const auto finish = [=, this, edited = std::weak_ptr(m_mainModel)](bool isThere) {
        if (!isThere || !m_mainModel || m_mainModel != edited.lock()) // cancelled meanwhile
            return completion({});
        clearContent();
        completion(output);
    };
    m_mainModel->applyChangesBeforeAction(m_guard([=, this](bool isInHandMode) {
        if (!isInHandMode || !m_mainModel->documentLoaded())
            return completion({});
        exportToFile(m_mainModel, output.renderedContentURL.toLocalFile(),
            {.size = m_mainModel->imageProcessor()->uprightImageSize(),
                .uti = "public.tiff",
                .depth = 16,
                .colorspace = 1},
            m_guard(finish));
    }));
}

void PhotoEditingViewController::clearContent()
{
    if (!m_mainModel)
        return;
    m_longLoad.cancel();
    m_mainController->setMainModel(nullptr); // a tool in use ends before the canvas
    m_topbarController->setMainModel(nullptr);
    m_mainModel->close();
    m_mainModel = nullptr;
    m_input = nullptr;
}
