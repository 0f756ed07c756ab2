#pragma once

#include <QComboBox>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

// Controls of forms. Buttons and lists leave the focus to a text that is being edited.
QPushButton* formButton(const QString& title);
QComboBox* formPopup(const QStringList& titles);
QLineEdit* numberField(const QString& accessibleName); // positive, also with decimals
QLabel* secondaryLabel(const QString& text = {});

QWidget* inOneRow(const QList<QWidget*>& views); // from the left
void addFormRow(QFormLayout* group, const QString& title, QWidget* control);

void setTextColor(QWidget* view, const QColor& color);
