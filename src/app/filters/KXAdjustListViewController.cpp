#include "filters/KXAdjustListViewController.h"

#include "catalog/FilterCatalog.h"
#include "classes/classes.h"
#include "commands/notifications.h"
#include "document/RWCommon.h"
#include "editors/KXFiltersVCFactory.h"
#include "filters/KXOutlineFooterViewController.h"
#include "lists/ListShadow.h"
#include "picturefiles/Source.h"
#include "resources/KXSLocalization.h"
#include "theme/theme.h"
#include "theme/uiProperties.h"
#include "views/KXAbstractScroller.h"
#include "views/subviews.h"

#include <QSet>

static const bool registered = registerClass<KXAdjustListViewController, KXViewController>();

static constexpr double kSecondsToCollectChanges = 0.1;
static constexpr double kSecondsBetweenScrolls = 0.5;
static constexpr double kSecondsToOpen = 0.35; // a row, until it has its height

// ---- the view

QWidget* KXAdjustListViewController::makeView()
{
    auto* view = new KXAbstractBackgroundView;
    view->setBackgroundColor(
        uiPropertiesColorForKey("KXAdjustListViewControllerBackgroundColorKey"));
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins({});
    rows->setSpacing(0);
    rows->addWidget(m_header.view());
    addOutlet(rows, additionalFiltersContainer, "additionalFiltersContainer");
    additionalFiltersContainer->addContentView(m_lensCorrection.view(), 1);
    addOutlet(rows, partLabel, "partLabel");
    partLabel->setText(localized("Filters change only what this layer shows"));
    partLabel->setToolTip(localized("An adjustment layer on top changes all of the picture"));
    partLabel->setFont(kitFont());
    partLabel->setContentsMargins(theme().margin, theme().spacing, theme().margin, theme().spacing);
    partLabel->hide();
    addOutlet(rows, outlineView, "outlineView");
    rows->setStretchFactor(outlineView, 1);
    outlineView->setVerticalScrollBar(new KXAbstractScroller(Qt::Vertical, theme().hovered));
    new ListShadow(outlineView);
    disableView = new KXArrowBackgroundView(outlineView);
    disableView->setObjectName("disableView");
    QColor haze = theme().panel;
    haze.setAlphaF(0.6);
    disableView->setBackgroundColor(haze);
    disableView->hide();
    followSizeOfParent(disableView);
    return view;
}

void KXAdjustListViewController::viewDidLoad()
{
    outlineView->setDelegate(this);
    outlineView->reloadData();
}

void KXAdjustListViewController::viewDidAppear() { scheduleReconfigureOutlineView(); }

// ---- the document

void KXAdjustListViewController::setMainModel(std::shared_ptr<KXDocument> model)
{
    KXViewController::setMainModel(model);
    m_header.setMainModel(model);
    m_lensCorrection.setMainModel(model);
    showPanelOfMode(model ? model->appState()->toMode() : quint64(KXModeUnknown));
    observePicture();
    scheduleReconfigureOutlineView();
}

std::vector<KXNotificationObserver> KXAdjustListViewController::notificationObserversForMainModel()
{
    return {
        {KXDocumentNotification::didChangeImageProcessor, mainModel, [this] { observePicture(); }},
        {kKXScrollToEffectNotification, mainModel,
            [this](const QString& effectID) { scrollToEffect(effectID); }},
        {kKXTransitPostEnterNotification, mainModel->appState(),
            [this](const Transit& transit) { showPanelOfMode(transit.toMode); }},
    };
}

void KXAdjustListViewController::showPanelOfMode(quint64 mode)
{
    const bool isLens = belongsTo(mode, ModeFamily::Lens);
    if (!isViewLoaded() || isLens == disableView->isVisibleTo(outlineView))
        return;
    additionalFiltersContainer->setVisible(isLens, true);
    outlineView->setDisabled(isLens);
    disableView->setVisible(isLens);
}

