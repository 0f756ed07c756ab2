#include "touch/KXTouchBarController.h"

#include "classes/classes.h"
#include "notifications/names.h"
#include "tables/KXMode.h"
#include "theme/theme.h"
#include "views/KXAbstractBackgroundView.h"

static const bool registered = registerClass<KXTouchBarController, KXViewController>();

static constexpr int height = 60;

QWidget* KXTouchBarController::makeView()
{
    auto* view = new KXAbstractBackgroundView;
    view->setBackgroundColor(theme().panel);
    view->setFixedHeight(height);
    m_row = new QHBoxLayout(view);
    m_row->setContentsMargins(theme().margin, 0, theme().margin, 0);
    m_row->setSpacing(theme().spacing);
    return view;
}

void KXTouchBarController::setMainModel(std::shared_ptr<KXDocument> model)
{
    KXViewController::setMainModel(std::move(model));
    showItems();
}

std::vector<KXNotificationObserver> KXTouchBarController::notificationObserversForMainModel()
{
    std::vector<KXNotificationObserver> observers{
        {kKXTransitEndNotification, mainModel->appState(), [this] { showItems(); }}};
    // Of any history: tools have their own.
    for (const char* name :
        {kKXTopbarCompareNotification.name, kKXTopbarQuickCompareNotification.name,
            kKXTopbarPresetsVisibleChangeStateNotification.name,
            kKXTopbarAdjustersVisibleChangeStateNotification.name,
            KXHistoryCurrentLevelDidChangeNotification,
            KXMainModelDidChangeHistoryManagerNotification, kKXImageProcessorStateDidChange.name,
            KXCursorDidChangeNotification})
        observers.push_back({name, {}, [this] { update(); }});
    return observers;
}

static std::vector<TouchItem> itemsOf(const ToolKind& tool)
{
    if (tool.touchItems)
        return tool.touchItems();
    if (tool.onReset)
        return {touch::gap(), touch::reset(), touch::done()};
    return {};
}

void KXTouchBarController::showItems()
{
    if (!view()->isVisible())
        return; // most users never see it
    view()->setUpdatesEnabled(false); // what goes and what comes are one change
    while (const auto item = std::unique_ptr<QLayoutItem>(m_row->takeAt(0))) {
        if (!item->widget())
            continue;
        item->widget()->hide();
        item->widget()->deleteLater(); // its press may have led here
    }
    m_controls.clear();
    m_toolNews.clear();
    if (mainModel) {
        const ToolKind& tool = toolOfMode(mainModel->appState()->currentMode());
        for (const TouchItem& item : itemsOf(tool))
            m_controls.push_back(item(*mainModel));
        for (const char* name : tool.touchNews)
            m_toolNews.add(name, {}, [this] { update(); });
    }
    for (const TouchControl& control : m_controls) {
        control.view ? m_row->addWidget(control.view) : m_row->addStretch();
        if (control.view)
            control.view->show(); // a layout does it only in a later turn
    }
    update();
    view()->setUpdatesEnabled(true);
}

void KXTouchBarController::update()
{
    if (!mainModel || !view()->isVisible()
        || mainModel->appState()->isCurrentMode({KXModeTransit})) // its end will tell
        return;
    for (const TouchControl& control : m_controls) {
        if (control.update)
            control.update(*mainModel.lock());
    }
}
