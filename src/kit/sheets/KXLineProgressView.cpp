#include "sheets/KXLineProgressView.h"

#include "animation/alpha.h"
#include "theme/painting.h"
#include "theme/theme.h"

#include <QPainter>
#include <QPainterPath>
#include <QPointer>

static const double radius = 2;
static const double secondsOfSweep = 2, secondsToFadeOut = 2, secondsUntilSweep = 2;
static const double lightWidth = 120;

KXLineProgressView::KXLineProgressView(QWidget* parent)
    : QProgressBar(parent)
    , m_color(theme().accent)
    , m_backgroundColor(theme().field)
{
    setTextVisible(false);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
}

void KXLineProgressView::setColor(const QColor& color)
{
    m_color = color;
    update();
}

void KXLineProgressView::setBackgroundColor(const QColor& color)
{
    m_backgroundColor = color;
    update();
}

void KXLineProgressView::startProgress()
{
    setAlpha(this, 1); // the line may be fading out
    show();
    if (continual && !std::exchange(m_isLastSweep, false))
        forceHangAnimation();
}

void KXLineProgressView::stopProgress()
{
    if (!continual) {
        stopSweeping();
        hide();
        return;
    }
    m_isLastSweep = true;
    fadeTo(this, 0, secondsToFadeOut, [view = QPointer(this)](bool finished) {
        if (finished && view)
            view->hide();
    });
}

void KXLineProgressView::setProgress(double progress)
{
    if (continual) {
        m_progress = 1;
    } else if (m_progress != progress) {
        m_progress = progress;
        sweepAfterDelay(secondsUntilSweep);
    }
    setValue(int(std::round(100 * filledPart()))); // what a screen reader tells
}

void KXLineProgressView::forceHangAnimation() { sweepAfterDelay(0); }

void KXLineProgressView::sweepAfterDelay(double seconds)
{
    stopSweeping();
    m_sweepStart.start(seconds, [this] { sweep(); });
}

void KXLineProgressView::sweep()
{
    m_sweep.start(secondsOfSweep, [this](double place) {
        m_lightPlace = place;
        update();
        if (place < 1)
            return;
        if (std::exchange(m_isLastSweep, false))
            stopSweeping();
        else
            sweep();
    });
}

void KXLineProgressView::stopSweeping()
{
    m_sweepStart.cancel();
    m_sweep.stop();
    m_lightPlace = -1;
    update();
}

QSize KXLineProgressView::sizeHint() const { return {160, 4}; }

QSize KXLineProgressView::minimumSizeHint() const { return {20, 4}; }

double KXLineProgressView::filledPart() const
{
    return continual ? 1 : m_progress > 0 ? std::min(m_progress, 1.0) : 0; // 0 for no number, too
}

void KXLineProgressView::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    paintShape(painter, rect(), radius, m_backgroundColor);
    const QRectF filled(0, 0, width() * filledPart(), height());
    if (filled.isEmpty())
        return;
    paintShape(painter, filled, radius, m_color);
    if (m_lightPlace >= 0)
        paintLight(painter, filled);
}

// The light enters from beyond the left end and leaves beyond the right one.
void KXLineProgressView::paintLight(QPainter& painter, const QRectF& filled) const
{
    const double left = m_lightPlace * (filled.width() + lightWidth) - lightWidth;
    const double strength = animateOpacity ? 1 - std::abs(2 * m_lightPlace - 1) : 1;
    QLinearGradient light(left, 0, left + lightWidth, 0);
    light.setColorAt(0, QColor(255, 255, 255, 0));
    light.setColorAt(0.5, QColor(255, 255, 255, int(170 * strength)));
    light.setColorAt(1, QColor(255, 255, 255, 0));

    QPainterPath shape;
    shape.addRoundedRect(onPixels(painter, filled), radius, radius);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.fillPath(shape, light);
}