void KXAdjustListViewController::observePicture()
{
    m_pictureObservers.clear();
    if (const auto processor = mainModel ? mainModel->imageProcessor() : nullptr) {
        m_pictureObservers.add(kKXImageProcessorActiveLayerDidChange, processor, [this] {
            activeLayerDidChange();
            if (canFollowAtOnce())
                reconfigureOutlineView(); // so that the next frame shows them
        });
        m_pictureObservers.add(kKXImageProcessorImageDidLoad, processor, [this] {
            activeLayerDidChange();
            reconfigureOutlineView();
        });
    }
    activeLayerDidChange();
}

// What was erased or cloned comes as a layer that is transparent elsewhere. All of the photograph
// shows, whatever its file leaves out.
static bool showsOnlyParts(const KXImageProcessor& picture)
{
    const auto layer = picture.activeLayer();
    return layer && layer != picture.initialLayer() && layer->source()
        && !layer->source()->isOpaque();
}

void KXAdjustListViewController::activeLayerDidChange()
{
    m_layerObservers.clear();
    if (const auto layer = activeLayer()) {
        m_layerObservers.add(KXLayerDidChangeSublayersNotification, layer,
            [this] { scheduleReconfigureOutlineView(); });
        m_layerObservers.add(KXLayerDidAddAdjustLayerNotification, layer,
            [this](const std::shared_ptr<KXLayer>& added) { openFilter(added); });
    }
    if (isViewLoaded()) {
        partLabel->setVisible(mainModel && mainModel->imageProcessor()
            && showsOnlyParts(*mainModel->imageProcessor()));
        outlineView->verticalScrollBar()->setValue(0);
    }
    scheduleReconfigureOutlineView();
}

std::shared_ptr<KXLayer> KXAdjustListViewController::activeLayer() const
{
    const auto processor = mainModel ? mainModel->imageProcessor() : nullptr;
    return processor ? processor->activeLayer() : nullptr;
}

// Of the development, other photographs only have lens and perspective, which have a panel of their
// own.
std::vector<std::shared_ptr<KXLayer>> KXAdjustListViewController::filtersArray() const
{
    const auto layer = activeLayer();
    std::vector<std::shared_ptr<KXLayer>> filters
        = layer ? layer->subLayers() : std::vector<std::shared_ptr<KXLayer>>();
    if (layer && layer->containsDevelop() && !layer->isRaw())
        filters.erase(filters.begin());
    return filters;
}

// ---- the rows

// Making editors takes a while. Panels that glide would stumble over it, and a picture that is
// being opened would show later.
bool KXAdjustListViewController::canFollowAtOnce() const
{
    return mainModel && mainModel->documentLoaded() && !mainModel->appState()->isAnimating();
}

void KXAdjustListViewController::scheduleReconfigureOutlineView()
{
    m_reconfiguration.start(canFollowAtOnce() ? 0 : kSecondsToCollectChanges, [this] {
        if (mainModel && mainModel->appState()->isAnimating())
            scheduleReconfigureOutlineView();
        else
            reconfigureOutlineView();
    });
}

// Filters change places: first the rows give back the editors that others need, then each finds its
// own. A row that is hidden now keeps the rest, which it often shows again with the next layer.
void KXAdjustListViewController::reconfigureOutlineView()
{
    m_reconfiguration.cancel();
    if (!isViewLoaded())
        return;
    const auto filters = filtersArray();
    if (int(filters.size()) > m_footerIndex) {
        m_footerIndex = int(filters.size()) * 2; // duplicates come in a row
        return outlineView->reloadData();
    }
    QSet<QString> kinds;
    for (const auto& filter : filters)
        kinds << filter->identifier();
    const auto rows = outlineView->items();
    for (int index = 0; index < std::min(m_footerIndex, int(rows.size())); ++index) {
        auto* row = static_cast<KXFilterViewController*>(rows[index]);
        const QString next = index < int(filters.size()) ? filters[index]->identifier() : QString();
        KXAdjustViewController& tools = row->toolController();
        if (next.isEmpty() && !kinds.contains(tools.kindOfEditors()))
            tools.leaveFilter();
        else if (next != tools.kindOfEditors())
            tools.releaseEditors();
    }
    outlineView->reconfigureItems();
}

