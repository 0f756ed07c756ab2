#include "presets/KXPresetViewController.h"

#include "classes/classes.h"
#include "commands/KXUIReaction.h"
#include "commands/KXUIValidator.h"
#include "commands/notifications.h"
#include "document/failures.h"
#include "menus/styles.h"
#include "presets/KXPresetCellController.h"
#include "presets/KXPresetGroupSelectionController.h"
#include "presets/lookMenu.h"
#include "processor/KXPresetHelpers.h"
#include "reporting/KXStatistics.h"
#include "reports/events.h"
#include "resources/KXSLocalization.h"
#include "theme/theme.h"
#include "theme/uiProperties.h"
#include "views/KXAbstractScroller.h"

#include <QApplication>

static const bool registered = registerClass<KXPresetViewController, KXViewController>();

static constexpr QSize tileSize(170, 115);
static constexpr int widthOfButtons = 140, tileGap = 5, margin = 6, roomForScroller = 10;
static constexpr double secondsToThumbnails = 0.2;

KXPresetViewController::KXPresetViewController()
{
    m_thumbnailManager.wantedPresets = [this] { return wantedPresets(); };
    m_thumbnailManager.didUpdate = [this](const QString& uuid) { showThumbnail(uuid); };
    m_viewModel.addObserver(this);
}

// ---- the view

QWidget* KXPresetViewController::makeView()
{
    auto* view = new KXAbstractBackgroundView;
    view->setBackgroundColor(uiPropertiesColorForKey("KXPresetViewControllerBackgroundColorKey"));
    view->setFixedHeight(margin + tileSize.height() + roomForScroller);
    auto* columns = new QHBoxLayout(view);
    columns->setContentsMargins(0, 0, 0, 0);
    columns->setSpacing(0);
    addButtons(columns);
    addTiles(columns);
    return view;
}

void KXPresetViewController::viewDidLoad()
{
    m_observers.add(kKXAddPresetNotification, {}, [this](const std::shared_ptr<KXPreset>& preset) {
        selectPresetGroupWithIdentifier(preset->groupIdentifier());
        collectionView->revealItem(indexOf(preset->uuid()));
    });
    m_observers.add(kKXPresetAmountDidChangeNotification, {},
        [this](double step) { changeAmount([=](double amount) { return amount + step; }); });
    m_observers.add(kKXPresetAmountDidResetNotification, {},
        [this] { changeAmount([](double) { return 1; }); });
    m_list = LookList::withIdentifier(LookList::remembered()).value_or(LookList::lists().front());
    reloadPresets();
}

void KXPresetViewController::addButtons(QBoxLayout* columns)
{
    auto* rows = new QVBoxLayout;
    columns->addLayout(rows);
    rows->setContentsMargins(margin, margin, margin, roomForScroller);
    addOutlet(rows, groupButton, "groupButton");
    groupButton->setFixedWidth(widthOfButtons); // packs may have long names
    groupButton->setFlat(true);
    groupButton->setCheckable(true);
    groupButton->setPictogram("arrow_down");
    groupButton->setPictogramPosition(KXButton::Right);
    groupButton->setToolTip(localized("Groups of Looks"));
    QObject::connect(
        groupButton, &QAbstractButton::clicked, groupButton, [this] { groupAction(); });
    rows->addStretch();
    addOutlet(rows, createOverlayPresetButton, "createOverlayPresetButton");
    createOverlayPresetButton->setPictogram("adjustment_icon");
    createOverlayPresetButton->setText(localized("Second Look"));
    createOverlayPresetButton->setToolTip(
        localized("Adds a layer for another look on top of this one"));
    QObject::connect(createOverlayPresetButton, &QAbstractButton::clicked,
        createOverlayPresetButton,
        [this] { KXUIReaction(*mainModel).reactionMark(KXUIIdAddAdjustmentLayer); });
}

void KXPresetViewController::addTiles(QBoxLayout* columns)
{
    addOutlet(columns, collectionView, "presetsView");
    columns->setStretchFactor(collectionView, 1);
    collectionView->setAccessibleName(localized("Looks"));
    collectionView->setHorizontalScrollBar(new KXAbstractScroller(Qt::Horizontal, theme().hovered));
    collectionView->horizontalScrollBar()->setSingleStep( // the wheel moves on by three steps
        (tileSize.width() + tileGap) / 3);
    collectionView->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    collectionView->setCentersContent(true);
    collectionView->setDelegate(this);
    addOutlet(columns, alertTextField, "alertTextField");
    columns->setStretchFactor(alertTextField, 1);
    alertTextField->setAlignment(Qt::AlignCenter);
}

void KXPresetViewController::viewWillAppear() { updateThumbnails(0); }

void KXPresetViewController::viewDidDisappear() { m_thumbnailManager.cancelThumbnails(); }

// ---- the document

void KXPresetViewController::setMainModel(std::shared_ptr<KXDocument> model)
{
    KXViewController::setMainModel(model);
    view();
    m_viewModel.setMainModel(model);
}

