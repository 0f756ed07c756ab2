#include "text/KXEditableTextField.h"

#include "theme/painting.h"
#include "theme/theme.h"

#include <QApplication>
#include <QKeyEvent>
#include <QPainter>
#include <QStyleOptionFrame>
#include <QValidator>
#include <QWindow>

#include <algorithm>

KXEditableTextField::KXEditableTextField(QWidget* parent)
    : QLineEdit(parent)
{
    QObject::connect(this, &QLineEdit::textChanged, this, [this] { setRefused(false); });
}

void KXEditableTextField::setDoubleClickToEdit(bool isOn)
{
    m_isDoubleClickToEdit = isOn;
    setReadOnly(isLabel());
    setFocusPolicy(isLabel() ? Qt::NoFocus : Qt::StrongFocus);
    update();
}

void KXEditableTextField::setEditingEnabled(bool isEnabled)
{
    const QPointer<QWidget> self = this;
    if (isEnabled) {
        begin();
        setFocus();
    } else if (!finishEditing() && self) {
        endWithOldText();
    }
}

void KXEditableTextField::begin()
{
    if (isEditing())
        return;

    m_oldText = text();
    m_presses = std::make_unique<WindowPresses>(this, [this](QWidget* pressed, Qt::MouseButton) {
        const bool isOutside = pressed != this && !isAncestorOf(pressed);
        return isOutside && !finishEditing();
    });
    qApp->installEventFilter(this);
    if (m_isDoubleClickToEdit)
        setDoubleClickToEdit(true); // no label while editing
    selectAll();
}

static QString mended(const QString& text, const QValidator* validator)
{
    QString mendedText = text;
    int cursor = 0;
    validator->fixup(mendedText);
    return validator->validate(mendedText, cursor) == QValidator::Acceptable ? mendedText : text;
}

// Whether editing may end with this text, after the validator has mended what it can.
bool KXEditableTextField::isTextAccepted()
{
    if (validator() && !hasAcceptableInput())
        setText(mended(text(), validator()));

    const QPointer<QWidget> self = this;
    const auto ask = shouldEndEditing; // a copy: it may be replaced or end this field
    const bool isAccepted = hasAcceptableInput() && (!ask || ask(text()));
    if (self)
        setRefused(!isAccepted);
    return isAccepted && self;
}

void KXEditableTextField::setRefused(bool isRefused)
{
    m_isRefused = isRefused;
    update();
}

bool KXEditableTextField::finishEditing()
{
    if (!isEditing())
        return true;
    if (!isTextAccepted())
        return false;
    end();
    return true;
}

void KXEditableTextField::endWithOldText()
{
    setText(m_oldText);
    end();
}

void KXEditableTextField::end()
{
    const QPointer<QWidget> self = this;
    reportEnd();
    if (self && !isEditing())
        clearFocus(); // keys are commands again
}

void KXEditableTextField::reportEnd()
{
    m_presses.reset();
    qApp->removeEventFilter(this);
    if (m_isDoubleClickToEdit)
        setDoubleClickToEdit(true); // a label again
    deselect();
    if (const auto report = didEndEditing)
        report(text());
}

// Qt takes sign and decimals for words of their own, but they belong to the number.
static bool isNumber(const QString& text)
{
    return std::ranges::none_of(
        text, [](QChar character) { return character.isLetter() || character.isSpace(); });
}

bool KXEditableTextField::event(QEvent* event)
{
    const auto type = event->type();
    const bool isFromMouse = type == QEvent::MouseButtonPress || type == QEvent::MouseMove
        || type == QEvent::MouseButtonRelease || type == QEvent::MouseButtonDblClick;
    if (isLabel() && isEnabled() && type == QEvent::MouseButtonDblClick
        && static_cast<QMouseEvent*>(event)->button() == Qt::LeftButton) {
        setEditingEnabled(true);
        m_isBeginningPress = true;
        return true;
    }
    if (isLabel() && (isFromMouse || type == QEvent::ContextMenu)) {
        event->ignore();
        return true;
    }
    if (m_isBeginningPress && isFromMouse) { // else a shaky hand would lose the selection
        m_isBeginningPress = type != QEvent::MouseButtonRelease;
        return true;
    }
    if (type == QEvent::MouseButtonDblClick && isEditing() && isNumber(text())) {
        selectAll();
        m_isBeginningPress = true;
        return true;
    }
    return QLineEdit::event(event);
}

