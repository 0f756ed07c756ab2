#include "menus/KXSuperMenu.h"

#include "menus/HeldReports.h"
#include "menus/MenuStyle.h"
#include "menus/menuAccessibility.h"
#include "theme/compositing.h"

#include <QKeyEvent>
#include <QScreen>
#include <QStyleOption>
#include <QWindow>

static void call(std::function<void()> callback) // a copy: it may replace itself
{
    if (callback)
        callback();
}

static void perform(KXSuperMenuItem::Action action, KXSuperMenuItem* item)
{
    if (action)
        action(item);
}

KXSuperMenu::KXSuperMenu(const KXSuperMenuSettings& initialSettings)
    : settings(initialSettings)
{
    makeMenusAccessible();
    setStyle(&MenuStyle::shared());
    setAttribute(Qt::WA_TranslucentBackground, isCompositing());
    connect(this, &QMenu::aboutToShow, this, [this] { open(); });
}

std::shared_ptr<KXSuperMenu> KXSuperMenu::menu(const KXSuperMenuSettings& settings)
{
    return std::make_shared<KXSuperMenu>(settings);
}

QList<KXSuperMenuItem*> KXSuperMenu::itemArray() const
{
    QList<KXSuperMenuItem*> items;
    for (QAction* action : actions()) {
        if (auto* item = dynamic_cast<KXSuperMenuItem*>(action))
            items << item;
    }
    return items;
}

void KXSuperMenu::addItem(KXSuperMenuItem* item) { insertItem(item, int(actions().size())); }

void KXSuperMenu::insertItem(KXSuperMenuItem* item, int atIndex)
{
    if (!item)
        return;
    if (KXSuperMenu* old = item->parentMenu())
        old->removeAction(item);
    item->setParent(this);
    insertAction(actions().value(atIndex), item);
}

void KXSuperMenu::removeItem(KXSuperMenuItem* item)
{
    if (!item || item->parent() != this)
        return;
    removeAction(item);
    item->setParent(nullptr);
    callLater(0, [item = QPointer(item)] {
        if (item && !item->parent())
            delete item;
    });
}

void KXSuperMenu::removeItems()
{
    for (KXSuperMenuItem* item : itemArray())
        removeItem(item);
}

KXSuperMenuItem* KXSuperMenu::itemWithTag(int tag) const
{
    const auto items = itemArray();
    const auto found = std::ranges::find(items, tag, &KXSuperMenuItem::tag);
    return found == items.end() ? nullptr : *found;
}

KXSuperMenu* KXSuperMenu::parentMenu() const
{
    const auto* item = dynamic_cast<KXSuperMenuItem*>(menuAction());
    return item ? item->parentMenu() : nullptr;
}

// Wayland places a menu beside the window that it belongs to. The menu closes with it.
static void attach(QWidget* menu, const QWidget* toWindow)
{
    menu->winId();
    QWindow* window = toWindow ? toWindow->windowHandle() : nullptr;
    if (!window)
        return;
    menu->windowHandle()->setTransientParent(window);
    QObject::connect(window, &QWindow::visibleChanged, menu, &QWidget::hide, Qt::UniqueConnection);
}

void KXSuperMenu::openFrom(QWidget* sender, std::function<void()> popUp)
{
    const auto begin = [menu = QPointer(this), from = QPointer(sender), popUp = std::move(popUp)] {
        if (!menu || !from || menu->isVisible())
            return;
        menu->open(); // first, because its size depends on its items
        attach(menu, from->window());
        popUp();
    };
    if (m_isOpen) // an action of this menu shows it again: first tell that it has closed
        callLater(0, begin);
    else
        begin();
}

void KXSuperMenu::show(QWidget* sender, const QMouseEvent* withEvent)
{
    if (withEvent)
        openFrom(sender, [this, at = withEvent->globalPosition().toPoint()] { popup(at); });
    else
        openFrom(sender, [=, this] { popup(placeAt(sender)); });
}

