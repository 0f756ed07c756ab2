#pragma once

#include <QStyleOption>

class QPainter;

// Qt's plain menus, as in text fields, and the menu bar.
QPalette menuPalette();
void paintMenuPanel(QPainter& painter, const QStyleOption& panel);
void paintMenuItem(QPainter& painter, const QStyleOptionMenuItem& item);
QSize menuItemSize(const QStyleOptionMenuItem& item, QSize label);

void paintMenuBarItem(QPainter& painter, const QStyleOptionMenuItem& item);
