#include "presets/KXPresetGroupSelectionController.h"

#include "controls/RemoveButton.h"
#include "presets/PictureTile.h"
#include "processes/opening.h"
#include "resources/KXSLocalization.h"
#include "resources/KXServiceUtils.h"
#include "resources/pictures.h"
#include "theme/theme.h"
#include "views/KXAbstractScroller.h"

static constexpr int columns = 5, gap = 10;
static constexpr QSize cellSize(140, 94);

static QString linkToMoreLooks()
{
    return KXServiceUtils::externalProperties()["KXPresetPopUpMorePresets"].toString();
}

KXPresetGroupSelectionController::KXPresetGroupSelectionController(
    const QString& selectedIdentifier)
    : m_lists(LookList::lists())
    , m_selectedIdentifier(selectedIdentifier)
{
    if (!linkToMoreLooks().isEmpty())
        m_lists.push_back({.identifier = LookList::more,
            .name = localized("KXCustKeyGetMorePresets"),
            .pictogram = "get_more_presets"});
}

QWidget* KXPresetGroupSelectionController::makeView()
{
    collectionView = new KXSCollectionView;
    collectionView->setObjectName("groupsView");
    collectionView->setAccessibleName(localized("Groups of Looks"));
    collectionView->setVerticalScrollBar(new KXAbstractScroller(Qt::Vertical, theme().hovered));
    collectionView->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    collectionView->setFixedWidth(columns * (cellSize.width() + gap) + gap);
    collectionView->setAllowsMultipleSelection(true); // so arrows only lead there, Return chooses
    collectionView->setDelegate(this);
    const auto selected = std::ranges::find(m_lists, m_selectedIdentifier, &LookList::identifier);
    if (selected != m_lists.end())
        collectionView->markItemAtIndex(int(selected - m_lists.begin()));
    return collectionView;
}

void KXPresetGroupSelectionController::configureWithMaxHeight(int height)
{
    const int rows = (numberOfCells() + columns - 1) / columns;
    const int wanted = rows * (cellSize.height() + gap) + gap;
    view()->setFixedHeight(std::clamp(height, cellSize.height() + 2 * gap, wanted));
}

QSize KXPresetGroupSelectionController::sizeForCell() { return cellSize; }

QSize KXPresetGroupSelectionController::spacingBetweenCells() { return {gap, gap}; }

QMargins KXPresetGroupSelectionController::insets() { return {0, gap, 0, gap}; }

QWidget* KXPresetGroupSelectionController::cellForItemAtIndex(int index, QWidget*)
{
    const LookList& list = m_lists[index];
    auto* cell = new PictureTile;
    const QImage picture = list.picture();
    cell->setPicture(picture);
    if (picture.isNull())
        cell->setPictogram(properImageNamed(list.pictogram));
    cell->setSelected(list.identifier == m_selectedIdentifier);
    cell->setName(list.name, cell->isSelected() ? theme().accent : theme().text);
    if (list.group && !list.group->path().isEmpty()) {
        auto* deleteButton = new RemoveButton(cell);
        deleteButton->hidesAtRest = true;
        deleteButton->move(cellSize.width() - deleteButton->width() - 2, 2);
        QObject::connect(deleteButton, &QAbstractButton::clicked, cell, [this, list] {
            if (const auto report = deleteCallback) // a copy: the picker may end
                report(list);
        });
    }
    return cell;
}

void KXPresetGroupSelectionController::didSelectItemAtIndex(int index)
{
    if (m_lists[index].identifier == LookList::more)
        return openLink(linkToMoreLooks());
    if (const auto report = selectionCallback)
        report(LookList(m_lists[index]));
}
