#pragma once

#include "basics/KXGuard.h"
#include "notifications/KXObservers.h"

#include <QLayout>
#include <QPointer>
#include <QWidget>

// Makes a view when it is first asked for and looks after it. The view ends with its controller,
// unless a parent widget took it along before.
class KXBundleViewController {
public:
    KXBundleViewController();
    virtual ~KXBundleViewController();
    KXBundleViewController(const KXBundleViewController&) = delete;
    KXBundleViewController& operator=(const KXBundleViewController&) = delete;

    QWidget* view(); // made on first use: makeView(), then viewDidLoad()
    bool isViewLoaded() const { return m_owned.view; }
    virtual QWidget* contentView() { return view(); } // what stands in a container
    virtual QSize preferredContentSize() { return {}; } // 0 = as laid out

private:
    class ViewEvents;
    struct OwnedView {
        QPointer<QWidget> view;
        ~OwnedView() { delete view; }
    };
    OwnedView m_owned; // ends after the guard, so that nobody hears what its end sets off

protected:
    virtual QWidget* makeView() = 0;
    virtual void viewDidLoad() { }
    virtual void viewWillAppear() { } // at every showing, before the first paint
    virtual void viewDidAppear() { } // in the turn after that
    virtual void viewDidDisappear() { }
    virtual void viewDidLayout() { } // after each change of size

    // Makes the widget of a member. Tests find it by the member's name.
    template <class W> W* addOutlet(QLayout* layout, W*& member, const char* name)
    {
        member = new W;
        member->setObjectName(name);
        layout->addWidget(member);
        return member;
    }

    KXObservers m_observers;
    KXGuard m_guard;
};
