#pragma once

#include "controls/KXButton.h"

class QLabel;

// The parts of the editor's window, as the page "Editor" puts them together.
QWidget* editorColumn(); // at the right: histogram, layers, filters
QWidget* editorLayers();
QWidget* editorFilters();

class LookCell : public QWidget { // of a grid
public:
    int index = 0;
    bool isSelected = false;

protected:
    void paintEvent(QPaintEvent* event) override;
};

void paintLandscape(QPainter& painter, const QRectF& place, int hue); // the light has this hue

KXButton* pictureButton(const QString& picture, const QString& name); // flat, can be pushed
KXButton* menuButton(const QString& text);

QLabel* caption(const QString& text);

// A bar with views from left to right; a null one takes the free space. Texts at its ends stand
// where those of flat buttons stand, at the common margin.
QWidget* editorBar(const QList<QWidget*>& views, int height);
void fillBar(QWidget* bar, const QList<QWidget*>& views, int height);
