#include "controllers/KXBundleViewController.h"

#include "time/KXDelayedCall.h"

#include <QEvent>

// Tells the controller what happens to its view. Belongs to the view and may outlive the controller
// by the time that the view needs to end.
class KXBundleViewController::ViewEvents : public QObject {
public:
    ViewEvents(KXBundleViewController* controller, QWidget* view)
        : QObject(view)
        , m_tell(controller->m_guard([controller](auto handler) { (controller->*handler)(); }))
    {
        view->installEventFilter(this);
    }

    bool eventFilter(QObject*, QEvent* event) override
    {
        if (event->type() == QEvent::Show && !event->spontaneous()) {
            m_tell(&KXBundleViewController::viewWillAppear);
            m_appearance.start(0, [this] { m_tell(&KXBundleViewController::viewDidAppear); });
        }
        if (event->type() == QEvent::Hide && !event->spontaneous()) {
            m_appearance.cancel();
            m_tell(&KXBundleViewController::viewDidDisappear);
        }
        if (event->type() == QEvent::Resize)
            m_tell(&KXBundleViewController::viewDidLayout); // the layout has seen the event
        return false;
    }

private:
    std::function<void(void (KXBundleViewController::*)())> m_tell;
    KXDelayedCall m_appearance;
};

KXBundleViewController::KXBundleViewController() = default;

KXBundleViewController::~KXBundleViewController() = default;

QWidget* KXBundleViewController::view()
{
    if (!m_owned.view) {
        m_owned.view = makeView();
        new ViewEvents(this, m_owned.view);
        viewDidLoad();
    }
    return m_owned.view;
}
