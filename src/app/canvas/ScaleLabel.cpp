#include "canvas/ScaleLabel.h"

#include "animation/alpha.h"
#include "canvas/zoomPercent.h"
#include "resources/KXSLocalization.h"

ScaleLabel::ScaleLabel(QWidget* parent)
    : OverlayLabel({}, parent)
{
    hide();
}

QString ScaleLabel::text(double imageScale)
{
    return QString("%1 %2%").arg(localized("Zoom:")).arg(zoomPercent(imageScale));
}

void ScaleLabel::showImageScale(double scale) { showFor(2, text(scale)); }

void ScaleLabel::showNews(const QString& news) { showFor(4, news); }

void ScaleLabel::showFor(double seconds, const QString& text)
{
    setText(text);
    adjustSize();
    setAlpha(this, 1);
    show();
    m_fadeOut.start(seconds, [this] { fadeOut(); });
}

void ScaleLabel::fadeOut()
{
    fadeTo(this, 0, 1, m_guard([this](bool finished) {
        if (finished) // else the label was shown again
            hide();
    }));
}
