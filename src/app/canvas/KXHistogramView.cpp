#include "canvas/KXHistogramView.h"

#include "resources/KXSLocalization.h"
#include "theme/painting.h"
#include "theme/theme.h"

#include <QMouseEvent>
#include <QPainter>

KXHistogramView::KXHistogramView(QWidget* parent)
    : QWidget(parent)
{
    setFocusPolicy(Qt::TabFocus);
    setAccessibleName(localized("Histogram"));
    setType(Colors);
}

void KXHistogramView::setImage(std::shared_ptr<KXImage> image)
{
    if (image == m_image)
        return;
    m_image = image;
    m_queue.cancelAllOperations();
    if (!image) {
        m_counts = {};
        update();
        return;
    }

    const auto counts = std::make_shared<ToneCounts>();
    const auto counting = std::make_shared<KXOperation>(
        "count", [=](KXOperation&) { *counts = ToneCounts::of(*image); });
    counting->completionBlock = m_guard([=, this](KXOperation&) {
        if (image != m_image) // another picture has come meanwhile
            return;
        m_counts = *counts;
        update();
    });
    m_queue.addOperation(counting);
}

void KXHistogramView::setType(Type type)
{
    static const std::array names{"Red, Green and Blue", "Red", "Green", "Blue", "Luminance"};
    m_type = type;
    setAccessibleDescription(localized(names[type]));
    update();
}

void KXHistogramView::setCurveHistogram(bool isCurveHistogram)
{
    m_isCurveHistogram = isCurveHistogram;
    update();
}

// ---- the bars

QRgb KXHistogramView::colorOfBars(const std::array<bool, 4>& isInBar) const
{
    const auto [luminance, red, green, blue] = isInBar;
    const auto gray = [](int value) { return qRgb(value, value, value); };
    const bool isShown = m_type == Colors ? red || green || blue
        : m_type == Luminance             ? luminance
                                          : isInBar[m_type];
    if (!isShown)
        return 0;
    if (m_isCurveHistogram)
        return gray(145);
    if (m_type == Luminance)
        return gray(190);
    const auto part = [&](Type type, bool isIn) {
        return isIn && (m_type == Colors || m_type == type) ? 255 : 0;
    };
    return qRgb(part(Red, red), part(Green, green), part(Blue, blue));
}

// For each column, in pixels by channel.
static std::vector<std::array<int, 4>> heightsOfBars(const ToneCounts& counts, QSize size)
{
    std::vector<std::array<int, 4>> columns(size.width());
    for (int channel = 0; channel < 4; ++channel) {
        const double peak = std::max(counts.peak(ToneCounts::Channel(channel)), 1u);
        for (int x = 0; x < size.width(); ++x) {
            const quint32 count = counts.channels[channel][x * 256 / size.width()];
            columns[x][channel] = int(std::min(count / peak, 1.0) * size.height());
        }
    }
    return columns;
}

QImage KXHistogramView::histogramImage(QSize size) const
{
    const auto columns = heightsOfBars(m_counts, size);
    QImage image(size, QImage::Format_ARGB32_Premultiplied);
    for (int y = 0; y < size.height(); ++y) {
        auto* row = reinterpret_cast<QRgb*>(image.scanLine(y));
        const int height = size.height() - y;
        for (int x = 0; x < size.width(); ++x) {
            const auto [luminance, red, green, blue] = columns[x];
            row[x] = colorOfBars(
                {height <= luminance, height <= red, height <= green, height <= blue});
        }
    }
    return image;
}

void KXHistogramView::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    const QTransform toPixels = painter.deviceTransform();
    const QRect pixels = toPixels.mapRect(onPixels(painter, rect())).toRect();
    painter.setOpacity(isEnabled() ? 0.75 : 0.3); // full colors would glare
    painter.setTransform(toPixels.inverted(), true);
    painter.drawImage(pixels.topLeft(), histogramImage(pixels.size()));
    painter.resetTransform();
    painter.setOpacity(1);
    if (showsFocus(this))
        paintFocus(painter, rect(), theme().cornerRadius);
}

// ---- the next type

void KXHistogramView::showNextType() { setType(m_type == Luminance ? Colors : Type(m_type + 1)); }

void KXHistogramView::mousePressEvent(QMouseEvent* event)
{
    event->setAccepted(event->button() == Qt::LeftButton);
}

void KXHistogramView::mouseReleaseEvent(QMouseEvent* event)
{
    if (event->button() == Qt::LeftButton && rect().contains(event->pos()))
        showNextType();
}

void KXHistogramView::keyPressEvent(QKeyEvent* event)
{
    if (event->key() == Qt::Key_Space)
        showNextType();
    else
        QWidget::keyPressEvent(event);
}
