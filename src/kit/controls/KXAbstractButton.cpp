#include "controls/KXAbstractButton.h"

#include "controls/plainTitle.h"
#include "processes/opening.h"
#include "resources/pictures.h"
#include "theme/painting.h"
#include "theme/states.h"
#include "theme/theme.h"

#include <QKeyEvent>
#include <QPainter>

static constexpr int kGap = 5; // between picture and text
static constexpr int kArrow = 10;
static constexpr double kHighlightSeconds = 0.1;

// The icon theme has signs of one color, other pictures have their own colors.
static bool isSign(const QIcon& picture) { return !picture.name().isEmpty(); }

// Those that tell of a menu or of something folded are drawn, as large as in all controls.
static Qt::ArrowType arrowIn(const QIcon& picture)
{
    const QString name = picture.name();
    return name == "go-down" ? Qt::DownArrow : name == "go-next" ? Qt::RightArrow : Qt::NoArrow;
}

KXAbstractButton::KXAbstractButton(QWidget* parent)
    : QAbstractButton(parent)
{
    setFocusPolicy(Qt::TabFocus);
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    setFont(kitFont());
    setIconSize({16, 16});
    connect(this, &QAbstractButton::clicked, this, [this] { openLink(m_hyperlink); });
}

void KXAbstractButton::setText(const QString& text) { setPlainTitle(this, text); }

void KXAbstractButton::changeShape()
{
    updateGeometry();
    update();
}

void KXAbstractButton::setFlat(bool isFlat)
{
    m_isFlat = isFlat;
    changeShape();
}

void KXAbstractButton::setDefault(bool isDefault)
{
    m_isDefault = isDefault;
    update();
}

void KXAbstractButton::setNormalStateImage(const QIcon& image)
{
    m_normalStateImage = image;
    changeShape();
}

void KXAbstractButton::setPushedStateImage(const QIcon& image)
{
    m_pushedStateImage = image;
    update();
}

void KXAbstractButton::setPictogram(const QString& name) { setPictogram(properImageNamed(name)); }

void KXAbstractButton::setPictogram(const QIcon& picture)
{
    setIcon(picture);
    changeShape();
}

void KXAbstractButton::setPushedPictogram(const QString& name)
{
    setPushedPictogram(properImageNamed(name));
}

void KXAbstractButton::setPushedPictogram(const QIcon& picture)
{
    m_pushedPictogram = picture;
    update();
}

void KXAbstractButton::setPictogramPosition(int position)
{
    m_pictogramPosition = position;
    changeShape();
}

void KXAbstractButton::setFontColor(const QColor& color)
{
    m_fontColor = color;
    update();
}

void KXAbstractButton::setPushedFontColor(const QColor& color)
{
    m_pushedFontColor = color;
    update();
}

void KXAbstractButton::setMouseOverFontColor(const QColor& color)
{
    m_mouseOverFontColor = color;
    update();
}

void KXAbstractButton::setTextOffset(QPoint offset)
{
    m_textOffset = offset;
    changeShape();
}

void KXAbstractButton::setAdditionalSpace(int width)
{
    m_additionalSpace = width;
    changeShape();
}

void KXAbstractButton::setHyperlink(const QString& link)
{
    m_hyperlink = link;
    setCursor(link.isEmpty() ? Qt::ArrowCursor : Qt::PointingHandCursor);
}

bool KXAbstractButton::showsText() const
{
    return !text().isEmpty() && m_pictogramPosition != Alone;
}

bool KXAbstractButton::hasGround() const { return showsText() && !m_isFlat; }

int KXAbstractButton::widthOf(const QString& text) const
{
    return int(std::ceil(QFontMetricsF(font()).horizontalAdvance(text))) + 1; // letters hang over
}

int KXAbstractButton::margin() const { return !showsText() ? 4 : m_isFlat ? 6 : 10; }

bool KXAbstractButton::hasPictogram() const
{
    return !icon().isNull() || !m_pushedPictogram.isNull();
}

QSize KXAbstractButton::pictogramSize() const
{
    return showsText() && arrowIn(pictogram()) ? QSize(kArrow, kArrow) : iconSize();
}

// The width that pictogram and offset take from the text.
int KXAbstractButton::widthBesideText() const
{
    return std::abs(m_textOffset.x()) + (hasPictogram() ? pictogramSize().width() + kGap : 0);
}

int KXAbstractButton::roomForText() const { return width() - 2 * margin() - widthBesideText(); }

bool KXAbstractButton::isTextCut() const
{
    return showsText() && fontMetrics().horizontalAdvance(text()) > roomForText();
}

int KXAbstractButton::widthWithText(int textWidth) const
{
    const int content = showsText() ? widthBesideText() + textWidth : iconSize().width();
    return 2 * margin() + content + m_additionalSpace;
}

QSize KXAbstractButton::sizeHint() const
{
    const int height
        = std::max({theme().controlHeight, fontMetrics().height() + 8, iconSize().height() + 8});
    const QSize natural(widthWithText(widthOf(text())), height);
    if (isSign(m_normalStateImage))
        return natural;
    return natural.expandedTo(m_normalStateImage.availableSizes().value(0));
}

