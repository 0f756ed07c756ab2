#include "editors/KXEffectViewController.h"

#include "resources/KXSLocalization.h"
#include "theme/theme.h"
#include "views/KXAbstractBackgroundView.h"

#include <QLabel>

QWidget* KXEffectViewController::makeView()
{
    auto* view = new QWidget;
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins({});
    rows->setSpacing(0);
    return view;
}

void KXEffectViewController::setViewModel(std::shared_ptr<KXEffectViewModel> model)
{
    for (const Part& part : m_parts)
        part->setViewModel(model);
    if (!model) {
        for (ParameterColumn* column : m_columns)
            column->leaveParameters();
    }
    KXAbstractViewController::setViewModel(std::move(model));
}

// ---- the rows, made for the first effect: the others are of its kind

template <class Controller> void KXEffectViewController::addPart()
{
    m_parts.push_back(std::make_shared<Controller>());
    m_parts.back()->setViewModel(viewModel);
    view()->layout()->addWidget(m_parts.back()->view());
}

void KXEffectViewController::addTitle(const QString& title)
{
    auto* label = new QLabel(localized(title));
    label->setFont(kitFont(11, QFont::DemiBold));
    label->setContentsMargins(theme().margin, theme().spacing, theme().margin, 0);
    view()->layout()->addWidget(label);
}

void KXEffectViewController::addSeparator()
{
    auto* rows = static_cast<QVBoxLayout*>(view()->layout());
    auto* line = new KXAbstractBackgroundView;
    line->setBackgroundColor(theme().line);
    line->setFixedHeight(1);
    rows->addSpacing(theme().spacing);
    rows->addWidget(line);
}

// Presets with lines between them are made for a menu.
static bool hasStrip(const KXImageEffect& effect)
{
    return !effect.presets().empty()
        && std::ranges::none_of(
            effect.presets(), [](const auto& preset) { return preset->name == "separator"; });
}

void KXEffectViewController::makeRows(const KXImageEffect& effect)
{
    if (hasStrip(effect))
        addPart<KXEffectParametersPresetsViewController>();
    if (!effect.tabGroups().empty())
        addPart<KXEffectParametersTabGroupsViewController>();
    if (!effect.popupMenuGroups().empty())
        addPart<KXEffectParametersPopupMenuGroupsViewController>();

    const auto addColumn = [this] {
        m_columns.push_back(new ParameterColumn);
        view()->layout()->addWidget(m_columns.back());
    };
    for (const auto& group : effect.groups()) {
        if (group != effect.groups().front())
            addSeparator();
        if (!group->name.isEmpty())
            addTitle(group->name);
        addColumn();
    }
    addColumn();
    m_columns.back()->setHidden(effect.ungrouppedParameters().empty());
}

void KXEffectViewController::reloadUI()
{
    const auto effect = viewModel->effect();
    if (!effect)
        return;
    if (m_columns.empty())
        makeRows(*effect);
    for (size_t i = 0; i < effect->groups().size(); ++i)
        m_columns[i]->showParameters(effect->groups()[i]->parameters, viewModel->mainModel());
    m_columns.back()->showParameters(effect->ungrouppedParameters(), viewModel->mainModel());
    viewModel->validateAndNotifyEffectChildsEnabledState();
}

// Only lists of values decide whether others can be edited.
void KXEffectViewController::effectViewModelEffectParameterDidChange(
    KXEffectViewModel* model, std::shared_ptr<KXEffectParameter> changed)
{
    if (!changed->discreteValues().isEmpty())
        model->validateAndNotifyEffectChildsEnabledState();
}
