/*
 * Runs the catalog panel: a menu of categories, a search field, the rows and a tooltip for the row
 * under the pointer. A change of category, search text or active layer leads to reloadRows(),
 * which fills m_rows from the FilterCatalog and lets the table fetch its cells through child().
 * The pointer's row is m_selectedCell, changed in select(), and both the tooltip and the choice by
 * mouse go by it. A chosen filter ends in addFilter(), which changes the active layer and posts a
 * notification.
 */
#include "catalog/KXEffectSelectionController.h"

#include "catalog/KXFiltersCatalogSectionHeaderController.h"
#include "classes/classes.h"
#include "commands/KXUIReaction.h"
#include "controls/formControls.h"
#include "defaults/KXUserDefaults.h"
#include "menus/KXAppStyleMenuItem.h"
#include "reports/events.h"
#include "resources/KXSLocalization.h"
#include "theme/theme.h"
#include "views/KXAbstractScroller.h"
#include "views/KXArrowCursorView.h"

static const bool registered = registerClass<KXEffectSelectionController, KXViewController>();

static constexpr char tooltipKey[] = "KXFiltersCatalogTooltipEnabledKey";
static constexpr int kWidth = 240;

// ---- the view

QWidget* KXEffectSelectionController::makeView()
{
    auto* view = new KXArrowCursorView;
    view->setBackgroundColor(theme().panel);
    view->setFixedWidth(kWidth);
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins(0, theme().spacing, 0, 0);
    rows->setSpacing(theme().spacing);
    auto* head = new QHBoxLayout;
    head->setContentsMargins(theme().margin - 6, 0, 4, 0);
    rows->addLayout(head);
    addOutlet(head, groupsMenuBtn, "groupsMenuBtn");
    groupsMenuBtn->setFlat(true);
    groupsMenuBtn->makeMenu = [this] { return makeGroupsMenu(); };
    head->addStretch();
    addOutlet(head, tooltipBtn, "tooltipBtn");
    tooltipBtn->setFlat(true);
    tooltipBtn->setCheckable(true);
    tooltipBtn->setPictogram("info_icon");
    tooltipBtn->setToolTip(localized("Explain Filters"));
    tooltipBtn->setChecked(KXUserDefaults::standardUserDefaults().boolForKey(tooltipKey));
    QObject::connect(tooltipBtn, &QAbstractButton::clicked, view, [this](bool isOn) {
        KXUserDefaults::standardUserDefaults().setObject(isOn, tooltipKey);
        tuneTooltipForSelectedCell();
    });

    auto* search = new QHBoxLayout;
    search->setContentsMargins(theme().margin, 0, theme().margin, 0);
    rows->addLayout(search);
    addOutlet(search, searchField, "searchField");
    searchField->cancelled = [this] { close(); };
    // Typing takes the search to All, and the menu can narrow it again. Emptying the field keeps
    // the category instead of going back to the one before the search.
    QObject::connect(searchField, &QLineEdit::textChanged, view, [this](const QString& text) {
        if (text.isEmpty())
            reloadRows();
        else
            selectFiltersCategory(FilterCatalog::All);
    });

    nothingFoundLabel = secondaryLabel(localized("No filter found"));
    nothingFoundLabel->setObjectName("nothingFoundLabel");
    nothingFoundLabel->setContentsMargins(theme().margin, 0, theme().margin, 0);
    nothingFoundLabel->hide();
    rows->addWidget(nothingFoundLabel);

    addOutlet(rows, tableView, "tableView");
    tableView->setVerticalScrollBar(new KXAbstractScroller(Qt::Vertical, theme().hovered));
    rows->setStretchFactor(tableView, 1);
    // The search keeps the keys while one chooses. Beside the catalog they are the picture's again.
    m_presses.emplace(view, [this, view](QWidget* pressed, Qt::MouseButton) {
        if (pressed != view && !view->isAncestorOf(pressed))
            searchField->clearFocus();
        return false;
    });
    return view;
}