void KXSuperMenu::showOver(QWidget* sender, KXSuperMenuItem* item)
{
    openFrom(sender, [this, sender, over = QPointer(item)] {
        const QRect row = actionGeometry(over);
        const QRect screen = sender->screen()->availableGeometry();
        QPoint place = sender->mapToGlobal(QPoint(0, (sender->height() - row.height()) / 2));
        place -= row.topLeft();
        place.setY(
            std::max(screen.top(), std::min(place.y(), screen.bottom() - sizeHint().height())));
        popup(place);
        setActiveAction(over);
    });
}

QPoint KXSuperMenu::placeAt(const QWidget* sender) const
{
    const QRect place(sender->mapToGlobal(QPoint()), sender->size());
    const QSize size = sizeHint();
    const QRect screen = sender->screen()->availableGeometry();

    const int middle = place.left() + place.width() / 2;
    int x = settings.senderPosition == 1 ? place.left()
        : settings.senderPosition == 2   ? place.right() + 1 - size.width()
                                         : middle - size.width() / 2;
    x = std::clamp(x + settings.popoverOffset.x(), middle - size.width(), middle);

    const int below = place.bottom() + 1 + settings.offsetsFromPositionView.bottom();
    const int above = place.top() - settings.offsetsFromPositionView.top() - size.height();
    const bool fitsBelow = below + size.height() <= screen.bottom() + 1;
    const bool fitsAbove = above >= screen.top();
    const bool isAbove = fitsAbove && (settings.arrowDirection == 16 || !fitsBelow);
    return {x, (isAbove ? above : below) + settings.popoverOffset.y()};
}

void KXSuperMenu::open()
{
    if (std::exchange(m_isOpen, true))
        return;
    m_self = weak_from_this().lock();
    if (const KXSuperMenu* parent = parentMenu())
        attach(this, parent);
    useMargins();

    call(menuNeedsUpdate);
    const QList<KXSuperMenuItem*> all = itemArray();
    const std::vector<QPointer<KXSuperMenuItem>> items(all.begin(), all.end());
    for (const auto& item : items) {
        if (item && item->parent() == this) // validating an earlier item may have removed this one
            item->prepare();
    }
    // Now, because Qt places a submenu's first row beside its item before the submenu opens.
    for (const KXSuperMenuItem* item : itemArray()) {
        if (auto* submenu = dynamic_cast<KXSuperMenu*>(item->menu()))
            submenu->useMargins();
    }
    call(showCallback);
}

void KXSuperMenu::useMargins()
{
    setContentsMargins(0, settings.topMargin, 0, settings.bottomMargin);
}

void KXSuperMenu::hideAll()
{
    const HeldReports held;
    if (KXSuperMenu* parent = parentMenu())
        parent->hideAll();
    hide();
}

void KXSuperMenu::choose(KXSuperMenuItem* item)
{
    if (!item || item->parent() != this)
        return;
    if (!m_isOpen)
        item->prepare();
    if (!item->canBeChosen())
        return;
    if (item->multiClickable && isVisible())
        return clickWithoutClosing(item);

    HeldReports held;
    m_preview.cancel();
    held.addChoice(
        [menu = QPointer(this), self = weak_from_this().lock(), chosen = QPointer(item)] {
            if (chosen)
                perform(chosen->action, chosen);
            if (menu)
                call(menu->applyCallback);
        });
    hideAll();
}

void KXSuperMenu::setVisible(bool visible)
{
    const HeldReports held;
    QMenu::setVisible(visible);
}

bool KXSuperMenu::event(QEvent* event)
{
    const HeldReports held;
    const bool isDone = QMenu::event(event);
    if (event->type() != QEvent::Paint)
        followHighlight();
    return isDone;
}

void KXSuperMenu::hideEvent(QHideEvent* event)
{
    QMenu::hideEvent(event); // hides its submenu, which reports first
    m_preview.cancel();
    HeldReports().add([menu = QPointer(this)] {
        if (menu)
            menu->reportEnd();
    });
}

