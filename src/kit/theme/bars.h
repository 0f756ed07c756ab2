#pragma once

#include <QStyleOption>

class QPainter;

// Sliders, scroll bars and progress bars.
void paintSlider(QPainter& painter, const QStyleOptionSlider& slider);
QRect sliderPart(const QStyleOptionSlider& slider, QStyle::SubControl part);

void paintScrollBar(QPainter& painter, const QStyleOptionSlider& bar);
QRect scrollBarPart(const QStyleOptionSlider& bar, QStyle::SubControl part);

void paintProgressBar(QPainter& painter, const QStyleOptionProgressBar& bar);

// A scroll bar with this property covers the edge of the content, which keeps its width.
inline constexpr char kLiesOverContent[] = "liesOverContent";
