#include "window/KXHistoryPopoverController.h"

#include "commands/KXUIReaction.h"
#include "resources/KXSLocalization.h"
#include "theme/painting.h"
#include "theme/theme.h"
#include "views/KXAbstractScroller.h"

#include <QListWidget>
#include <QPainter>
#include <QStyledItemDelegate>

static constexpr int kPopoverWidth = 280, kRowHeight = 22, kMostRows = 18, kCheckMark = 24;

// ---- a row: a check mark at the present step, its name, and at the right the value that was set

enum StepRole { LevelRole = Qt::UserRole, ValueRole, CurrentRole, UndoneRole };

namespace {

class StepPainter : public QStyledItemDelegate {
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    QSize sizeHint(const QStyleOptionViewItem&, const QModelIndex&) const override
    {
        return {0, kRowHeight};
    }

    void paint(
        QPainter* painter, const QStyleOptionViewItem& row, const QModelIndex& step) const override
    {
        const bool isHighlighted = row.state & QStyle::State_Selected;
        if (isHighlighted)
            paintShape(*painter, row.rect, theme().cornerRadius, theme().selection);
        if (step.data(CurrentRole).toBool())
            paintCheckMark(
                *painter, QRect(row.rect.topLeft() + QPoint(6, 4), QSize(14, 14)), theme().accent);

        const bool isDimmed = step.data(UndoneRole).toBool() && !isHighlighted;
        const QRect text = row.rect.adjusted(kCheckMark, 0, -theme().spacing, 0);
        QString value = step.data(ValueRole).toString();
        value.replace('-', QChar(0x2212)); // as sliders show it
        const int valueWidth = row.fontMetrics.horizontalAdvance(value);
        painter->setFont(row.font);
        painter->setPen(isDimmed ? theme().disabledText : theme().secondaryText);
        painter->drawText(text, Qt::AlignRight | Qt::AlignVCenter, value);
        painter->setPen(isDimmed ? theme().disabledText : theme().text);
        painter->drawText(text, Qt::AlignLeft | Qt::AlignVCenter,
            row.fontMetrics.elidedText(step.data().toString(), Qt::ElideRight,
                text.width() - valueWidth - theme().spacing));
    }
};

} // namespace

// ---- the view

QWidget* KXHistoryPopoverController::makeView()
{
    auto* view = new QWidget;
    view->setFixedWidth(kPopoverWidth);
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins(4, 0, 4, 4);
    rows->setSpacing(4);

    addOutlet(rows, tableView, "tableView");
    tableView->setAccessibleName(localized("History"));
    tableView->setItemDelegate(new StepPainter(tableView));
    tableView->setVerticalScrollBar(new KXAbstractScroller(Qt::Vertical, theme().hovered));
    tableView->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    tableView->setFrameShape(QFrame::NoFrame);
    tableView->setMouseTracking(true);
    tableView->viewport()->setAutoFillBackground(false);
    tableView->setFont(kitFont(12));

    addOutlet(rows, refreshButton, "refreshButton");
    refreshButton->setFlat(true);
    refreshButton->setPictogram("btn_reset");
    refreshButton->setText(localized("Return to First Step"));
    QObject::connect(
        refreshButton, &QAbstractButton::clicked, view, [this] { btnRefreshPressed(); });
    return view;
}

void KXHistoryPopoverController::viewDidLoad()
{
    const auto jump = [this](const QListWidgetItem* step) {
        didSelectCellWithLevel(step->data(LevelRole).toLongLong());
    };
    QObject::connect(tableView, &QListWidget::itemClicked, tableView, jump);
    QObject::connect(tableView, &QListWidget::itemActivated, tableView, jump);
    // Pointer and keys share one highlight, as in a menu.
    QObject::connect(tableView, &QListWidget::itemEntered, tableView,
        [this](QListWidgetItem* step) { tableView->setCurrentItem(step); });
    reloadTable();
}

std::vector<KXNotificationObserver> KXHistoryPopoverController::notificationObserversForMainModel()
{
    const auto reload = [this] { reloadTable(); };
    return {
        // Of any history: a tool may have its own for a while.
        {KXHistoryCurrentLevelDidChangeNotification, {}, reload},
        {KXMainModelDidChangeHistoryManagerNotification, mainModel, reload},
    };
}

static bool isCut(const QListWidgetItem& step)
{
    const QFontMetrics font(step.listWidget()->font());
    const int room = kPopoverWidth - kCheckMark - 4 * theme().spacing;
    return font.horizontalAdvance(step.text() + step.data(ValueRole).toString()) > room;
}

void KXHistoryPopoverController::reloadTable()
{
    if (!isViewLoaded() || !mainModel)
        return;
    const auto history = mainModel->historyManager();
    const qint64 current = history->currentLevelOfHistory();
    const int count = int(history->levelsOfHistory());
    while (tableView->count() < count)
        new QListWidgetItem(tableView);
    while (tableView->count() > count)
        delete tableView->takeItem(tableView->count() - 1);
    for (int row = 0; row < count; ++row) {
        const qint64 level = count - row - 1;
        QListWidgetItem* step = tableView->item(row);
        step->setText(localized(history->actionNameOfLevel(level)));
        step->setData(ValueRole, history->additionalInfoOfLevel(level));
        step->setToolTip(isCut(*step) ? step->text() : QString());
        step->setData(LevelRole, level);
        step->setData(CurrentRole, level == current);
        step->setData(UndoneRole, level > current);
    }
    tableView->setFixedHeight(kRowHeight * std::clamp(count, 1, kMostRows));
    // The arrow keys start at the present step.
    tableView->setCurrentRow(int(count - current - 1), QItemSelectionModel::Clear);
}

// ---- jumps

void KXHistoryPopoverController::didSelectCellWithLevel(qint64 level)
{
    const auto history = mainModel->historyManager();
    if (level != history->currentLevelOfHistory())
        KXUIReaction(*mainModel).reactionMark(KXUIIdHistorySelectLevel);
    history->setCurrentLevelOfHistory(level);
}

void KXHistoryPopoverController::btnRefreshPressed()
{
    KXUIReaction(*mainModel).reactionMark(KXUIIdHistoryRefresh);
    mainModel->historyManager()->setCurrentLevelOfHistory(0);
    tableView->scrollToBottom();
}
