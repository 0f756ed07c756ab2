#include "tools/KXOptionSegmentViewController.h"

#include "animation/alpha.h"
#include "classes/classes.h"
#include "sliders/numberField.h"
#include "tables/ToolKind.h"
#include "theme/theme.h"
#include "views/KXAbstractBackgroundView.h"

static const bool registered = registerClass<KXOptionSegmentViewController, KXViewController>();

static constexpr double fadeSeconds = 0.2;

QWidget* KXOptionSegmentViewController::makeView()
{
    auto* strip = new KXAbstractBackgroundView;
    strip->setBackgroundColor(theme().panel);
    strip->setFixedHeight(height);
    auto* row = new QHBoxLayout(strip);
    row->setContentsMargins(8, 4, 8, 4);
    addOutlet(row, m_options, "options");
    strip->hide();
    return strip;
}

void KXOptionSegmentViewController::setMainModel(std::shared_ptr<KXDocument> model)
{
    hide();
    KXViewController::setMainModel(std::move(model));
    if (mainModel)
        show();
}

std::vector<KXNotificationObserver>
KXOptionSegmentViewController::notificationObserversForMainModel()
{
    const auto state = mainModel->appState();
    const auto showAgain = [this] { show(); };
    return {
        {kKXTransitStartNotification, state,
            [this] { endTyping(view()->window()); }}, // the number counts before the tool ends
        {kKXTransitHideSubbarNotification, state, [this] { hide(); }},
        {kKXTransitPostEnterNotification, state, showAgain},
        {kKXForceShowSubbar, state, showAgain},
    };
}

void KXOptionSegmentViewController::hide()
{
    if (view()->isHidden())
        return;
    m_options->removeContent(); // at once, with its popovers
    currentContainer = nullptr;
    fadeTo(view(), 0, fadeSeconds, m_guard([this](bool isFinished) {
        if (isFinished)
            view()->hide();
    }));
}

void KXOptionSegmentViewController::show()
{
    hide();
    const auto state = mainModel->appState();
    const bool isOnTheWay = state->isCurrentMode({KXModeTransit});
    const auto& makeStrip = toolOfMode(isOnTheWay ? state->toMode() : state->currentMode()).strip;
    if (makeStrip)
        showOptions(makeStrip());
    if (didChange)
        didChange();
}

void KXOptionSegmentViewController::showOptions(const std::shared_ptr<KXViewController>& options)
{
    currentContainer = options;
    currentContainer->setMainModel(mainModel.lock());
    m_options->addContentWithFitToSize(currentContainer->contentView());
    if (view()->isHidden())
        setAlpha(view(), 0);
    view()->show();
    fadeTo(view(), 1, fadeSeconds);
}