std::vector<KXNotificationObserver> KXPresetViewController::notificationObserversForMainModel()
{
    const auto state = mainModel->appState();
    return {
        {KXKeyLeftOrRightArrowDidPressNotification, state,
            [this](bool isLeft) {
                isLeft ? collectionView->moveLeft() : collectionView->moveRight();
            }},
        {KXKeySelectPresetByIndexNotification, state,
            [this](int index) { collectionView->selectItemAtIndex(index); }},
        {KXKeySelectPresetGroupByIDNotification, state,
            [this](const QString& name) {
                static const QMap<QString, QString> names{
                    {"User Presets", userGroupIdentifier}, {"Favorite", LookList::favorites}};
                selectPresetGroupWithIdentifier(names.value(name, name));
            }},
        {KXPresetsShowGroupsPopoverNotification, state, [this] { groupButton->click(); }},
        // A cropped document shows its look while the change of mode still waits for the crop.
        {kKXTransitEndNotification, state, [this] { validateOverlayPresetButton(); }},
    };
}

void KXPresetViewController::processorDidChangeActiveLayer(KXPresetViewModel*)
{
    m_thumbnailManager.setImageProcessor(m_viewModel.imageProcessor());
    selectPresetGroupOfLayer();
    m_showTiles.start(0, [this] { // after the picture itself
        for (const int index : collectionView->visibleIndexes())
            showThumbnail(m_presets[index]->uuid());
    });
    updateThumbnails(0);
}

void KXPresetViewController::processorDidUpdate(KXPresetViewModel*)
{
    updateThumbnails(secondsToThumbnails);
}

// Undo and redo leave the list alone: whoever tries looks goes back and on to another one.
void KXPresetViewController::layerPresetDidChange(KXPresetViewModel* model)
{
    model->isRestoring() ? showSelection() : selectPresetGroupOfLayer();
}

// The look keeps it for the next time.
void KXPresetViewController::layerPresetAmountDidChange(KXPresetViewModel* model)
{
    if (const int index = selectedIndex(); index >= 0)
        m_presets[index]->setAmount(model->activeLayer()->effectsAmount());
}

void KXPresetViewController::changeAmount(const std::function<double(double amount)>& change)
{
    if (const auto layer = m_viewModel.activeLayer())
        layer->setEffectsAmount(change(layer->effectsAmount()));
}

// ---- groups

void KXPresetViewController::presetGroupsDidChange(KXPresetViewModel*)
{
    const bool isThere = LookList::withIdentifier(m_list.identifier).has_value();
    selectPresetGroupWithIdentifier(isThere ? m_list.identifier : LookList::all);
}

void KXPresetViewController::selectPresetGroupWithIdentifier(const QString& identifier)
{
    const auto list = LookList::withIdentifier(identifier);
    if (!list)
        return;
    const bool isAnother = list->identifier != m_list.identifier;
    m_list = *list;
    LookList::remember(m_list.identifier);
    reloadPresets();
    if (isAnother) {
        collectionView->scrollToPoint({});
        showSelection();
    }
}

void KXPresetViewController::reloadPresets()
{
    const bool staysInSight = collectionView->visibleIndexes().contains(selectedIndex());
    m_presets = m_list.looks();
    groupButton->setText(m_list.name.toUpper());
    collectionView->reloadData();
    collectionView->setVisible(!m_presets.empty());
    alertTextField->setVisible(m_presets.empty());
    const char* missing = m_list.identifier == LookList::favorites ? "You have no favorite"
                                                                   : "You have no custom user";
    alertTextField->setText(
        QString("%1 %2").arg(localized(missing), localized("KXCustKeyPresetTitlePresets")));
    staysInSight ? showSelection() : markSelection();
    updateThumbnails(0);
}

void KXPresetViewController::groupAction()
{
    const auto picker = std::make_shared<KXPresetGroupSelectionController>(m_list.identifier);
    picker->configureWithMaxHeight(view()->window()->height() - 250);
    picker->selectionCallback = m_guard([this](const LookList& list) {
        KXEditImageScreenAction::presetCategorySelectied(list.name).fire();
        m_popover->closePopover();
        selectPresetGroupWithIdentifier(list.identifier);
    });
    picker->deleteCallback = m_guard([this](const LookList& pack) {
        m_popover->closePopover();
        askToDeletePack(pack.group, view()->window());
    });
    m_popover = std::make_unique<KXSuperPopoverController>(picker, view()->window());
    m_popover->settings = popoverWithPresetsStyleSettings();
    m_popover->closeCallback = m_guard([this] { groupButton->setChecked(false); });
    constexpr int above = 16;
    m_popover->presentPopoverFromRect(groupButton->rect(), groupButton, above);
}

// ---- the look of the layer

int KXPresetViewController::selectedIndex() const
{
    return indexOf(m_viewModel.selectedPresetUUID());
}

