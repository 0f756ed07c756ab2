#pragma once

#include "light/forRows.h"

// Lets a filter(from, to) work on all cores, some rows in each. It sees the rows around them, too.
template <class F> cv::Mat filteredInRows(const cv::Mat& plane, F filter)
{
    cv::Mat result(plane.size(), plane.type());
    forRows(plane.rows, [&](int begin, int end) {
        cv::Mat part = result.rowRange(begin, end);
        filter(plane.rowRange(begin, end), part);
    });
    return result;
}
