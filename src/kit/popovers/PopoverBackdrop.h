#pragma once

#include "popovers/PopoverPlace.h"

#include <QPainterPath>
#include <QWidget>

// What a popover looks like behind its content: panel, border, arrow and shadow. The mouse passes
// through it to the views behind.
class PopoverBackdrop : public QWidget {
public:
    PopoverBackdrop(QWidget* parent, const KXSuperMenuSettings& settings);
    void setPlace(const PopoverPlace& place);

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    void paintShadow(QPainter& painter, const QRectF& body) const;
    QPainterPath shape(const QRectF& body) const;

    const KXSuperMenuSettings m_settings;
    PopoverPlace m_place; // in points of this view
};
