#include "filters/KXFilterModel.h"

#include "commands/KXUIReaction.h"
#include "commands/KXUIValidator.h"
#include "effects/KXDCPHelper.h"
#include "layers/KXDodgeBurnDispatchGroup.h"
#include "layers/KXIPEffectsProvider.h"
#include "layers/KXMask.h"
#include "reports/events.h"
#include "tables/KXMode.h"

// ---- what it is about

void KXFilterModel::setMainModel(const std::shared_ptr<KXDocument>& document)
{
    if (document == m_mainModel.lock())
        return;
    m_mainModel = document;
    observeDocument();
    notifyAboutChanges();
}

void KXFilterModel::setLayer(std::shared_ptr<KXLayer> layer)
{
    if (layer == m_layer)
        return;
    m_layer = std::move(layer);
    observeLayer();
    layerDidChange();
}

// Most steps of a slider change nothing in the row.
void KXFilterModel::observeEffectsOf(const std::shared_ptr<KXLayer>& layer)
{
    m_layerObservers.add(kKXLayerEffectDidChanged, layer, [this] {
        if (changesPicture() != m_changedPicture)
            layerDidChange();
    });
    for (const auto& step : layer->subLayers())
        observeEffectsOf(step);
}

void KXFilterModel::observeLayer()
{
    m_layerObservers.clear();
    if (!m_layer)
        return;
    for (const char* change : {kKXImageLayerEnableStateDidChange, kKXImageLayerBlendModeDidChange,
             kKXLayerDidChangeNameNotification, kKXLayerDidUpdateStateNotification,
             KXEffectListDidChangeSublayersNotification})
        m_layerObservers.add(change, m_layer, [this] { layerDidChange(); });
    m_layerObservers.add(kKXLayerMaskDidChangeNotification, m_layer->mask(), [this](bool isNew) {
        if (isNew) // a filter with a mask can be reset
            layerDidChange();
    });
    m_layerObservers.add(KXDefaultDCPDidChangeNotification, {}, [this] { layerDidChange(); });
    observeEffectsOf(m_layer);
}

void KXFilterModel::layerDidChange()
{
    m_changedPicture = changesPicture();
    notifyAboutChanges();
}

void KXFilterModel::observeDocument()
{
    m_documentObservers.clear();
    const auto document = mainModel();
    if (!document)
        return;
    const auto pass = [&](const char* notification, auto callback) {
        m_documentObservers.add(notification, document->appState(),
            [this, callback] { notifyObserversWithSelector(callback); });
    };
    using Observer = KXFilterModelCommonObserving;
    pass(kKXCollapseAllFiltersNotification, &Observer::filterModelCollapseAllFilters);
    pass(kKXExpandAllFiltersNotification, &Observer::filterModelExpandAllFilters);
    pass(kKXSingleViewModeNotification, &Observer::filterModelSingleViewMode);
    m_documentObservers.add(
        kKXImageProcessorEditedLayerDidChange, {}, [this] { notifyAboutChanges(); });
    m_documentObservers.add(
        kKXTransitEndNotification, document->appState(), [this] { transitDidEnd(); });
}

// Its mask may no longer be drawn on, and commands work again that the tool before had forbidden.
void KXFilterModel::transitDidEnd()
{
    if (isMaskEdited() && !belongsTo(mainModel()->appState()->toMode(), ModeFamily::Mask))
        processor()->setEditedLayer(nullptr); // which tells the row, too
    else if (m_layer)
        notifyAboutChanges();
}

std::shared_ptr<KXImageProcessor> KXFilterModel::processor() const
{
    return m_mainModel ? m_mainModel->imageProcessor() : nullptr;
}

// ---- questions

QString KXFilterModel::blendName() const
{
    return m_layer && m_layer->blendMode() != KXBlendMode() ? m_layer->blendMode().name()
                                                            : QString();
}

bool KXFilterModel::changesPicture() const
{
    return m_layer && (isDevelopFilter() ? m_layer->canReset() : m_layer->changesPicture());
}

bool KXFilterModel::canReset() const
{
    return m_layer && m_mainModel
        && KXUIValidator(*m_mainModel).enabledMark(KXUIIdFilterReset, QVariant::fromValue(m_layer));
}

bool KXFilterModel::canDuplicate() const
{
    return processor() && processor()->canAddNewFilters()
        && (processor()->canEditLayer(m_layer) || m_layer->kind().isPainted);
}

bool KXFilterModel::canDrawMask() const
{
    return layerEnabled() && processor() && processor()->canEditLayer(m_layer);
}

bool KXFilterModel::isMaskEdited() const
{
    return m_layer && processor() && processor()->editedLayer() == m_layer;
}

bool KXFilterModel::isSingleViewMode() const
{
    return m_mainModel && m_mainModel->appState()->isSingleViewMode();
}

bool KXFilterModel::isDevelopFilter() const { return m_layer && m_layer->kind().isDevelopment; }

// ---- what can be done with it

void KXFilterModel::switchEnable()
{
    if (!m_layer || !m_mainModel)
        return;
    m_layer->setEnabled(!m_layer->isEnabled());
    KXUIReaction(*m_mainModel).reactionMark(KXUIIdFilterEnable);
}

// It has come to its end when no stroke of light is being drawn into the filter any more.
void KXFilterModel::resetFilter()
{
    if (!processor() || !canReset())
        return;
    const QString name = filterName(); // the row may be pointed elsewhere then
    KXUIReaction(*m_mainModel).reactionMark(KXUIIdFilterReset, QVariant::fromValue(m_layer));
    KXDodgeBurnDispatchGroup::shared()->notifyOnQueue(
        nullptr, [name] { KXEditImageScreenAction::filterReset(name).fire(); });
}

void KXFilterModel::removeFilter()
{
    const auto picture = processor();
    if (!m_layer || !picture)
        return;
    KXEditImageScreenAction::filterRemoved(filterName()).fire();
    const auto edited = picture->editedLayer();
    const bool isEdited = edited && edited->belongsTo(m_layer);
    const auto document = mainModel(); // the row may be pointed elsewhere now
    picture->finishDrawingInFilter();
    picture->activeLayer()->removeLayer(m_layer);
    if (!isEdited)
        return;
    picture->setEditedLayer(nullptr);
    document->appState()->transitStartWithRelease(KXModeHand);
}

static std::shared_ptr<KXLayer> topLevelLayerOf(std::shared_ptr<KXLayer> layer)
{
    while (layer->parent())
        layer = layer->parent();
    return layer;
}

void KXFilterModel::duplicateFilter()
{
    const auto picture = processor();
    if (!m_layer || !picture)
        return;
    const auto copy = picture->effectsProvider()->makeAdjustmentLayerWithIdentifier(
        identifier(), topLevelLayerOf(m_layer));
    if (!copy)
        return;
    m_mainModel->pictureHistory()->registerHistoryWithActionName(filterName() + ": Duplicated");
    copy->copyProcessorFromLayer(m_layer);
    copy->copyParamsFromLayer(m_layer);
    picture->activeLayer()->addLayer(copy, m_layer);
}

void KXFilterModel::collapseAllFilters()
{
    if (isSingleViewMode())
        m_mainModel->appState()->collapseAllFilters();
}
