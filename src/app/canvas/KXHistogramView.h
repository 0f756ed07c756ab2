#pragma once

#include "basics/KXGuard.h"
#include "canvas/ToneCounts.h"
#include "operations/KXOperationQueue.h"

#include <QWidget>

// Bars that tell how many pixels have which brightness, from black to white. A click shows the next
// of its types.
class KXHistogramView : public QWidget {
public:
    enum Type { Colors, Red, Green, Blue, Luminance };

    explicit KXHistogramView(QWidget* parent = nullptr);

    void setImage(std::shared_ptr<KXImage> image); // counted on a worker; null: no bars
    Type type() const { return m_type; }
    void setType(Type type);
    void setCurveHistogram(bool isCurveHistogram); // one gray for all bars, behind a curve

    QImage histogramImage(QSize size) const; // in pixels

protected:
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    QRgb colorOfBars(const std::array<bool, 4>& isInBar) const; // by ToneCounts::Channel
    void showNextType();

    std::shared_ptr<KXImage> m_image;
    ToneCounts m_counts;
    Type m_type = Colors;
    bool m_isCurveHistogram = false;
    KXGuard m_guard;
    KXOperationQueue m_queue{"histogram"};
};
