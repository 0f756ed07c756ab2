#pragma once

#include "basics/KXWeak.h"
#include "controllers/KXBundleViewController.h"

// A panel that works on one document, and on another one after a switch. It never hears of the old
// one again, and of nothing while there is none.
template <class MainModel> class KXMainModelViewController : public KXBundleViewController {
public:
    KXWeak<MainModel> mainModel;

    // Overrides call the base first, then their children.
    virtual void setMainModel(std::shared_ptr<MainModel> model)
    {
        if (model && mainModel.lock() == model) // null always goes on: the old model may have ended
            return;

        m_mainModelObservers.clear();
        mainModel = model;
        if (model)
            observeMainModel();
    }
    virtual void reload() { }

    // The notifications to observe: own records, then the base's.
    virtual std::vector<KXNotificationObserver> notificationObserversForMainModel() { return {}; }

protected:
    // Call it again when a part of the document that the records name was replaced.
    void observeMainModel()
    {
        m_mainModelObservers.clear();
        for (const KXNotificationObserver& record : notificationObserversForMainModel())
            m_mainModelObservers.add(record.notificationKey, record.notificaitonObject,
                [this, handle = record.handler](const KXNotification& notification) {
                    if (mainModel) // others may still post after the document's end
                        handle(notification);
                });
    }

private:
    KXObservers m_mainModelObservers;
};
