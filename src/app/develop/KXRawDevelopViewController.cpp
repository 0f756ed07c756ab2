#include "develop/KXRawDevelopViewController.h"

#include "editors/KXFiltersVCFactory.h"
#include "lists/ListContent.h"
#include "resources/KXSLocalization.h"
#include "theme/theme.h"

static const bool registered
    = KXFiltersVCFactory::registerFilterVC<KXRawDevelopViewController>({"DevelopAdjustmentLayer"});

struct Tab {
    const char* title;
    QStringList parameters;
};

static const std::array<Tab, 3> tabs{{
    {"Adjust", {"Exposure", "Contrast", "Highlights", "Shadows", "Whites", "Blacks", "Clarity"}},
    {"Lens",
        {"DefringeOn", "ChromaticAberrationOn", "AutoLensCorrectionOn", "Distortion", "Vignette",
            "Vignette Midpoint"}},
    {"Transform", {"Vertical", "Horizontal", "Rotate", "Aspect", "Scale", "OffsetX", "OffsetY"}},
}};

QWidget* KXRawDevelopViewController::makeView()
{
    auto* view = new QWidget;
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins({});
    rows->setSpacing(theme().spacing);
    addOutlet(rows, segmentedControl, "segmentedControl");
    QStringList titles;
    for (const Tab& tab : tabs)
        titles << localized(tab.title);
    segmentedControl->setTitles(titles);
    segmentedControl->action = [this] { reloadUI(); };
    return view;
}

QWidget* KXRawDevelopViewController::makeTab(int index)
{
    auto* tab = new QWidget;
    auto* rows = new QVBoxLayout(tab);
    rows->setContentsMargins({});
    rows->setSpacing(2);
    const auto addColumn = [rows](int below) {
        auto* column = new QVBoxLayout;
        column->setContentsMargins(theme().margin, 0, theme().margin, below);
        column->setSpacing(2);
        rows->addLayout(column);
        return column;
    };
    if (index == 0) {
        addColumn(theme().spacing)->addWidget(m_dcpParameter.view());
        m_colorTemperature = KXFiltersVCFactory::filterVCForIdentifier("VQRLRawWhiteBalanceEffect");
        rows->addWidget(m_colorTemperature->view());
    }
    auto* column = addColumn(0);
    for (const QString& parameter : tabs[index].parameters)
        addContainer(column, parameter);
    return tab;
}

void KXRawDevelopViewController::setViewModel(std::shared_ptr<KXEffectViewModel> model)
{
    if (segmentedControl)
        segmentedControl->setSelectedSegment(0);
    if (!model && m_colorTemperature) {
        m_dcpParameter.setParameter(nullptr);
        m_dcpParameter.setMainModel(nullptr);
        m_colorTemperature->setViewModel(nullptr);
    }
    KXCustomEffectViewController::setViewModel(std::move(model));
}

void KXRawDevelopViewController::reloadUI()
{
    const int selected = segmentedControl->selectedSegment();
    for (int index = 0; index < int(m_tabs.size()); ++index) {
        if (index == selected && !m_tabs[index]) {
            m_tabs[index] = makeTab(index);
            view()->layout()->addWidget(m_tabs[index]);
            placeInTabOrder(segmentedControl, m_tabs[index]);
        }
        if (m_tabs[index])
            m_tabs[index]->setVisible(index == selected);
    }
    showEmbeddedEditors();
    KXCustomEffectViewController::reloadUI();
}

void KXRawDevelopViewController::showEmbeddedEditors()
{
    const auto document = viewModel->mainModel();
    const auto temperature = paramDict()["Temperature"];
    if (!m_colorTemperature || !temperature)
        return;
    m_dcpParameter.setMainModel(document);
    m_dcpParameter.setParameter(paramDict()["Texture"]);
    const auto balance = temperature->parent();
    const auto& shown = m_colorTemperature->viewModel;
    if (!shown || shown->effect() != balance)
        m_colorTemperature->setViewModel(
            std::make_shared<KXEffectViewModel>(document, balance->parent(), balance));
}

// Some only make sense for camera files, and a layer without a picture has neither lens nor
// perspective.
void KXRawDevelopViewController::updateUI()
{
    const auto development = viewModel->layer();
    const auto layer = development ? development->parent() : nullptr;
    if (!layer)
        return;
    segmentedControl->setHidden(layer->isAdjustmentLayer());
    m_dcpParameter.view()->setVisible(layer->isRaw());
    for (const char* parameter : {"ChromaticAberrationOn", "AutoLensCorrectionOn"})
        if (const auto controller = paramViewControllerForIdentifier(parameter))
            controller->view()->setVisible(layer->isRaw());
}
