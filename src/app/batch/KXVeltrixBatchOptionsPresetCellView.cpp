#include "batch/KXVeltrixBatchOptionsPresetCellView.h"

#include "controls/RemoveButton.h"
#include "resources/pictures.h"
#include "theme/painting.h"
#include "theme/theme.h"

#include <QHBoxLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QPainter>

static constexpr int rowHeight = 28, iconSide = 16;

KXVeltrixBatchOptionsPresetCellView::KXVeltrixBatchOptionsPresetCellView(
    const QString& title, const QString& iconName)
    : titleEditField(new KXEditableTextField)
    , m_deleteButton(new RemoveButton)
{
    setFixedHeight(rowHeight);
    setFocusPolicy(Qt::TabFocus);
    setAttribute(Qt::WA_Hover);
    setAccessibleName(title);
    auto* columns = new QHBoxLayout(this);
    columns->setContentsMargins(8, 2, 2, 2);
    columns->setSpacing(6);
    auto* icon = new QLabel; // also an empty one: all names stand in line
    icon->setFixedWidth(iconSide);
    if (!iconName.isEmpty())
        icon->setPixmap(properImageNamed(iconName).pixmap(iconSide));
    columns->addWidget(icon);
    titleEditField->setText(title);
    titleEditField->setDoubleClickToEdit(true);
    titleEditField->setAttribute(Qt::WA_TransparentForMouseEvents);
    columns->addWidget(titleEditField, 1);
    columns->addWidget(m_deleteButton);
    m_deleteButton->hidesAtRest = true;
    m_deleteButton->hide();
}

void KXVeltrixBatchOptionsPresetCellView::setEditable(
    std::function<bool(const QString& title)> shouldEndEditing,
    std::function<void(const QString& title)> didEndEditing, std::function<void()> didDelete)
{
    titleEditField->setAttribute(Qt::WA_TransparentForMouseEvents, false);
    titleEditField->shouldEndEditing = std::move(shouldEndEditing);
    titleEditField->didEndEditing = std::move(didEndEditing);
    m_deleteButton->setFocusPolicy(Qt::TabFocus);
    m_deleteButton->setAccessibleDescription(accessibleName());
    m_deleteButton->show();
    connect(m_deleteButton, &QAbstractButton::clicked, this,
        [report = std::move(didDelete)] { report(); });
}

void KXVeltrixBatchOptionsPresetCellView::setSelected(bool isSelected)
{
    m_isSelected = isSelected;
    setProperty("selected", isSelected);
    update();
}

void KXVeltrixBatchOptionsPresetCellView::select()
{
    if (const auto report = didSelect) // a copy: the list may be made anew
        report();
}

void KXVeltrixBatchOptionsPresetCellView::mousePressEvent(QMouseEvent*) { select(); }

void KXVeltrixBatchOptionsPresetCellView::keyPressEvent(QKeyEvent* event)
{
    if (event->key() == Qt::Key_Space || event->key() == Qt::Key_Return)
        return select();
    if (event->key() == Qt::Key_F2 && m_deleteButton->isVisible())
        return titleEditField->setEditingEnabled(true);
    QWidget::keyPressEvent(event);
}

void KXVeltrixBatchOptionsPresetCellView::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    if (m_isSelected || underMouse())
        paintShape(painter, rect(), theme().cornerRadius,
            m_isSelected ? theme().selection : theme().hovered);
    if (showsFocus(this))
        paintFocus(painter, rect(), theme().cornerRadius);
}
