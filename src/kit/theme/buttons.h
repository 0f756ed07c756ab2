#pragma once

#include <QStyleOption>

class QPainter;

// Qt's standard buttons.
void paintPushButton(QPainter& painter, const QStyleOptionButton& button); // without its label
QColor pushButtonTextColor(const QStyleOptionButton& button);
QSize pushButtonSize(const QStyleOptionButton& button, QSize label);

void paintToolButton(QPainter& painter, const QStyleOption& button);
void paintCheckBox(QPainter& painter, const QStyleOption& box);
void paintRadioButton(QPainter& painter, const QStyleOption& button);
