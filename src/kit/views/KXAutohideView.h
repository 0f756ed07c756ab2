#pragma once

#include <QWidget>

class QHBoxLayout;

// A group of controls in a bar that fades out where there is no room for all of it, instead of
// being cut off. Then it takes no clicks, either.
class KXAutohideView : public QWidget {
public:
    using QWidget::QWidget;

    double widthToHide() const; // below it the group begins to fade; never more than it needs
    void setWidthToHide(double width);

    QSize minimumSizeHint() const override; // none: the bar may take its room

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    void checkVisibility();

    double m_widthToHide = 0;
};

// Adds such a group to a row and returns its own row. A group within a group is its end: where
// there is no room for both, only the inner one goes.
QHBoxLayout* addAutohideGroup(QHBoxLayout* row, int stretch = 0);
