#pragma once

#include <functional>

class QWidget;

// How much of a view shows, from 0 (invisible, but still taking clicks) to 1. Not for the canvas or
// a view that holds it: below 1, what the canvas repaints by itself would not show.
void setAlpha(QWidget* view, double alpha); // ends a fade
double alphaOf(const QWidget* view);

// The completion always comes, as with KXAnimation: false when another fade, setAlpha or the end of
// the view was faster.
void fadeTo(QWidget* view, double alpha, double seconds,
    std::function<void(bool finished)> completion = {});
