#include "animation/alpha.h"

#include "animation/KXAnimation.h"

#include <QGraphicsOpacityEffect>
#include <QPointer>
#include <QWidget>

namespace {

// Belongs to its view and takes the fade along when it goes.
class Transparency : public QGraphicsOpacityEffect {
public:
    KXAnimation fade;

    // At 1 it would paint straight onto the window, where transparent children can't join in.
    void setAlpha(double alpha) { setOpacity(std::min(alpha, 0.999)); }
};

} // namespace

static Transparency* transparencyOf(const QWidget* view)
{
    return dynamic_cast<Transparency*>(view->graphicsEffect());
}

double alphaOf(const QWidget* view)
{
    const Transparency* transparency = transparencyOf(view);
    return transparency ? transparency->opacity() : 1;
}

static Transparency* makeTransparent(QWidget* view, double alpha)
{
    auto* transparency = new Transparency;
    transparency->setAlpha(alpha);
    view->setGraphicsEffect(transparency); // deletes the old one
    return transparency;
}

void setAlpha(QWidget* view, double alpha)
{
    if (alpha < 1)
        makeTransparent(view, alpha);
    else
        view->setGraphicsEffect(nullptr); // an effect costs a buffer and a pass at every repaint
}

void fadeTo(
    QWidget* view, double alpha, double seconds, std::function<void(bool finished)> completion)
{
    const double start = alphaOf(view);
    Transparency* transparency = makeTransparent(view, start);
    const auto step = [=](double progress) {
        if (progress == 1 && alpha == 1)
            setAlpha(view, 1);
        else
            transparency->setAlpha(std::lerp(start, alpha, progress));
    };
    if (!completion)
        return transparency->fade.start(seconds, step);

    // The completion comes a turn after the last step, when the view may already fade elsewhere.
    const auto isLatest = [view = QPointer(view), alpha, latest = QPointer(transparency)] {
        return alpha < 1 ? !latest.isNull() : view && !view->graphicsEffect();
    };
    transparency->fade.start(seconds, step,
        [=, tell = std::move(completion)](bool finished) { tell(finished && isLatest()); });
}
