/*
 * One row of the catalog, which reports what the pointer does and leaves the answer to its owner.
 * Row turns mouse events into the three callbacks, the owner calls setSelect(), and update() then
 * sets the color and the star. The callbacks must be set before events arrive, since calling an
 * empty std::function throws. The filter is held by reference and has to outlive the cell.
 */
#include "catalog/KXEffectSelectionCellController.h"

#include "catalog/filterLists.h"
#include "controls/formControls.h"
#include "resources/KXSLocalization.h"
#include "theme/theme.h"
#include "views/KXAbstractBackgroundView.h"

#include <QMouseEvent>

static constexpr int kHeight = 28;

class KXEffectSelectionCellController::Row : public KXAbstractBackgroundView {
public:
    explicit Row(const KXEffectSelectionCellController& cell)
        : m_cell(cell)
    {
        setFixedHeight(kHeight);
    }

protected:
    void enterEvent(QEnterEvent* event) override
    {
        m_cell.pointerDidMove(event->globalPosition().toPoint());
    }
    void leaveEvent(QEvent*) override { m_cell.pointerDidLeave(); }
    void mousePressEvent(QMouseEvent* event) override
    {
        // Only the left button is taken; other presses go on to the parent.
        event->setAccepted(event->button() == Qt::LeftButton);
        m_isPressed = event->isAccepted();
        m_cell.pointerDidMove(event->globalPosition().toPoint()); // a finger comes from nowhere
    }
    // Qt's default would handle it as another press. Left empty, it keeps m_isPressed false, so
    // the second release chooses nothing.
    void mouseDoubleClickEvent(QMouseEvent*) override { } // its first click has added the filter
    void mouseMoveEvent(QMouseEvent* event) override
    {
        // While the button is held, Qt sends the moves to the row pressed first, also over other
        // rows, hence the position on the screen.
        m_cell.pointerDidMove(event->globalPosition().toPoint());
    }
    void mouseReleaseEvent(QMouseEvent* event) override
    {
        const auto choose = m_cell.pointerDidChoose; // a copy: the row may end
        // The flag is reset before the call, because nothing of the row may be touched after it.
        if (event->button() == Qt::LeftButton && std::exchange(m_isPressed, false))
            choose();
    }

private:
    const KXEffectSelectionCellController& m_cell;
    bool m_isPressed = false;
};

KXEffectSelectionCellController::KXEffectSelectionCellController(
    const FilterKind& filter, const QString& itemName)
    : m_filter(filter)
    , m_itemName(itemName)
{
}

QWidget* KXEffectSelectionCellController::makeView()
{
    auto* view = new Row(*this);
    auto* columns = new QHBoxLayout(view);
    columns->setContentsMargins(theme().margin, 0, 4, 0);
    addOutlet(columns, lblItemName, "lblItemName");
    lblItemName->setText(m_itemName);
    lblItemName->setFont(kitFont(12));
    columns->addStretch();
    addOutlet(columns, btnFavorite, "btnFavorite");
    btnFavorite->setFlat(true);
    btnFavorite->setCheckable(true);
    btnFavorite->setFocusPolicy(Qt::NoFocus); // the keyboard leads from row to row
    btnFavorite->setPictogram("favorite_preset");
    btnFavorite->setPushedFontColor(theme().accent);
    btnFavorite->setToolTip(localized("Favorite"));
    btnFavorite->setChecked(favoriteFilters().contains(m_filter.identifier));
    // clicked comes from the user and not from setChecked(), so filling in the state above writes
    // no favorite.
    QObject::connect(btnFavorite, &QAbstractButton::clicked, view, [this](bool isFavorite) {
        setFavoriteFilter(m_filter.identifier, isFavorite);
        update();
    });
    update();
    return view;
}

void KXEffectSelectionCellController::setSelect(bool isSelected)
{
    m_isSelected = isSelected;
    static_cast<Row*>(view())->setBackgroundColor(isSelected ? theme().hovered : QColor());
    update();
}

void KXEffectSelectionCellController::update()
{
    const bool isFavorite = btnFavorite->isChecked();
    setTextColor(lblItemName, isFavorite ? theme().accent : theme().text);
    // A favorite shows its star without the pointer, another filter only while it is selected.
    btnFavorite->setVisible(isFavorite || m_isSelected);
}
