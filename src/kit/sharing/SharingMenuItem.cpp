/*
 * Fills a submenu with one item for each sharing object that the list function returns. reload()
 * builds the items anew, and configureItems() then puts the handlers and the completion on their
 * objects. The setters store their values and call configureItems() too, so these reach the
 * present items and survive a later reload. All living items are kept in one list, through which
 * reloadAll() refreshes them.
 */
#include "sharing/SharingMenuItem.h"

#include "menus/KXSuperMenu.h"

// The pointers turn null when an item is deleted, and reloadAll() sweeps those out before it uses
// the rest.
static QList<QPointer<SharingMenuItem>>& allItems()
{
    static QList<QPointer<SharingMenuItem>> items;
    return items;
}

SharingMenuItem::SharingMenuItem(const QString& title, ObjectList list, Handlers handlers)
    : KXSuperMenuItem(title)
    , m_list(std::move(list))
    , m_handlers(std::move(handlers))
{
    setSubmenu(KXSuperMenu::menu());
    allItems() << this;
    reload();
}

void SharingMenuItem::reloadAll()
{
    allItems().removeAll(nullptr);
    for (SharingMenuItem* item : allItems())
        item->reload();
}

void SharingMenuItem::reload()
{
    auto* submenu = static_cast<KXSuperMenu*>(menu());
    for (KXSuperMenuItem* item : submenu->itemArray())
        submenu->removeItem(item);
    for (const KXShareManager::Object& object : m_list()) {
        auto* item = itemWithTitle(KXShareManager::titleForSharingObject(object),
            [object](auto*) { KXShareManager::performWithSharingObject(object); });
        item->setIcon(KXShareManager::imageForSharingObject(object));
        // configureItems() finds the object again through this data.
        item->setData(QVariant::fromValue(object));
        submenu->addItem(item);
    }
    configureItems();
}

void SharingMenuItem::setHandlers(const QStringList& serviceTypes, const Handlers& handlers)
{
    for (const QString& type : serviceTypes)
        m_handlersOfTypes[type] = handlers;
    configureItems();
}

void SharingMenuItem::setCompletion(KXShareManager::Completion completion)
{
    m_completion = std::move(completion);
    configureItems();
}

void SharingMenuItem::configureItems()
{
    for (KXSuperMenuItem* item : static_cast<KXSuperMenu*>(menu())->itemArray()) {
        const auto object = item->data().value<KXShareManager::Object>();
        if (!object)
            continue; // of somebody else
        // Types without handlers of their own get those from the constructor.
        const Handlers handlers = m_handlersOfTypes.value(object->sharingService.type, m_handlers);
        object->asyncPrepareHandler = handlers.prepare;
        object->completion = m_completion;
        // Without a validation handler the item counts as valid.
        item->validate = [isValid = handlers.validation](auto*) { return !isValid || isValid(); };
    }
}