int KXPresetViewController::indexOf(const QString& uuid) const
{
    const auto found = std::ranges::find_if(
        m_presets, [&](const auto& preset) { return preset->isAssociatedWithUUID(uuid); });
    return found == m_presets.end() ? -1 : int(found - m_presets.begin());
}

void KXPresetViewController::selectPresetGroupOfLayer()
{
    const QString uuid = m_viewModel.selectedPresetUUID();
    const auto preset = uuid.isEmpty() || selectedIndex() >= 0
        ? nullptr
        : KXPresetService::extractPresetWithUUID(uuid);
    preset ? selectPresetGroupWithIdentifier(preset->groupIdentifier()) : showSelection();
}

void KXPresetViewController::showSelection()
{
    markSelection();
    if (const int selected = selectedIndex(); selected >= 0)
        collectionView->revealItem(selected);
}

void KXPresetViewController::markSelection()
{
    if (collectionView->isAncestorOf(QApplication::focusWidget()))
        collectionView->setFocus(); // the slider with the focus may end
    const int selected = selectedIndex();
    collectionView->markItemAtIndex(selected);
    for (const int index : collectionView->visibleIndexes())
        static_cast<KXPresetCellController*>(collectionView->cellAtIndex(index))
            ->setPushed(index == selected ? m_viewModel.activeLayer() : nullptr);
    validateOverlayPresetButton();
}

void KXPresetViewController::validateOverlayPresetButton()
{
    createOverlayPresetButton->setEnabled(mainModel && !m_viewModel.selectedPresetUUID().isEmpty()
        && KXUIValidator(*mainModel).enabledMark(KXUIIdAddAdjustmentLayer));
}

void KXPresetViewController::didSelectItemAtIndex(int index)
{
    const auto preset = m_presets[index];
    if (index != selectedIndex()) {
        KXStatistics::presetAppliedWithName(preset->name(), preset->groupIdentifier());
        KXEditImageScreenAction::presetSelected(preset->name()).fire();
        KXUIReaction(*mainModel).reactionMark(KXUIIdPresetSelect, QVariant::fromValue(preset));
    }
}

// ---- tiles

QSize KXPresetViewController::sizeForCell() { return tileSize; }

QSize KXPresetViewController::spacingBetweenCells() { return {tileGap, 0}; }

QMargins KXPresetViewController::insets() { return {0, margin, 0, 0}; }

QSize KXPresetViewController::contentSize()
{
    return {numberOfCells() * (tileSize.width() + tileGap) + tileGap, tileSize.height()};
}

QWidget* KXPresetViewController::cellForItemAtIndex(int index, QWidget* reusable)
{
    auto* cell
        = reusable ? static_cast<KXPresetCellController*>(reusable) : new KXPresetCellController;
    const auto preset = m_presets[index];
    cell->setPreset(preset);
    cell->setPicture(m_thumbnailManager.thumbnail(preset->uuid()));
    cell->setPushed(index == selectedIndex() ? m_viewModel.activeLayer() : nullptr);
    cell->favoriteDidClick = [=, this](bool isFavorite) { setFavorite(preset, isFavorite); };
    cell->makeContextMenu = [=, this] {
        return lookMenu(preset, view()->window(), m_guard([=, this] { updatePreset(preset); }));
    };
    return cell;
}

void KXPresetViewController::setFavorite(const std::shared_ptr<KXPreset>& preset, bool isFavorite)
{
    KXPresetService::setFavorite(isFavorite, preset->uuid());
    if (m_list.identifier == LookList::favorites)
        m_reload.start(0, [this] { reloadPresets(); }); // when the clicked cell has come to its end
}

void KXPresetViewController::updatePreset(const std::shared_ptr<KXPreset>& preset)
{
    if (const auto layer = m_viewModel.activeLayer())
        succeeded(KXPresetHelpers::updatePreset(preset, layer), "The look could not be saved.",
            view()->window());
}

// ---- thumbnails

void KXPresetViewController::updateThumbnails(double delay)
{
    if (!view()->isVisible())
        return;
    m_thumbnailManager.setSize((QSizeF(tileSize) * collectionView->devicePixelRatio()).toSize());
    m_thumbnailManager.updateThumbnails(delay);
}

// Those in sight come first. The others are ready when they are scrolled to.
KXPresets KXPresetViewController::wantedPresets() const
{
    KXPresets wanted;
    for (const int index : collectionView->visibleIndexes())
        wanted.push_back(m_presets[index]);
    wanted.insert(wanted.end(), m_presets.begin(), m_presets.end());
    return wanted;
}

void KXPresetViewController::showThumbnail(const QString& uuid)
{
    for (const int index : collectionView->visibleIndexes())
        if (m_presets[index]->uuid() == uuid)
            static_cast<KXPresetCellController*>(collectionView->cellAtIndex(index))
                ->setPicture(m_thumbnailManager.thumbnail(uuid));
}
