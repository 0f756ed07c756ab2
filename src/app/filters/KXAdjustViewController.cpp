#include "filters/KXAdjustViewController.h"

#include "editors/KXEffectViewController.h"
#include "editors/KXFiltersVCFactory.h"
#include "lists/ListContent.h"
#include "theme/theme.h"
#include "theme/uiProperties.h"
#include "views/subviews.h"

#include <QMouseEvent>

namespace {

// Clicks beside a control stay here, else the list would take them for clicks on the head and close
// the filter.
class EditorsGround : public KXAbstractBackgroundView {
protected:
    void mousePressEvent(QMouseEvent* event) override
    {
        event->setAccepted(event->button() == Qt::LeftButton);
    }
};

} // namespace

KXAdjustViewController::KXAdjustViewController(std::shared_ptr<KXFilterModel> model)
    : m_model(std::move(model))
{
}

KXAdjustViewController::~KXAdjustViewController() { releaseEditors(); }

QWidget* KXAdjustViewController::makeView()
{
    auto* view = new EditorsGround;
    view->setBackgroundColor(uiPropertiesColorForKey("KXAdjustViewControllerBackgroundColorKey"));
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins({});
    addOutlet(rows, outlineView, "outlineView");
    auto* editors = new QVBoxLayout(outlineView);
    editors->setSpacing(2); // the filter is one run of sliders

    disabledView = new KXTrackingView(view);
    disabledView->setObjectName("disabledView");
    disabledView->selectedCallback = [this] { m_model->switchEnable(); };
    followSizeOfParent(disabledView);
    return view;
}

void KXAdjustViewController::releaseEditors()
{
    for (auto& [identifier, controller] : std::exchange(m_editors, {}))
        m_repository->deactivateFilterVC(std::move(controller), identifier);
    m_kind.clear();
}

void KXAdjustViewController::leaveFilter()
{
    for (const Editor& editor : m_editors)
        editor.controller->setViewModel(nullptr);
    if (isViewLoaded())
        outlineView->setEnabled(false); // it can be seen until it has closed
}

// With those of its steps.
static void addEffects(const KXLayer& layer, std::vector<std::shared_ptr<KXImageEffect>>& effects)
{
    std::ranges::copy(layer.effects(), std::back_inserter(effects));
    for (const auto& subLayer : layer.subLayers())
        addEffects(*subLayer, effects);
}

void KXAdjustViewController::reload()
{
    view();
    const auto layer = m_model->layer();
    Effects effects;
    if (layer && KXFiltersVCFactory::hasFilterVCForIdentifier(layer->identifier()))
        effects = {layer->effects().front()}; // one editor for all of them
    else if (layer)
        addEffects(*layer, effects);

    const auto shown = [this](const Editor& editor) {
        const auto& model = editor.controller->viewModel;
        const bool isOfDocument = model && model->mainModel() == m_model->mainModel();
        return isOfDocument ? model->effect() : nullptr;
    };
    if (!std::ranges::equal(effects, m_editors, {}, {}, shown))
        showEffects(effects);
    disabledView->setHidden(m_model->layerEnabled());
    outlineView->setEnabled(m_model->layerEnabled());
}

QString KXAdjustViewController::identifierFor(const KXImageEffect& effect) const
{
    const QString ofFilter = m_model->identifier();
    return KXFiltersVCFactory::hasFilterVCForIdentifier(ofFilter) ? ofFilter : effect.identifier();
}

void KXAdjustViewController::showEffects(const Effects& effects)
{
    const bool hasTabs = !effects.empty() && !effects.front()->tabGroups().empty()
        && effects.front()->presets().empty(); // they join the head of the row
    outlineView->layout()->setContentsMargins(0, hasTabs ? 0 : theme().spacing, 0, theme().spacing);
    const auto identifier = [this](const auto& effect) { return identifierFor(*effect); };
    if (!std::ranges::equal(effects, m_editors, {}, identifier, &Editor::identifier)) {
        releaseEditors();
        for (const auto& effect : effects) {
            const QString name = identifier(effect);
            m_editors.push_back({name, m_repository->filterVCForIdentifier(name)});
            outlineView->layout()->addWidget(m_editors.back().controller->view());
        }
    }
    m_kind = m_model->identifier();
    QWidget* last = outlineView;
    for (size_t i = 0; i < effects.size(); ++i) {
        KXEffectViewController& editor = *m_editors[i].controller;
        editor.setViewModel(std::make_shared<KXEffectViewModel>(
            m_model->mainModel(), m_model->layer(), effects[i]));
        last = placeInTabOrder(last, editor.view());
    }
}
