#pragma once

#include <QWidget>

// A group of controls in a bar that fades out where there is no room for all of it, instead of
// being cut off.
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
