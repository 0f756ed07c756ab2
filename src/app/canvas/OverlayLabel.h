#pragma once

#include <QLabel>

// A short text over the picture, on a dark ground that makes it legible everywhere. Clicks pass
// through it.
class OverlayLabel : public QLabel {
public:
    static constexpr int margin = 12; // to the edges of the picture or view

    explicit OverlayLabel(const QString& text = {}, QWidget* parent = nullptr);

protected:
    void paintEvent(QPaintEvent* event) override;
};
