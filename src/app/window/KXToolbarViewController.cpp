#include "window/KXToolbarViewController.h"

#include "classes/classes.h"
#include "document/KXInjectorService.h"
#include "theme/uiProperties.h"
#include "views/KXAbstractBackgroundView.h"

static const bool registered = registerClass<KXToolbarViewController, KXViewController>();

static constexpr int kColumnWidth = 300;

QWidget* KXToolbarViewController::panel(const char* protocol)
{
    const auto controller = KXInjectorService::makeInstanceByProtocol<KXViewController>(protocol);
    if (!controller)
        return nullptr;
    m_panels.push_back(controller);
    return controller->contentView();
}

QWidget* KXToolbarViewController::makeView()
{
    auto* view = new KXAbstractBackgroundView;
    view->setBackgroundColor(uiPropertiesColorForKey("KXToolbarViewControllerBackgroundColorKey"));
    view->setFixedWidth(kColumnWidth);
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins({});
    rows->setSpacing(0);
    addOutlet(rows, headerToolsContainer, "headerToolsContainer");
    addOutlet(rows, histogramContainer, "histogramContainer");
    addOutlet(rows, infoContainer, "infoContainer");
    addOutlet(rows, layersContainer, "layersContainer");
    addOutlet(rows, effectsListContainer, "effectsListContainer");
    rows->setStretchFactor(effectsListContainer, 1);
    addOutlet(rows, createPresetContainer, "createPresetContainer");
    return view;
}

void KXToolbarViewController::viewDidLoad()
{
    const std::pair<KXCollapsedContainer*, const char*> sections[] = {
        {histogramContainer, "KXHistogramProtocol"},
        {infoContainer, "KXImageInfoProtocol"},
        {layersContainer, "KXLayerListProtocol"},
    };
    for (const auto& [container, protocol] : sections) {
        if (QWidget* content = panel(protocol))
            container->addContentView(content, 1);
    }
    headerToolsContainer->addContentWithFitToSize(panel("KXHeaderToolsProtocol"));
    effectsListContainer->addContentWithFitToSize(panel("KXAdjustListProtocol"));
    createPresetContainer->addContentWithFitToSize(panel("KXAdjustSavePresetProtocol"));
}

// The layers leave room for the filters of the active one.
void KXToolbarViewController::viewDidLayout()
{
    if (const QLayout* layout = layersContainer->layout())
        layout->itemAt(0)->widget()->setMaximumHeight(view()->height() / 3);
}

void KXToolbarViewController::setMainModel(std::shared_ptr<KXDocument> model)
{
    KXViewController::setMainModel(model);
    view();
    for (const auto& panel : m_panels)
        panel->setMainModel(model);
    if (model)
        updateToolbarPanelsVisibility(false);
}

std::vector<KXNotificationObserver> KXToolbarViewController::notificationObserversForMainModel()
{
    const auto update = [this] { updateToolbarPanelsVisibility(true); };
    return {
        {kKXToolbarUpdateNotification, mainModel->appState(), update},
        {kKXAppStateShowInfoChangeNotification, mainModel->appState(), update},
    };
}

void KXToolbarViewController::updateToolbarPanelsVisibility(bool animated)
{
    const auto state = mainModel->appState();
    const auto show = [=](KXCollapsedContainer* container, bool isShown) {
        container->setVisible(isShown && container->layout(), animated); // else it is empty
    };
    show(infoContainer, state->isImageInfoAvailable());
    show(histogramContainer, state->isHistogramVisible());
    show(layersContainer, state->isLayersVisible());
}
