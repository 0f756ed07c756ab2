#include "sheets/KXSheet.h"

#include "animation/alpha.h"
#include "sheets/innerFocus.h"
#include "theme/theme.h"
#include "theme/uiProperties.h"
#include "views/KXAbstractBackgroundView.h"
#include "views/spokenDialog.h"
#include "views/subviews.h"

#include <QApplication>
#include <QKeyEvent>
#include <QPainter>
#include <QVBoxLayout>

static const double secondsToFadeIn = 0.15;
static const int panelRadius = 8;

static QWidget* makePanel(QWidget* content)
{
    auto* panel = new KXAbstractBackgroundView;
    panel->setBackgroundColor(
        uiPropertiesColorForKey("KXSuperMenuApplicationStyleBackgroundColorWithoutBlurKey"));
    panel->setBorderColor(theme().line);
    panel->setCornerRadius(panelRadius);
    auto* layout = new QVBoxLayout(panel);
    layout->setContentsMargins({});
    layout->addWidget(content);
    return panel;
}

KXSheet::KXSheet(QWidget* window, QWidget* content)
    : QWidget(window->window())
    , m_content(content)
{
    setAttribute(Qt::WA_NoMousePropagation);
    setCursor(Qt::ArrowCursor);
    setAcceptDrops(true); // to refuse them in place of the window
    (new QVBoxLayout(this))->addWidget(makePanel(content), 0, Qt::AlignCenter);
    followSizeOfParent(this);
    speakAsDialog(this);
    hide();
}

void KXSheet::begin()
{
    m_focusBehind = window()->focusWidget();
    setAlpha(this, 0);
    raise();
    show();
    fadeTo(this, 1, secondsToFadeIn);

    // The first control doesn't get the focus by itself: whoever goes on typing could press Cancel.
    QWidget* wished = m_content->focusWidget();
    (wished ? wished : this)->setFocus(Qt::PopupFocusReason);
    connect(qApp, &QApplication::focusChanged, this, &KXSheet::keepFocus);
}

void KXSheet::end()
{
    disconnect(qApp, nullptr, this, nullptr);
    if (QWidget* focused = window()->focusWidget(); focused && isAncestorOf(focused))
        focused->clearFocus();
    if (m_focusBehind)
        m_focusBehind->setFocus(Qt::PopupFocusReason);
    hide();
    deleteLater();
}

KXSheet* KXSheet::attachedSheet(QWidget* window)
{
    if (!window)
        return nullptr;
    const QObjectList views = window->window()->children(); // the one in front is the last
    for (auto view = views.rbegin(); view != views.rend(); ++view) {
        auto* sheet = dynamic_cast<KXSheet*>(*view);
        if (sheet && !sheet->isHidden())
            return sheet;
    }
    return nullptr;
}

// Views behind may ask for the focus while they are rebuilt. They get it afterwards.
void KXSheet::keepFocus(QWidget* old, QWidget* now)
{
    if (!now || now->window() != window() || attachedSheet(this) != this || isAncestorOf(now))
        return;
    m_focusBehind = now;
    (old && isAncestorOf(old) ? old : this)->setFocus(Qt::OtherFocusReason);
}

bool KXSheet::event(QEvent* event)
{
    switch (event->type()) {
    case QEvent::ShortcutOverride: // shortcuts of the window are keys, too
        // Quitting is always possible.
        if (static_cast<QKeyEvent*>(event)->matches(QKeySequence::Quit))
            return QWidget::event(event);
        [[fallthrough]];
    case QEvent::KeyPress:
    case QEvent::KeyRelease:
        QWidget::event(event);
        event->accept();
        return true;
    case QEvent::DragEnter: // else the window behind would be asked
        event->accept();
        return true;
    case QEvent::DragMove:
    case QEvent::Drop:
        event->ignore();
        return true;
    default:
        return QWidget::event(event);
    }
}

bool KXSheet::focusNextPrevChild(bool next)
{
    moveFocusInside(this, next);
    return true; // never out to the views behind
}

void KXSheet::paintEvent(QPaintEvent*)
{
    QColor dimmed = theme().window;
    dimmed.setAlphaF(0.6F);
    QPainter(this).fillRect(rect(), dimmed);
}
