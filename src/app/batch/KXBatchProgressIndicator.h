#pragma once

#include <QProgressBar>

// How much of a batch is done. Without a range it shows an empty track.
class KXBatchProgressIndicator : public QProgressBar {
public:
    explicit KXBatchProgressIndicator(QWidget* parent = nullptr);

    int minValue() const { return minimum(); }
    int maxValue() const { return maximum(); }
    int currentValue() const { return value(); }
    void setMinValue(int value) { setMinimum(value); }
    void setMaxValue(int value) { setMaximum(value); }
    void setCurrentValue(int value); // kept within the range

    QColor fillColor() const { return m_fillColor; }
    void setFillColor(const QColor& color);

    QSize sizeHint() const override { return {200, 6}; }
    QSize minimumSizeHint() const override { return {40, 6}; }

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QColor m_fillColor;
};