void KXEffectSelectionController::viewWillAppear()
{
    // The delegate comes first, since a reload asks it for the cells.
    tableView->setDelegate(this);
    selectFiltersCategory(m_category);
    searchField->setFocus();
}

void KXEffectSelectionController::viewDidDisappear()
{
    // The tooltip is a child of the window and wouldn't vanish with the catalog; selecting nothing
    // deletes it.
    select(nullptr);
    searchField->clear();
}

// ---- the document

void KXEffectSelectionController::setMainModel(std::shared_ptr<KXDocument> model)
{
    // The observer is taken from the old model while mainModel still holds it. For the new one the
    // flag is read once by hand, so that the categories are right before its first change. A null
    // model only detaches.
    if (mainModel)
        mainModel->appState()->settings<KXVelDebugModel>()->removeObserver(this);
    KXViewController::setMainModel(model);
    if (!model)
        return;
    auto* debugModel = model->appState()->settings<KXVelDebugModel>();
    debugModel->addObserver(this);
    debugModelDidChangeShowDevelopFiltersFlag(debugModel);
}

// The rows depend on the active layer, by the names for raw ones and by what can still be added,
// hence the reload.
std::vector<KXNotificationObserver> KXEffectSelectionController::notificationObserversForMainModel()
{
    return {
        {kKXTransitStartNotification, mainModel->appState(),
            [this](const Transit& transit) {
                if (!belongsTo(transit.fromMode, ModeFamily::Effect))
                    close();
            }},
        {kKXImageProcessorActiveLayerDidChange, mainModel->imageProcessor(),
            [this] { reloadRows(); }},
    };
}

void KXEffectSelectionController::close() { mainModel->appState()->setFilterCatalogVisible(false); }

// ---- groups

void KXEffectSelectionController::debugModelDidChangeShowDevelopFiltersFlag(KXVelDebugModel* model)
{
    // If the chosen category goes away with the flag, All takes its place: with the flag off the
    // ids end at 8, so Develop, 10, isn't found.
    m_catalog.setShowsDevelopFilters(model->showDevelopFilters());
    const auto categories = m_catalog.categories();
    const bool isThere = std::ranges::find(categories, m_category) != categories.end();
    selectFiltersCategory(isThere ? m_category : int(FilterCatalog::All));
}

std::shared_ptr<KXSuperMenu> KXEffectSelectionController::makeGroupsMenu()
{
    auto menu = KXSuperMenu::menu(applicationStyle());
    menu->settings.senderPosition = 1;
    for (const int category : m_catalog.categories()) {
        if (category == FilterCatalog::Essential)
            menu->addItem(KXSuperMenuItem::separatorItem());
        auto* item = KXAppStyleMenuItem::itemWithTitle(
            localized(FilterCatalog::categoryNameForId(category)),
            m_guard([=, this](KXSuperMenuItem*) { selectFiltersCategory(category); }));
        item->setCheckable(true);
        item->setChecked(category == m_category);
        menu->addItem(item);
    }
    return menu;
}

void KXEffectSelectionController::selectFiltersCategory(int category)
{
    m_category = category;
    // Without a view the category is only remembered; viewWillAppear() applies it.
    if (!isViewLoaded())
        return;
    groupsMenuBtn->setText(localized(FilterCatalog::categoryNameForId(category)));
    reloadRows();
}

// ---- the rows

void KXEffectSelectionController::reloadRows()
{
    const auto picture = mainModel ? mainModel->imageProcessor() : nullptr;
    // Notifications can come while the catalog is hidden or there is no active layer; the old rows
    // stay then.
    if (!isViewLoaded() || !view()->isVisible() || !picture || !picture->activeLayer())
        return;
    // Done before the cells are replaced, as m_selectedCell points to one of them. m_rows must be
    // complete before reloadData(), because child() and didSelectItemAtIndex() look up the table's
    // index in it.
    select(nullptr);
    m_rows.clear();
    const KXLayer& layer = *picture->activeLayer();
    for (const auto& group : m_catalog.groups(m_category, layer, searchField->text())) {
        if (!group.title.isEmpty())
            m_rows.push_back({nullptr, group.title});
        for (const FilterKind* filter : group.filters)
            m_rows.push_back({filter, FilterCatalog::nameOf(*filter, layer)});
    }
    // A group that is empty without a search, such as Favorites before one is marked, shows no
    // message.
    nothingFoundLabel->setVisible(m_rows.empty() && !searchField->text().isEmpty());
    tableView->reloadData();
    tableView->verticalScrollBar()->setValue(0);
}

