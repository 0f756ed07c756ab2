#pragma once

#include <QStyleOption>

class QPainter;

// Tabs, group boxes and splitters: what divides a panel.
void paintTab(QPainter& painter, const QStyleOptionTab& tab); // without its label
QColor tabTextColor(const QStyleOptionTab& tab);
void paintTabBarBase(QPainter& painter, const QStyleOptionTabBarBase& base);
void paintTabPane(QPainter& painter, const QStyleOption& pane);

void paintGroupFrame(QPainter& painter, const QStyleOption& frame);
QRect groupBoxPart(const QStyleOptionGroupBox& box, QStyle::SubControl part);

void paintSplitter(QPainter& painter, const QStyleOption& splitter);
