#pragma once

#include "time/threads.h"

#include <functional>
#include <memory>
#include <type_traits>
#include <vector>

class KXAbstractModel;

// Base of every observer interface, whose methods have empty bodies.
class KXModelObserver {
public:
    KXModelObserver() = default;
    KXModelObserver(const KXModelObserver&) { } // a copy observes nothing yet
    KXModelObserver& operator=(const KXModelObserver&) { return *this; }
    virtual ~KXModelObserver(); // leaves every model
    virtual void handleChangesWith(KXAbstractModel*) { }

private:
    friend class KXAbstractModel;
    struct Link { // between one model and one observer; cut by whichever ends first
        KXModelObserver* observer;
    };
    std::vector<std::shared_ptr<Link>> m_links;
};

// Tells its observers of changes at once, in the order in which they came. They may come, go and
// end while they are told. From a worker the news is handed to the main thread.
class KXAbstractModel {
public:
    KXAbstractModel() = default;
    KXAbstractModel(const KXAbstractModel&) { } // a copy has no observers yet
    KXAbstractModel& operator=(const KXAbstractModel&) { return *this; }
    virtual ~KXAbstractModel();

    void addObserver(KXModelObserver* observer); // adding again changes nothing
    void removeObserver(KXModelObserver* observer);

    void notifyAboutChanges(); // calls handleChangesWith() of each

    // Calls a method of one observer interface, on the observers that have this interface.
    template <class Observer, class Model, class... Info>
    void notifyObserversWithSelector(
        void (Observer::*callback)(Model*, Info...), std::type_identity_t<Info>... info)
    {
        auto* model = static_cast<Model*>(this);
        notify([=](KXModelObserver* any) {
            if (auto* observer = dynamic_cast<Observer*>(any))
                (observer->*callback)(model, info...);
        });
    }

private:
    using Link = KXModelObserver::Link;
    void notify(std::function<void(KXModelObserver*)> tell);

    std::shared_ptr<std::vector<std::shared_ptr<Link>>> m_links
        = std::make_shared<std::vector<std::shared_ptr<Link>>>();
};

using KXAbstractViewModel = KXAbstractModel;
