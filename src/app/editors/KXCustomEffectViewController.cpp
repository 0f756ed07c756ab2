#include "editors/KXCustomEffectViewController.h"

#include "editors/KXContinuousParamViewController.h"
#include "theme/theme.h"
#include "views/subviews.h"

void KXCustomEffectViewController::setViewModel(std::shared_ptr<KXEffectViewModel> model)
{
    m_paramDict.clear();
    if (!model) {
        for (const auto& controller : m_paramControllers) {
            controller->setParameter(nullptr); // first, because a drag that ends tells the document
            controller->setMainModel(nullptr);
        }
    }
    KXEffectViewController::setViewModel(std::move(model));
    validateSelection();
}

// ---- parameters

const QMap<QString, std::shared_ptr<KXEffectParameter>>& KXCustomEffectViewController::paramDict()
{
    if (!m_paramDict.isEmpty() || !viewModel)
        return m_paramDict;
    if (const auto effect = viewModel->effect()) {
        for (const auto& parameter : effect->parameters())
            m_paramDict[parameter->identifier()] = parameter;
    }
    if (const auto layer = viewModel->layer())
        addParametersFromLayer(*layer);
    return m_paramDict;
}

void KXCustomEffectViewController::addParametersFromLayer(const KXLayer& layer)
{
    for (const auto& effect : layer.effects()) {
        for (const auto& parameter : effect->parameters())
            m_paramDict[parameter->identifier()] = parameter;
    }
    for (const auto& subLayer : layer.subLayers())
        addParametersFromLayer(*subLayer);
}

std::shared_ptr<KXParamViewController>
KXCustomEffectViewController::paramViewControllerForIdentifier(const QString& identifier) const
{
    return m_paramControllers.value(identifier);
}

KXSSliderView* KXCustomEffectViewController::sliderOf(const QString& identifier) const
{
    const auto found = std::dynamic_pointer_cast<KXContinuousParamViewController>(
        paramViewControllerForIdentifier(identifier));
    return found ? found->sliderView : nullptr;
}

void KXCustomEffectViewController::addContainer(QLayout* to, const QString& forParamIdentifier)
{
    m_containers[forParamIdentifier] = new KXContainer;
    to->addWidget(m_containers[forParamIdentifier]);
}

void KXCustomEffectViewController::reloadUI()
{
    for (const auto& [identifier, container] : m_containers.asKeyValueRange())
        configureContainer(container, identifier);
    updateUI();
}

void KXCustomEffectViewController::effectViewModelEffectParameterDidChange(
    KXEffectViewModel* model, std::shared_ptr<KXEffectParameter> changed)
{
    KXEffectViewController::effectViewModelEffectParameterDidChange(model, std::move(changed));
    if (isViewLoaded())
        updateUI();
}

void KXCustomEffectViewController::configureContainer(
    KXContainer* container, const QString& forParamIdentifier)
{
    const auto parameter = paramDict().value(forParamIdentifier);
    if (!container || !parameter)
        return;
    auto& controller = m_paramControllers[forParamIdentifier];
    if (!controller) {
        controller = KXParamViewControllersFactory::controllerForParameter(parameter);
        container->addContentWithFitToSize(controller->view());
    }
    controller->setMainModel(viewModel->mainModel());
    controller->setParameter(parameter);
    viewModel->validateAndNotifyEffectChildsEnabledState();
}

// ---- selection

void KXCustomEffectViewController::effectViewModelEditedLayerDidChange(KXEffectViewModel*)
{
    validateSelection();
}

void KXCustomEffectViewController::validateSelection()
{
    const auto layer = viewModel ? viewModel->layer() : nullptr;
    const auto document = viewModel ? viewModel->mainModel() : nullptr;
    const auto picture = document ? document->imageProcessor() : nullptr; // none before a load
    setSelected(layer && picture && picture->editedLayer() == layer);
}

void KXCustomEffectViewController::setSelected(bool isSelected)
{
    if (!isSelected)
        return delete m_selectionFrame;
    if (m_selectionFrame)
        return;
    QWidget* ground = view()->parentWidget(); // which leaves some room around the controls
    m_selectionFrame = new KXAbstractBackgroundView(ground ? ground : view());
    m_selectionFrame->setObjectName("selectionFrame");
    m_selectionFrame->setAttribute(Qt::WA_TransparentForMouseEvents);
    m_selectionFrame->setBorderColor(theme().accent);
    followSizeOfParent(m_selectionFrame);
    m_selectionFrame->show();
}