int KXAdjustListViewController::numberOfPreloadChilds() { return m_footerIndex + 1; }

std::shared_ptr<KXBundleViewController> KXAdjustListViewController::child(int index)
{
    if (index == m_footerIndex)
        return std::make_shared<KXOutlineFooterViewController>();
    return std::make_shared<KXFilterViewController>();
}

void KXAdjustListViewController::reconfigureItem(Item* item, int atIndex)
{
    if (atIndex == m_footerIndex)
        return static_cast<KXOutlineFooterViewController*>(item)->setMainModel(mainModel.lock());
    const auto filters = filtersArray();
    KXFilterModel& filter = static_cast<KXFilterViewController*>(item)->filter();
    filter.setMainModel(mainModel.lock());
    filter.setLayer(atIndex < int(filters.size()) ? filters[atIndex] : nullptr);
}

static bool canBeEdited(const KXLayer& filter)
{
    return !filter.kind().isPainted
        || KXFiltersVCFactory::hasFilterVCForIdentifier(filter.identifier());
}

static bool isShown(const std::shared_ptr<KXLayer>& filter)
{
    return filter && !filter->isHidden() && canBeEdited(*filter);
}

bool KXAdjustListViewController::isViewHiddenForItem(Item* item)
{
    if (const auto* row = dynamic_cast<KXFilterViewController*>(item))
        return !isShown(row->filter().layer());
    return std::ranges::none_of(filtersArray(), [](const auto& filter) { // how strongly they work
        return isShown(filter) && !filter->kind().isDevelopment;
    });
}

bool KXAdjustListViewController::isItemDragable(Item* item)
{
    const auto* row = dynamic_cast<KXFilterViewController*>(item);
    return row && row->filter().layer() && !row->filter().isDevelopFilter();
}

void KXAdjustListViewController::didDropItemFromIndex(int from, int toIndex)
{
    const auto filters = filtersArray();
    if (std::max(from, toIndex) >= int(filters.size()))
        return;
    const auto& all = activeLayer()->subLayers();
    activeLayer()->moveLayer(filters[from], std::ranges::find(all, filters[toIndex]) - all.begin());
}

// Clicks that no control takes come from the head of a row, and the keyboard.
void KXAdjustListViewController::didSelectItemAtIndex(int index, const QMouseEvent*)
{
    if (index >= m_footerIndex)
        return;
    auto* row = static_cast<KXFilterViewController*>(outlineView->items()[index]);
    row->viewModel->switchExpanded();
    m_reveal.cancel();
    if (row->viewModel->isExpanded())
        revealOpenedRow(row);
}

void KXAdjustListViewController::revealOpenedRow(const KXFilterViewController* row)
{
    m_reveal.start(kSecondsToOpen,
        [this, row] { outlineView->scrollRectToVisible(outlineView->rectOfItem(row)); });
}

void KXAdjustListViewController::openFilter(const std::shared_ptr<KXLayer>& filter)
{
    reconfigureOutlineView();
    for (auto* item : outlineView->items()) {
        auto* row = dynamic_cast<KXFilterViewController*>(item);
        if (!row || row->filter().layer() != filter)
            continue;
        if (!row->viewModel->isExpanded())
            row->viewModel->switchExpanded();
        revealOpenedRow(row);
    }
}

// ---- scrolling to an effect, which the editing console has changed

KXFilterViewController* KXAdjustListViewController::filterViewControllerForEffect(
    const QString& identifier) const
{
    for (auto* item : outlineView->items()) {
        auto* row = dynamic_cast<KXFilterViewController*>(item);
        if (row && RWCommon::effectWithEffectIdentifier(identifier, row->filter().layer()))
            return row;
    }
    return nullptr;
}

void KXAdjustListViewController::scrollToEffect(const QString& identifier)
{
    const bool isLocked = m_autoScrollLock.isPending();
    m_autoScrollLock.start(kSecondsBetweenScrolls, [] {});
    if (isLocked || !isViewLoaded())
        return;
    if (const auto* row = filterViewControllerForEffect(identifier))
        outlineView->scrollRectToVisible(outlineView->rectOfItem(row));
}
