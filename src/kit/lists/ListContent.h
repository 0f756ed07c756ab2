#pragma once

#include <QWidget>

#include <functional>

// What scrolls in a list or grid. Screen readers find a list here and the views in it as its items.
class ListContent : public QWidget {
public:
    ListContent();

    void adopt(QWidget* item); // made by somebody else

    std::function<bool(const QWidget* item)> isSelected;
    std::function<void(const QWidget* item)> select;
};

// Lets Tab reach a view and all in it right after another view; gives the last one reached.
QWidget* placeInTabOrder(QWidget* previous, QWidget* view);
