#pragma once

#include <QIcon>
#include <QWidget>

// A panel, line or color well. Paints only what it was given.
class KXAbstractBackgroundView : public QWidget {
public:
    using QWidget::QWidget;

    QColor backgroundColor() const { return m_backgroundColor; }
    void setBackgroundColor(const QColor& color); // an invalid color removes it, also the border's
    void setBackgroundImage(const QIcon& image); // fitted in, over the color
    void setBorderColor(const QColor& color);
    void setBorderWidth(double width); // 1 at first
    void setCornerRadius(double radius);

    // Disabled: clicks on the view and its subviews do nothing.
    void setUserInteractionEnabled(bool isEnabled);

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QColor m_backgroundColor, m_borderColor;
    QIcon m_backgroundImage;
    double m_borderWidth = 1, m_cornerRadius = 0;
};

using KXSView = KXAbstractBackgroundView;
using KXPopoverView = KXAbstractBackgroundView;
