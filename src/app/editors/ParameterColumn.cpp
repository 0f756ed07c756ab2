#include "editors/ParameterColumn.h"

#include "lists/ListContent.h"
#include "theme/theme.h"

static constexpr int kSpacing = 2; // the controls have room of their own

ParameterColumn::ParameterColumn(QWidget* parent)
    : QWidget(parent)
{
    auto* rows = new QVBoxLayout(this);
    rows->setContentsMargins(theme().margin, 0, theme().margin, 0);
    rows->setSpacing(kSpacing);
}

void ParameterColumn::showParameters(
    const KXEffectParameters& parameters, const std::shared_ptr<KXDocument>& mainModel)
{
    const auto identifier = [](const auto& parameter) { return parameter->identifier(); };
    const auto shown = [](const auto& controller) { return controller->identifier(); };
    const bool isSame = std::ranges::equal(parameters, m_controllers, {}, identifier, shown);
    if (!isSame) {
        m_controllers.clear();
        QWidget* last = this;
        for (const auto& parameter : parameters) {
            m_controllers.push_back(
                KXParamViewControllersFactory::controllerForParameter(parameter));
            layout()->addWidget(m_controllers.back()->view());
            last = placeInTabOrder(last, m_controllers.back()->view());
        }
    }
    for (size_t i = 0; i < parameters.size(); ++i) {
        m_controllers[i]->setMainModel(mainModel);
        m_controllers[i]->setParameter(parameters[i]);
    }
}

void ParameterColumn::leaveParameters()
{
    for (const auto& controller : m_controllers) {
        controller->setParameter(nullptr); // first, because a drag that ends tells the document
        controller->setMainModel(nullptr);
    }
}
