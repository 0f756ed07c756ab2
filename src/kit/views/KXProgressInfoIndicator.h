#pragma once

#include <QString>

class QWidget;

// A small sign over the middle of a view that says what is going on. Clicks pass through it.
class KXProgressInfoIndicator {
public:
    static void showProgressForView(QWidget* view, const QString& title); // the latest one only
    static void hideProgress();
};
