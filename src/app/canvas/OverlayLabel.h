#pragma once

#include <QLabel>

// A short text over the picture, on a dark ground that makes it legible everywhere. Clicks pass
// through it.
class OverlayLabel : public QLabel {
public:
    explicit OverlayLabel(const QString& text = {}, QWidget* parent = nullptr);

protected:
    void paintEvent(QPaintEvent* event) override;
};
