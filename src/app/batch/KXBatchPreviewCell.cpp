#include "batch/KXBatchPreviewCell.h"

#include "batch/PicturePreview.h"
#include "controls/RemoveButton.h"
#include "notifications/KXObservers.h"
#include "theme/painting.h"
#include "theme/theme.h"
#include "views/drawing.h"

#include <QAccessibleWidget>
#include <QGridLayout>
#include <QMouseEvent>
#include <QPainter>
#include <QTextDocument>

static constexpr int ringWidth = 2;

namespace {

class AccessibleCell : public QAccessibleWidget {
public:
    explicit AccessibleCell(KXBatchPreviewCell* cell)
        : QAccessibleWidget(cell, QAccessible::ListItem)
    {
    }

    QString text(QAccessible::Text kind) const override
    {
        return kind == QAccessible::Name ? cell()->imageURL().fileName()
                                         : QAccessibleWidget::text(kind);
    }

    QAccessible::State state() const override
    {
        QAccessible::State state = QAccessibleWidget::state();
        state.selectable = true;
        state.selected = cell()->selected();
        return state;
    }

    QStringList actionNames() const override { return {pressAction()}; }

    void doAction(const QString& name) override
    {
        if (name == pressAction() && cell()->isEnabled())
            cell()->click();
    }

private:
    KXBatchPreviewCell* cell() const { return static_cast<KXBatchPreviewCell*>(widget()); }
};

QAccessibleInterface* accessibleCell(const QString&, QObject* object)
{
    auto* cell = dynamic_cast<KXBatchPreviewCell*>(object);
    return cell ? new AccessibleCell(cell) : nullptr;
}

} // namespace

KXBatchPreviewCell::KXBatchPreviewCell(QWidget* parent)
    : QWidget(parent)
    , imagePreview(new PicturePreview(PicturePreview::Fit::Fill))
    , spinner(new KXSSpinner)
    , m_deleteButton(new RemoveButton)
{
    static const bool isAccessible = (QAccessible::installFactory(accessibleCell), true);
    Q_UNUSED(isAccessible);

    auto* layers = new QGridLayout(this);
    layers->setContentsMargins(ringWidth + 1, ringWidth + 1, ringWidth + 1, ringWidth + 1);
    layers->addWidget(imagePreview, 0, 0);
    layers->addWidget(spinner, 0, 0, Qt::AlignCenter);
    layers->addWidget(m_deleteButton, 0, 0, Qt::AlignTop | Qt::AlignRight);
    m_deleteButton->hide();

    connect(m_deleteButton, &QAbstractButton::clicked, this, [this] {
        if (const auto report = deleteCallback) // a copy: the cell may end meanwhile
            report(QUrl(m_imageURL));
    });
}

void KXBatchPreviewCell::setImageURL(const QUrl& url)
{
    m_imageURL = url;
    setToolTip(url.isEmpty() ? QString() : Qt::convertFromPlainText(url.fileName()));
}

void KXBatchPreviewCell::setSelected(bool isSelected)
{
    m_isSelected = isSelected;
    update();
}

void KXBatchPreviewCell::hideSpinner() { spinner->stopAnimation(); }

QPixmap KXBatchPreviewCell::imageRepresentation() { return ::imageRepresentation(this); }

void KXBatchPreviewCell::prepareForReuse()
{
    imagePreview->setPixmap({});
    setImageURL({});
    setSelected(false);
    hideSpinner();
}

void KXBatchPreviewCell::click()
{
    setSelected(!m_isSelected);
    postNotificationName(
        KXBatchCellSelected, this, {.url = m_imageURL, .isSelected = m_isSelected});
}

void KXBatchPreviewCell::enterEvent(QEnterEvent*)
{
    m_deleteButton->setVisible(bool(deleteCallback));
}

void KXBatchPreviewCell::leaveEvent(QEvent*) { m_deleteButton->hide(); }

void KXBatchPreviewCell::mousePressEvent(QMouseEvent* event)
{
    m_isPressed = event->button() == Qt::LeftButton;
    event->setAccepted(m_isPressed);
}

void KXBatchPreviewCell::mouseReleaseEvent(QMouseEvent* event)
{
    if (std::exchange(m_isPressed, false) && rect().contains(event->position().toPoint()))
        click();
}

void KXBatchPreviewCell::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    const double radius = theme().cornerRadius + ringWidth;
    const QRectF ground = QRectF(rect()).adjusted(ringWidth, ringWidth, -ringWidth, -ringWidth);
    paintShape(painter, ground, theme().cornerRadius, theme().field);
    if (m_isSelected)
        paintShape(painter, rect(), radius, {}, theme().accent, ringWidth);
}
