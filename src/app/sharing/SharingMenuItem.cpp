#include "sharing/SharingMenuItem.h"

#include "menus/KXSuperMenu.h"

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

// Leaves the other items as they are: the menu may be open, and its owner may have removed some.
void SharingMenuItem::reload()
{
    auto* submenu = static_cast<KXSuperMenu*>(menu());
    QMap<QString, KXShareManager::Object> objects;
    for (const KXShareManager::Object& object : m_list()) {
        const QString type = object->sharingService.type;
        objects[type] = object;
        if (!m_offeredObjects.contains(type))
            submenu->addItem(makeItem(object));
    }
    for (KXSuperMenuItem* item : submenu->itemArray()) {
        const auto object = item->data().value<KXShareManager::Object>();
        if (!object)
            continue; // of somebody else
        if (const auto current = objects.value(object->sharingService.type))
            *object = *current; // its service may have been replaced
        else
            submenu->removeItem(item);
    }
    m_offeredObjects = objects.keys();
    configureItems();
}

KXSuperMenuItem* SharingMenuItem::makeItem(const KXShareManager::Object& object)
{
    auto* item = itemWithTitle(KXShareManager::titleForSharingObject(object),
        [object](auto*) { KXShareManager::performWithSharingObject(object); });
    item->setIcon(KXShareManager::imageForSharingObject(object));
    item->setData(QVariant::fromValue(object));
    return item;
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
        const Handlers handlers = m_handlersOfTypes.value(object->sharingService.type, m_handlers);
        object->asyncPrepareHandler = handlers.prepare;
        object->completion = m_completion;
        item->validate = [isValid = handlers.validation](auto*) { return !isValid || isValid(); };
    }
}
