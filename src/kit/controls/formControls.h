#pragma once

#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

// Controls of forms. Buttons and lists leave the focus to a text that is being edited.
QPushButton* formButton(const QString& title);
QCheckBox* formCheckBox(const QString& title);
QComboBox* formPopup(const QStringList& titles);
QLineEdit* numberField(const QString& accessibleName); // positive, also with decimals
QLabel* secondaryLabel(const QString& text = {});

QWidget* inOneRow(const QList<QWidget*>& views); // from the left
void addFormRow(QFormLayout* group, const QString& title, QWidget* control);

// Makes a widget the outlet of this name, by which tests find it.
template <class W> W* outlet(W*& member, const char* name, W* view)
{
    member = view;
    view->setObjectName(name);
    return view;
}

void setTextColor(QWidget* view, const QColor& color);
