#pragma once

#include "animation/KXAnimation.h"
#include "sheets/KXProgressBarProtocol.h"

#include <QColor>
#include <QProgressBar>

// A thin line that fills. Where nothing moves for a while, a light sweeps along the filled part, to
// show that work goes on.
class KXLineProgressView : public QProgressBar, public KXProgressBarProtocol {
public:
    explicit KXLineProgressView(QWidget* parent = nullptr);

    bool continual = false; // always full, the light sweeps from startProgress to stopProgress
    bool animateOpacity = false; // the light swells and fades on its way
    void setColor(const QColor& color); // of the filled part
    void setBackgroundColor(const QColor& color);

    void startProgress() override; // shows the line
    void stopProgress() override; // hides it; a continual one fades out with its last sweep
    double progress() const override { return m_progress; }
    void setProgress(double progress) override;
    void forceHangAnimation(); // sweeps at once

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    double filledPart() const;
    void sweepAfterDelay(double seconds);
    void sweep();
    void stopSweeping();
    void paintLight(QPainter& painter, const QRectF& filled) const;

    double m_progress = 0;
    QColor m_color, m_backgroundColor;
    KXDelayedCall m_sweepStart;
    KXAnimation m_sweep;
    double m_lightPlace = -1; // from 0 to 1 while it sweeps
    bool m_isLastSweep = false;
};
