#include "layers/KXLayerListViewController.h"

#include "classes/classes.h"
#include "commands/KXUIReaction.h"
#include "commands/KXUIValidator.h"
#include "commands/notifications.h"
#include "layers/KXLayerMenuController.h"
#include "lists/ListShadow.h"
#include "tables/modes.h"
#include "theme/theme.h"
#include "theme/uiProperties.h"
#include "views/KXAbstractBackgroundView.h"
#include "views/KXAbstractScroller.h"

#include <QMouseEvent>

static const bool registered = registerClass<KXLayerListViewController, KXViewController>();

// ---- the view

QWidget* KXLayerListViewController::makeView()
{
    auto* view = new KXAbstractBackgroundView;
    view->setBackgroundColor(
        uiPropertiesColorForKey("KXLayerListViewControllerBackgroundColorKey"));
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins({});
    rows->setSpacing(0);
    rows->addWidget(m_header.view());
    addOutlet(rows, outlineView, "layersOutlineView");
    outlineView->setVerticalScrollBar(new KXAbstractScroller(Qt::Vertical, theme().hovered));
    new ListShadow(outlineView);
    outlineView->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Preferred);
    return view;
}

void KXLayerListViewController::viewDidLoad() { outlineView->setDelegate(this); }

// ---- the document

void KXLayerListViewController::setMainModel(std::shared_ptr<KXDocument> model)
{
    KXViewController::setMainModel(model);
    m_header.setMainModel(model);
    view();
    observePicture();
}

std::vector<KXNotificationObserver> KXLayerListViewController::notificationObserversForMainModel()
{
    return {
        {KXDocumentNotification::didChangeImageProcessor, mainModel, [this] { observePicture(); }},
        {KXKeyUpOrDownArrowDidPressNotification, mainModel->appState(),
            {KXKeyUpOrDownArrowDidPressNotification,
                [this](bool isUp) { arrowKeyDidPress(isUp); }}},
        {KXLayerShouldBeRenamedNotification, {},
            [this](const KXNotification& notification) { editName(notification); }},
    };
}

void KXLayerListViewController::observePicture()
{
    m_pictureObservers.clear();
    if (const auto picture = mainModel ? processor() : nullptr) {
        for (const char* name :
            {kKXImageProcessorLayersArrangementDidChange, kKXImageProcessorImageDidLoad})
            m_pictureObservers.add(name, picture, [this] { layersListDidChange(); });
        m_pictureObservers.add(kKXImageProcessorActiveLayerDidChange, picture,
            [this] { scrollToLayer(activeLayer()); });
    }
    if (mainModel)
        layersListDidChange();
    else
        outlineView->reconfigureItems();
}

KXLayerListViewController::Layers KXLayerListViewController::layers() const
{
    return mainModel && processor() ? processor()->layers() : Layers();
}

int KXLayerListViewController::activeLayer() const
{
    const Layers all = layers();
    return int(std::ranges::find(all, processor()->activeLayer()) - all.begin());
}

void KXLayerListViewController::layersListDidChange()
{
    selection().clear();
    outlineView->reconfigureItems();
}

void KXLayerListViewController::scrollToLayer(int layer)
{
    const int row = layerOfRow(layer);
    if (row >= 0 && row < outlineView->items().size())
        outlineView->scrollRectToVisible(outlineView->rectOfItem(outlineView->items()[row]));
}

// ---- the rows

std::shared_ptr<KXBundleViewController> KXLayerListViewController::child(int)
{
    auto row = std::make_shared<KXLayerViewController>();
    row->showMenu = [this, row = row.get()](const QMouseEvent* press) { showMenu(*row, press); };
    return row;
}

void KXLayerListViewController::reconfigureItem(Item* item, int atIndex)
{
    const int layer = layerOfRow(atIndex);
    static_cast<KXLayerViewController*>(item)->setLayer(
        mainModel.lock(), layers()[layer], selection().selectedLayerIdxs().contains(layer));
}

int KXLayerListViewController::bottomOffsetForItem(Item* item)
{
    return item == outlineView->items().last()
        ? 0
        : -int(uiPropertiesFloatForKey("KXLayerListViewControllerItemsSpacingKey"));
}

bool KXLayerListViewController::isItemDragable(Item* item)
{
    return !static_cast<KXLayerViewController*>(item)->viewModel->isInitialLayer();
}

void KXLayerListViewController::didDropItemFromIndex(int from, int toIndex)
{
    processor()->moveLayer(layers()[layerOfRow(from)], layerOfRow(toIndex));
}

// ---- choosing

// Leaves an effect that is edited on the canvas. Other tools hold on to their layer.
bool KXLayerListViewController::beginToChoose() const
{
    return KXUIValidator(*mainModel).enabledMark(KXUIIdLayersChangeSelect)
        && KXUIReaction(*mainModel).reactionMark(KXUIIdLayersChangeSelect) && processor();
}

void KXLayerListViewController::didSelectItemAtIndex(int index, const QMouseEvent* withEvent)
{
    if (!beginToChoose())
        return;
    const auto modifiers = withEvent->modifiers();
    makeActive(selection().click(layerOfRow(index), activeLayer(), modifiers));
    const bool isPlain = !(modifiers & (Qt::ShiftModifier | Qt::ControlModifier));
    if (isPlain && belongsTo(mainModel->appState()->currentMode(), ModeFamily::Mask)) {
        const auto active = processor()->activeLayer();
        processor()->setEditedLayer(processor()->canEditLayer(active) ? active : nullptr);
    }
}

void KXLayerListViewController::arrowKeyDidPress(bool isUp)
{
    if (!beginToChoose())
        return;
    makeActive(isUp ? selection().moveUp(activeLayer(), int(layers().size()))
                    : selection().moveDown(activeLayer()));
    if (selection().selectedLayerIdxs().contains(selection().lastClickedLayerIdx()))
        scrollToLayer(selection().lastClickedLayerIdx());
}

void KXLayerListViewController::makeActive(int layer)
{
    processor()->setActiveLayer(layers()[layer]);
    outlineView->reconfigureItems(); // others may be chosen with it
}

// ---- menus

void KXLayerListViewController::showMenu(KXLayerViewController& row, const QMouseEvent* press)
{
    Layers chosen;
    for (int layer : selection().selectedLayerIdxs())
        chosen.push_back(layers()[layer]);
    if (chosen.size() < 2)
        chosen = {row.viewModel->layer()};
    KXLayerMenuController::contextMenuForLayers(mainModel.lock(), chosen)->show(row.view(), press);
}

void KXLayerListViewController::editName(const KXNotification& notification)
{
    for (Item* item : outlineView->items()) {
        auto* row = static_cast<KXLayerViewController*>(item);
        if (notification.object != KXSender(row->viewModel->layer()))
            continue;
        mainModel->appState()->setLayersVisible(true);
        outlineView->scrollRectToVisible(outlineView->rectOfItem(row));
        row->editName();
    }
}
