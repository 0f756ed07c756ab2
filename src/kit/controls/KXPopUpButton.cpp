#include "controls/KXPopUpButton.h"

#include <QAccessibleWidget>
#include <QKeyEvent>

namespace {

class AccessiblePopUp : public QAccessibleWidget {
public:
    explicit AccessiblePopUp(KXPopUpButton* button)
        : QAccessibleWidget(button, QAccessible::ComboBox)
        , m_button(button)
    {
    }
    QString text(QAccessible::Text kind) const override
    {
        // Screen readers on Linux ask for the value of numbers only.
        const bool isChoice = kind == QAccessible::Value || kind == QAccessible::Description;
        return isChoice ? m_button->text() : QAccessibleWidget::text(kind);
    }
    QStringList actionNames() const override { return {showMenuAction(), pressAction()}; }
    void doAction(const QString& name) override
    {
        if (actionNames().contains(name))
            m_button->openMenu();
    }

private:
    KXPopUpButton* m_button;
};

}

static QAccessibleInterface* accessiblePopUp(const QString&, QObject* object)
{
    auto* button = dynamic_cast<KXPopUpButton*>(object);
    return button ? new AccessiblePopUp(button) : nullptr;
}

KXPopUpButton::KXPopUpButton(QWidget* parent)
    : KXButton(parent)
{
    static const bool isInstalled = (QAccessible::installFactory(accessiblePopUp), true);
    Q_UNUSED(isInstalled)
    setPictogram("arrow_small");
    setPictogramPosition(Right);
}

KXPopUpButton::~KXPopUpButton()
{
    if (m_popUpMenu)
        m_popUpMenu->hide(); // others may still hold the menu
}

void KXPopUpButton::setPopUpMenu(std::shared_ptr<KXSuperMenu> menu)
{
    if (menu == m_popUpMenu)
        return;
    const bool hasSelection = m_selectedItem; // asked first, as an item may end with its menu
    m_popUpMenu = std::move(menu);
    updateGeometry();
    if (!m_popUpMenu)
        return;

    connect(m_popUpMenu.get(), &QMenu::aboutToHide, this, [this] { setDown(false); });
    QList<KXSuperMenuItem*> items = m_popUpMenu->itemArray();
    items.removeIf([](const KXSuperMenuItem* item) { return item->isSeparator(); });
    for (KXSuperMenuItem* item : items) {
        item->setChecked(false);
        item->action = [button = QPointer(this)](KXSuperMenuItem* chosen) {
            if (button) // the menu may outlive this button
                button->onPopUpMenuItem(chosen);
        };
    }
    KXSuperMenuItem* same = hasSelection ? m_popUpMenu->itemWithTag(m_selectedTag) : nullptr;
    if (!items.isEmpty())
        setSelectedItem(same ? same : items.first());
}

void KXPopUpButton::setSelectedItem(KXSuperMenuItem* item)
{
    if (item == m_selectedItem)
        return;
    if (m_selectedItem)
        m_selectedItem->setChecked(false);
    m_selectedItem = item;
    m_selectedTag = item ? item->tag : 0;
    setText(item ? item->text() : QString());
    if (item)
        item->setChecked(true);
}

void KXPopUpButton::selectItemWithTag(int itemTag)
{
    if (KXSuperMenuItem* item = m_popUpMenu ? m_popUpMenu->itemWithTag(itemTag) : nullptr)
        setSelectedItem(item);
}

void KXPopUpButton::onPopUpMenuItem(KXSuperMenuItem* item)
{
    if (item->parentMenu() != m_popUpMenu.get())
        return;
    setSelectedItem(item);
    Q_EMIT clicked(isChecked());
}

void KXPopUpButton::openMenu()
{
    if (!isEnabled() || !m_popUpMenu || m_popUpMenu->itemArray().isEmpty())
        return;
    setDown(true);
    m_popUpMenu->setMinimumWidth(width());
    m_popUpMenu->showOver(this, m_selectedItem);
}

void KXPopUpButton::mousePressEvent(QMouseEvent* event)
{
    if (event->button() == Qt::LeftButton && rect().contains(event->position().toPoint()))
        openMenu();
}

void KXPopUpButton::keyPressEvent(QKeyEvent* event)
{
    static const QList<int> opening{
        Qt::Key_Space, Qt::Key_Return, Qt::Key_Enter, Qt::Key_Up, Qt::Key_Down};
    if (opening.contains(event->key()))
        openMenu();
    else
        KXButton::keyPressEvent(event);
}

void KXPopUpButton::setAdditionalSize(QSize size)
{
    m_additionalSize = size;
    updateGeometry();
}

QSize KXPopUpButton::sizeHint() const
{
    if (!m_popUpMenu)
        return KXButton::sizeHint();
    const QList<KXSuperMenuItem*> items = m_popUpMenu->itemArray();
    if (items.isEmpty())
        return m_additionalSize;
    int widest = 0;
    for (const KXSuperMenuItem* item : items)
        widest = std::max(widest, widthOf(item->text()));
    return KXButton::sizeHint() + QSize(widest - widthOf(text()), 0) + m_additionalSize;
}
