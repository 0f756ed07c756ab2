#include "batch/KXBatchPreviewCell.h"

#include "batch/KXThumbBatchPreview.h"
#include "batch/PicturePreview.h"
#include "canvas/screenColors.h"
#include "controls/RemoveButton.h"
#include "controls/formControls.h"
#include "lists/dragFromView.h"
#include "menus/KXAppStyleMenuItem.h"
#include "menus/KXSuperMenu.h"
#include "menus/styles.h"
#include "processes/opening.h"
#include "resources/KXSLocalization.h"
#include "theme/painting.h"
#include "theme/theme.h"
#include "views/drawing.h"

#include <QAccessibleWidget>
#include <QApplication>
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
    , previewNotAvailableView(secondaryLabel(localized("No preview")))
    , spinner(new KXSSpinner)
    , m_deleteButton(new RemoveButton)
{
    static const bool isAccessible = (QAccessible::installFactory(accessibleCell), true);
    Q_UNUSED(isAccessible);

    auto* layers = new QGridLayout(this);
    layers->setContentsMargins(ringWidth + 1, ringWidth + 1, ringWidth + 1, ringWidth + 1);
    layers->addWidget(imagePreview, 0, 0);
    layers->addWidget(previewNotAvailableView, 0, 0, Qt::AlignCenter);
    previewNotAvailableView->hide();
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

void KXBatchPreviewCell::showPicture(const QUrl& url, KXThumbBatchPreview& from)
{
    setImageURL(url);
    m_thumbs.clear();
    if (const auto image = from.imageForURL(url))
        return setImage(*image);
    imagePreview->setPixmap({});
    spinner->startAnimation();
    m_thumbs.add(KXBatchImageThumbReady, &from, [this, &from](const QUrl& ready) {
        if (ready == m_imageURL)
            setImage(*from.imageForURL(ready));
    });
}

void KXBatchPreviewCell::setImage(const KXImage::Ref& image)
{
    hideSpinner();
    previewNotAvailableView->setVisible(!image);
    imagePreview->setPixmap(
        image ? QPixmap::fromImage(image->CGImage(screenColorsOf(*this))) : QPixmap());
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
    m_thumbs.clear();
    imagePreview->setPixmap({});
    previewNotAvailableView->hide();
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
    m_pressPosition = event->position().toPoint();
    event->setAccepted(m_isPressed);
}

void KXBatchPreviewCell::mouseMoveEvent(QMouseEvent* event)
{
    const QPoint way = event->position().toPoint() - m_pressPosition;
    if (draggable && m_isPressed && way.manhattanLength() >= QApplication::startDragDistance())
        drag();
}

void KXBatchPreviewCell::drag()
{
    m_isPressed = false; // a drop may end this cell
    const QPixmap picture = imagePreview->pixmap();
    dragFromView(this, batchBracketCellType, m_imageURL.toEncoded(),
        picture.isNull() ? imageRepresentation()
                         : picture.scaled(size(), Qt::KeepAspectRatio, Qt::SmoothTransformation));
}

void KXBatchPreviewCell::mouseReleaseEvent(QMouseEvent* event)
{
    if (std::exchange(m_isPressed, false) && rect().contains(event->position().toPoint()))
        click();
}

void KXBatchPreviewCell::contextMenuEvent(QContextMenuEvent*)
{
    const auto menu = KXSuperMenu::menu(applicationToolBarStyle());
    menu->addItem(KXAppStyleMenuItem::itemWithTitle(localized("Show in Folder"),
        [path = m_imageURL.toLocalFile()](KXSuperMenuItem*) { selectFile(path); }));
    menu->popup(QCursor::pos());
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