void KXSuperMenu::reportEnd()
{
    if (!std::exchange(m_isOpen, false))
        return;
    m_previewed = nullptr;
    // Whoever hid it may still be using it.
    callLater(0, [self = std::exchange(m_self, nullptr)] {});
    call(closeCallback);
}

void KXSuperMenu::followHighlight()
{
    auto* item = isVisible() ? dynamic_cast<KXSuperMenuItem*>(activeAction()) : nullptr;
    if (item == m_highlighted)
        return;
    m_preview.cancel();
    const QPointer<KXSuperMenuItem> left = std::exchange(m_highlighted, item);
    HeldReports().add([menu = QPointer(this), left, entered = QPointer(item)] {
        if (left && left->itemEntered)
            std::function(left->itemEntered)(false);
        if (entered && entered->itemEntered)
            std::function(entered->itemEntered)(true);
        if (menu && entered)
            menu->highlight(entered);
    });
}

void KXSuperMenu::highlight(KXSuperMenuItem* item)
{
    if (item != m_previewed)
        m_previewed = nullptr;
    if (!settings.applyOnMouseOver || !isVisible() || m_previewed)
        return;
    // A sweep over ten looks must not load ten files.
    m_preview.start(0.1, [this, waiting = QPointer(item)] {
        if (waiting)
            preview(waiting);
    });
}

void KXSuperMenu::preview(KXSuperMenuItem* item)
{
    m_previewed = item;
    if (item->highlightAction)
        perform(item->highlightAction, item);
    else if (item->implicitMouseOverAction)
        perform(item->action, item);
}

bool KXSuperMenu::keepsOpen(const KXSuperMenuItem* item) const
{
    return item && !item->menu() && (item->multiClickable || !item->canBeChosen());
}

void KXSuperMenu::clickWithoutClosing(KXSuperMenuItem* item)
{
    if (!item->canBeChosen())
        return;
    m_preview.cancel();
    HeldReports().add([clicked = QPointer(item)] {
        if (clicked)
            perform(clicked->action, clicked);
    });
}

void KXSuperMenu::keyPressEvent(QKeyEvent* event)
{
    auto* item = dynamic_cast<KXSuperMenuItem*>(activeAction());
    const bool isClick = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter
        || event->key() == Qt::Key_Space;
    if (isClick && keepsOpen(item))
        clickWithoutClosing(item);
    else
        QMenu::keyPressEvent(event);
}

void KXSuperMenu::mousePressEvent(QMouseEvent* event)
{
    // Where the window system repeats a press that closed a menu, the button that opened it would
    // open it again.
    if (!rect().contains(event->position().toPoint())) {
        for (KXSuperMenu* menu = this; menu; menu = menu->parentMenu())
            menu->setAttribute(Qt::WA_NoMouseReplay);
    }
    QMenu::mousePressEvent(event);
}

void KXSuperMenu::mouseReleaseEvent(QMouseEvent* event)
{
    const QPoint place = event->position().toPoint();
    auto* item = dynamic_cast<KXSuperMenuItem*>(actionAt(place));
    if (!keepsOpen(item))
        QMenu::mouseReleaseEvent(event);
    else if (item == activeAction())
        clickWithoutClosing(item);
}

void KXSuperMenu::paintEvent(QPaintEvent* event)
{
    QMenu::paintEvent(event);
    const auto* item = dynamic_cast<KXSuperMenuItem*>(activeAction());
    if (item && item->canBeChosen() && item->rowView()) {
        QPainter painter(this);
        MenuStyle::paintHighlight(painter, actionGeometry(activeAction()), *this, item);
    }
}

void KXSuperMenu::initStyleOption(QStyleOptionMenuItem* option, const QAction* action) const
{
    QMenu::initStyleOption(option, action);
    option->styleObject = const_cast<QAction*>(action); // tells the style which row it paints
}
