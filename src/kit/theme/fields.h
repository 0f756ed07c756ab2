#pragma once

#include <QStyleOption>

class QPainter;

// What is typed or chosen: text fields, spin boxes and combo boxes.
void paintField(QPainter& painter, const QStyleOption& field);
void paintTextField(QPainter& painter, const QStyleOptionFrame& field);

void paintSpinBox(QPainter& painter, const QStyleOptionSpinBox& box);
QRect spinBoxPart(const QStyleOptionSpinBox& box, QStyle::SubControl part);

void paintComboBox(QPainter& painter, const QStyleOptionComboBox& box);
void paintComboBoxLabel(QPainter& painter, const QStyleOptionComboBox& box);
QRect comboBoxPart(const QStyleOptionComboBox& box, QStyle::SubControl part);
