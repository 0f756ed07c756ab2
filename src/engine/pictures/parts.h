#pragma once

#include <QRect>

#include <functional>
#include <stop_token>

// Calls f for each part of the rectangle on all processors, until stopped; false then. Sides are
// chosen for the processor's cache and for what each part must look at around it.
bool forEachPart(QRect rect, int reach, std::stop_token stop, const std::function<void(QRect)>& f);
