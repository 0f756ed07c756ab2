#include "text/KXFineTuneTextField.h"

#include "theme/painting.h"
#include "theme/theme.h"

#include <QAccessibleWidget>
#include <QKeyEvent>
#include <QPainter>

namespace {

class AccessibleFineTune : public QAccessibleWidget {
public:
    explicit AccessibleFineTune(KXFineTuneTextField* field)
        : QAccessibleWidget(field, QAccessible::Slider)
    {
    }

    QString text(QAccessible::Text kind) const override
    {
        const QString own = QAccessibleWidget::text(kind); // given by a panel
        const bool isShown
            = kind == QAccessible::Value || (kind == QAccessible::Name && own.isEmpty());
        return isShown ? field()->text() : own;
    }
    QStringList actionNames() const override { return {increaseAction(), decreaseAction()}; }
    void doAction(const QString& action) override
    {
        if (field()->isEnabled() && actionNames().contains(action))
            field()->dragBy(action == increaseAction() ? 1 : -1);
    }

private:
    KXFineTuneTextField* field() const { return static_cast<KXFineTuneTextField*>(widget()); }
};

} // namespace

static QAccessibleInterface* accessibleFineTune(const QString&, QObject* object)
{
    auto* field = dynamic_cast<KXFineTuneTextField*>(object);
    return field ? new AccessibleFineTune(field) : nullptr;
}

KXFineTuneTextField::KXFineTuneTextField(QWidget* parent)
    : QLabel(parent)
{
    static const bool once = (QAccessible::installFactory(accessibleFineTune), true);
    Q_UNUSED(once);
    setFocusPolicy(Qt::TabFocus);
    setCursor(m_cursor);
    updateLook();
}

void KXFineTuneTextField::setCustomCursor(const QCursor& cursor)
{
    m_cursor = cursor;
    setCustomCursorEnabled(m_isCursorEnabled);
}

void KXFineTuneTextField::setCustomCursorEnabled(bool isEnabled)
{
    m_isCursorEnabled = isEnabled;
    if (isEnabled)
        setCursor(m_cursor);
    else
        unsetCursor();
}

void KXFineTuneTextField::dragBy(double delta)
{
    const QPointer<QWidget> self = this;
    begin(0);
    moveTo(delta);
    if (self)
        end();
}

void KXFineTuneTextField::begin(double x)
{
    m_x = x;
    m_hasMoved = false;
    updateLook();
}

void KXFineTuneTextField::moveTo(double x)
{
    if (!m_x || x == *m_x)
        return;

    const double delta = x - std::exchange(m_x, x).value();
    m_hasMoved = true;
    if (const auto report = valueDidChangeHandler) // a copy: it may be replaced or end this field
        report(delta);
}

void KXFineTuneTextField::end()
{
    if (!m_x)
        return;

    m_x.reset();
    updateLook();
    const auto report = valueDidEndChangingHandler;
    if (m_hasMoved && report)
        report();
}

// The text may move while it changes, so places are those on the screen.
void KXFineTuneTextField::mousePressEvent(QMouseEvent* event)
{
    event->setAccepted(event->button() == Qt::LeftButton);
    if (event->isAccepted())
        begin(event->globalPosition().x());
}

void KXFineTuneTextField::mouseMoveEvent(QMouseEvent* event)
{
    moveTo(event->globalPosition().x());
}

void KXFineTuneTextField::mouseReleaseEvent(QMouseEvent* event)
{
    if (event->button() == Qt::LeftButton)
        end();
}

void KXFineTuneTextField::keyPressEvent(QKeyEvent* event)
{
    const int key = event->key();
    if (key == Qt::Key_Right || key == Qt::Key_Up)
        dragBy(1);
    else if (key == Qt::Key_Left || key == Qt::Key_Down)
        dragBy(-1);
    else
        QLabel::keyPressEvent(event);
}

void KXFineTuneTextField::hideEvent(QHideEvent* event)
{
    QLabel::hideEvent(event);
    end();
}

bool KXFineTuneTextField::event(QEvent* event)
{
    const auto type = event->type();
    if (type == QEvent::Enter || type == QEvent::Leave || type == QEvent::EnabledChange)
        updateLook();
    const bool isDone = QLabel::event(event);
    if (type == QEvent::EnabledChange && !isEnabled())
        end(); // no release will come
    return isDone;
}

// Brighter where it can be dragged.
void KXFineTuneTextField::updateLook()
{
    const bool isBright = m_x || underMouse() || !isEnabled();
    setForegroundRole(isBright ? QPalette::WindowText : QPalette::PlaceholderText);
}

void KXFineTuneTextField::paintEvent(QPaintEvent* event)
{
    QLabel::paintEvent(event);
    if (!showsFocus(this))
        return;
    QPainter painter(this);
    paintFocus(painter, rect(), theme().cornerRadius);
}
