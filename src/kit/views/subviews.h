#pragma once

#include <QPointF>

class QScrollArea;
class QWidget;

// Puts a view into another one, away from an older parent; a hidden view stays hidden. With
// alignment 0 it fills its parent, else it stands free.
void addSubview(QWidget* view, QWidget* parent, int alignment);
void embedInContainer(QWidget* view, QWidget* container); // fills it

// Lets a view fill its parent: over what a parent with a layout shows, else the parent gets as
// large as the view needs. Nothing without a parent.
void addSuperviewSizedConstraints(QWidget* view);

// Keeps a view as large as its parent, above what the parent's layout shows.
void followSizeOfParent(QWidget* view);

// While disabled, clicks on the view and all in it do nothing.
void setUserInteractionEnabled(QWidget* view, bool isEnabled);

QPointF mouseLocation(const QWidget* view); // view points with y up; zero without a shown window
void scrollToBottom(QScrollArea* area); // rows added just now count from the next turn on