// Escape leaves the text before it closes a popover around it, which would take the new text.
bool KXEditableTextField::eventFilter(QObject* receiver, QEvent* event)
{
    const bool isPress = event->type() == QEvent::KeyPress;
    if ((!isPress && event->type() != QEvent::ShortcutOverride) || !hasFocus()
        || receiver != window()->windowHandle() || QApplication::activePopupWidget()
        || static_cast<QKeyEvent*>(event)->key() != Qt::Key_Escape)
        return false;

    if (isPress)
        endWithOldText();
    event->accept();
    return true;
}

void KXEditableTextField::keyPressEvent(QKeyEvent* event)
{
    if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter)
        finishEditing();
    else if (event->key() == Qt::Key_Escape && isEditing())
        endWithOldText();
    else
        QLineEdit::keyPressEvent(event);
}

// Moves on by Tab. Qt also calls this when the field gets disabled.
bool KXEditableTextField::focusNextPrevChild(bool isNext)
{
    if (!isEnabled())
        setEditingEnabled(false);
    if (!isEditing())
        return QLineEdit::focusNextPrevChild(isNext);
    if (!isTextAccepted())
        return true;

    const QPointer<QWidget> self = this;
    reportEnd(); // first, because it may change the text of the next field
    if (!self)
        return true;
    if (isNext && nextKeyView)
        nextKeyView->setFocus(Qt::TabFocusReason);
    else
        QLineEdit::focusNextPrevChild(isNext);
    if (!isEditing())
        clearFocus(); // there was no other view
    return true;
}

void KXEditableTextField::focusInEvent(QFocusEvent* event)
{
    QLineEdit::focusInEvent(event);
    if (isReadOnly() || isEditing())
        return;
    begin();
    m_isBeginningPress = event->reason() == Qt::MouseFocusReason;
}

void KXEditableTextField::focusOutEvent(QFocusEvent* event)
{
    QLineEdit::focusOutEvent(event);
    const auto reason = event->reason();
    if (reason != Qt::ActiveWindowFocusReason && reason != Qt::PopupFocusReason
        && reason != Qt::MenuBarFocusReason)
        setEditingEnabled(false);
}

void KXEditableTextField::hideEvent(QHideEvent* event)
{
    QLineEdit::hideEvent(event);
    if (!event->spontaneous())
        setEditingEnabled(false);
}

void KXEditableTextField::paintEvent(QPaintEvent* event)
{
    if (isLabel())
        return paintLabel();
    QLineEdit::paintEvent(event);
    if (m_isRefused) {
        QPainter painter(this);
        paintShape(painter, rect(), theme().cornerRadius, {}, theme().warning, 1.5);
    }
}

// The text stands where it will stand while editing.
void KXEditableTextField::paintLabel()
{
    QStyleOptionFrame panel;
    initStyleOption(&panel);
    QRect place = style()->subElementRect(QStyle::SE_LineEditContents, &panel, this);
    place = place.marginsRemoved(textMargins()).adjusted(2, 0, -2, 0); // as Qt's line edit does
    place.setTop(place.top() + (place.height() - fontMetrics().height() + 1) / 2);
    place.setHeight(fontMetrics().height());

    QPainter painter(this);
    const QString shown = fontMetrics().elidedText(text(), Qt::ElideRight, place.width());
    style()->drawItemText(
        &painter, place, int(alignment()), palette(), isEnabled(), shown, QPalette::Text);
}
