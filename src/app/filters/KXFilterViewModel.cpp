#include "filters/KXFilterViewModel.h"

#include "filters/KXFiltersExpansionService.h"

KXFilterViewModel::KXFilterViewModel() { model->addObserver(this); }

void KXFilterViewModel::change(bool& state, bool value)
{
    if (std::exchange(state, value) != value)
        notifyAboutChanges();
}

// Only another filter brings its own expansion along: this one must not close under the hand when
// a filter of its kind was closed.
void KXFilterViewModel::handleChangesWith(KXAbstractModel*)
{
    const auto layer = model->layer();
    if (layer != std::exchange(m_layer, layer))
        m_isExpanded = KXFiltersExpansionService::isExpandedForIdentifier(model->identifier())
                           .value_or(!model->isSingleViewMode());
    notifyAboutChanges();
}

void KXFilterViewModel::setExpanded(bool isExpanded)
{
    if (!m_layer || isExpanded == m_isExpanded)
        return;
    m_isExpanded = isExpanded;
    KXFiltersExpansionService::setExpanded(isExpanded, model->identifier());
    notifyObserversWithSelector(
        &KXFilterViewModelObservingProtocol::filterViewModelDidChangeExpandedStatus);
}

void KXFilterViewModel::switchExpanded()
{
    const bool isExpanded = m_isExpanded;
    if (!isExpanded)
        model->collapseAllFilters();
    setExpanded(!isExpanded);
}

void KXFilterViewModel::filterModelSingleViewMode(KXFilterModel*)
{
    if (model->layer() && model->layer()->kind().staysOpen)
        setExpanded(true);
}