std::shared_ptr<KXBundleViewController> KXEffectSelectionController::child(int index)
{
    const auto& [filter, title] = m_rows[index];
    if (!filter)
        return std::make_shared<KXFiltersCatalogSectionHeaderController>(title, index > 0);
    const auto cell = std::make_shared<Cell>(*filter, title);
    cell->pointerDidMove = [this](QPoint onScreen) {
        const auto isAt = [onScreen](const QWidget* widget) {
            return widget->rect().contains(widget->mapFromGlobal(onScreen));
        };
        Cell* found = nullptr;
        // A held pointer reports to the row pressed first, so the row is looked up by place. Over
        // a section header the cast gives null, which selects nothing.
        for (auto* item : tableView->items())
            if (isAt(item->view()) && isAt(tableView->viewport())) // else it is scrolled away
                found = dynamic_cast<Cell*>(item);
        select(found);
    };
    cell->pointerDidLeave = [this] { select(nullptr); };
    cell->pointerDidChoose = [this] {
        // The filter is that of the selected cell, not of the one pressed: drag from one row to
        // another and the latter is added, let go outside the rows and none is. addFilter() may
        // replace the cells, so only the controller is used afterwards.
        if (!m_selectedCell)
            return;
        addFilter(m_selectedCell->filter());
        searchField->beginAnew();
    };
    return cell;
}

void KXEffectSelectionController::select(Cell* cell)
{
    // Each move of the pointer comes here, so staying on a row mustn't place the tooltip again.
    if (cell == m_selectedCell)
        return;
    if (m_selectedCell)
        m_selectedCell->setSelect(false);
    m_selectedCell = cell;
    if (cell)
        cell->setSelect(true);
    tuneTooltipForSelectedCell();
}

void KXEffectSelectionController::tuneTooltipForSelectedCell()
{
    if (!m_selectedCell || !tooltipBtn->isChecked()) {
        delete m_tooltip;
        return;
    }
    // As a child of the window the tooltip can lie beside the catalog, so both rectangles are
    // mapped to the window.
    QWidget* window = view()->window();
    if (!m_tooltip)
        m_tooltip = new FilterTooltip(window);
    const auto placeOf = [window](QWidget* widget) {
        return QRect(widget->mapTo(window, QPoint()), widget->size());
    };
    m_tooltip->showFilter(m_selectedCell->filter(), m_selectedCell->lblItemName->text(),
        placeOf(m_selectedCell->view()), placeOf(view()));
}

// ---- adding

void KXEffectSelectionController::didSelectItemAtIndex(int index, const QMouseEvent*)
{
    // Headers carry no filter and do nothing. This way goes by the index and needs no selected
    // cell.
    if (const FilterKind* filter = m_rows[index].filter)
        addFilter(*filter);
}

void KXEffectSelectionController::addFilter(const FilterKind& filter)
{
    const auto picture = mainModel->imageProcessor();
    if (!picture || !picture->canAddNewFilters())
        return;
    const auto layer = picture->activeLayer();
    const auto added = FilterCatalog::addFilter(filter, layer);
    // Posted once the filter is in the layer, so that receivers find it there.
    postNotificationName(KXLayerDidAddAdjustLayerNotification, layer, added);
    KXEditImageScreenAction::filterAdded(added->name()).fire();
    if (filter.isDevelopment) // it can't be added again
        reloadRows();
}
