#pragma once

#include "menus/KXSuperMenuItem.h"
#include "sharing/KXShareManager.h"

// An item of a menu with one item below it for each sharing object.
class SharingMenuItem : public KXSuperMenuItem {
public:
    struct Handlers {
        KXShareManager::PrepareHandler prepare;
        KXShareManager::ValidationHandler validation;
    };
    using ObjectList = std::function<QList<KXShareManager::Object>()>;

    SharingMenuItem(const QString& title, ObjectList list, Handlers handlers);

    void setHandlers(const QStringList& serviceTypes, const Handlers& handlers);
    void setCompletion(KXShareManager::Completion completion);
    static void reloadAll();

private:
    void reload();
    static KXSuperMenuItem* makeItem(const KXShareManager::Object& object);
    void configureItems();

    const ObjectList m_list;
    QStringList m_offeredObjects; // their types, also of items that the owner took away
    const Handlers m_handlers;
    QMap<QString, Handlers> m_handlersOfTypes;
    KXShareManager::Completion m_completion;
};
