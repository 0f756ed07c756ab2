#pragma once

#include <QWidget>

// Lines over the visible part of the picture that help to put it straight. Clicks pass through.
class KXGridView : public QWidget {
public:
    explicit KXGridView(QWidget* parent = nullptr);

    bool isVisibleBeforeZoom = false; // true: the grid comes back after the zoom

protected:
    void paintEvent(QPaintEvent* event) override;
};
