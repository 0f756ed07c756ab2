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

void ScaleLabel::showImageScale(double scale)
{
    setText(text(scale));
    adjustSize();
    setAlpha(this, 1);
    show();
    m_fadeOut.start(2, [this] { fadeOut(); });
}

void ScaleLabel::fadeOut()
{
    fadeTo(this, 0, 1, m_guard([this](bool finished) {
        if (finished && !m_fadeOut.isPending()) // it may be shown again already
            hide();
    }));
}