QSize KXAbstractButton::minimumSizeHint() const
{
    return {std::min(widthWithText(widthOf("Mm…")), sizeHint().width()), sizeHint().height()};
}

bool KXAbstractButton::event(QEvent* event)
{
    if (event->type() == QEvent::ToolTipChange && text().isEmpty())
        setAccessibleName(toolTip()); // a picture tells a screen reader nothing
    return QAbstractButton::event(event);
}

void KXAbstractButton::showMouseOver(bool isOver)
{
    m_highlighting.start(
        kHighlightSeconds, [this, from = m_highlight, to = double(isOver)](double progress) {
            m_highlight = from + (to - from) * progress;
            update();
        });
    if (const auto report = isOver ? mouseEnteredBlock : mouseExitedBlock)
        report();
}

void KXAbstractButton::enterEvent(QEnterEvent*) { showMouseOver(true); }

void KXAbstractButton::leaveEvent(QEvent*) { showMouseOver(false); }

// One that hides while a menu is open isn't told that the pointer left.
void KXAbstractButton::hideEvent(QHideEvent*)
{
    m_highlighting.stop();
    m_highlight = 0;
}

void KXAbstractButton::keyPressEvent(QKeyEvent* event)
{
    const bool isReturn = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    if (isReturn && !event->isAutoRepeat())
        click();
    else
        QAbstractButton::keyPressEvent(event);
}

QIcon KXAbstractButton::stateImage() const
{
    if (isChecked() && !m_pushedStateImage.isNull())
        return m_pushedStateImage;
    return m_normalStateImage;
}

QIcon KXAbstractButton::pictogram() const
{
    return isChecked() && !m_pushedPictogram.isNull() ? m_pushedPictogram : icon();
}

QColor KXAbstractButton::contentColor() const
{
    if (!isEnabled())
        return theme().disabledText;
    if (m_isDefault)
        return theme().accentText;
    if (isChecked() && m_pushedFontColor.isValid())
        return m_pushedFontColor;
    if (underMouse() && m_mouseOverFontColor.isValid())
        return m_mouseOverFontColor;
    if (m_fontColor.isValid())
        return m_fontColor;
    return isChecked() ? theme().accent : theme().text;
}

void KXAbstractButton::paintGround(QPainter& painter) const
{
    const auto paint = [&](QColor color, double alpha = 1) {
        color.setAlphaF(alpha);
        paintShape(painter, rect(), theme().cornerRadius, color);
    };
    if (!isEnabled()) {
        if (hasGround())
            paint(theme().raised, 0.5);
        return;
    }
    if (m_isDefault) {
        paint(isDown() ? theme().accent.darker(115) : theme().accent);
        paint(theme().accent.lighter(108), isDown() ? 0 : m_highlight);
        return;
    }
    if (isDown()) {
        paint(theme().pressed);
        return;
    }
    const bool isStrong = isChecked() && hasGround(); // a row of pushed signs stays calm
    if (isChecked() || hasGround())
        paint(isStrong ? theme().selection : theme().raised);
    paint(isStrong ? theme().selection.lighter(115) : theme().hovered, m_highlight);
}

void KXAbstractButton::paintPicture(
    QPainter& painter, const QIcon& picture, const QRect& place) const
{
    if (const Qt::ArrowType arrow = arrowIn(picture))
        return paintChevron(painter, middle(place, kArrow), arrow, contentColor());
    painter.setOpacity(isEnabled() || isSign(picture) ? 1 : 0.4);
    paintIcon(painter, picture, place, isSign(picture) ? contentColor() : QColor());
    painter.setOpacity(1);
}

QRect KXAbstractButton::pictogramPlace(int textWidth) const
{
    QRect place({}, pictogramSize());
    place.moveCenter(rect().center());
    if (!showsText())
        return place;
    if (m_pictogramPosition == Right)
        place.moveRight(rect().right() - margin());
    else
        place.moveLeft((width() - widthBesideText() - textWidth) / 2);
    return place;
}

void KXAbstractButton::paintText(QPainter& painter, const QString& shown, int textWidth) const
{
    int x = margin();
    if (m_pictogramPosition != Right) {
        const int end = (width() + widthBesideText() + textWidth) / 2;
        x = end - textWidth - std::abs(m_textOffset.x());
    }
    x += std::max(0, m_textOffset.x());
    painter.setPen(contentColor());
    painter.drawText(QRect(x, m_textOffset.y(), textWidth, height()),
        Qt::AlignLeft | Qt::AlignVCenter | Qt::TextSingleLine, shown);
}

void KXAbstractButton::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    const QIcon image = stateImage();
    if (image.isNull() || isSign(image))
        paintGround(painter);
    paintPicture(painter, image, isSign(image) ? pictogramPlace(0) : rect());

    const QString shown
        = showsText() ? fontMetrics().elidedText(text(), Qt::ElideRight, roomForText()) : QString();
    paintPicture(painter, pictogram(), pictogramPlace(widthOf(shown)));
    paintText(painter, shown, widthOf(shown));
    if (showsFocus(this))
        (m_isDefault ? paintFocusOnAccent : paintFocus)(painter, rect(), theme().cornerRadius);
}
