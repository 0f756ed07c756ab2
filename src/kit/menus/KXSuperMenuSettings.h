#pragma once

#include <QColor>
#include <QFont>
#include <QMargins>
#include <QPoint>
#include <QSize>

#include <array>

struct KXSuperMenuItemSettings {
    QColor onStateColor{}, offStateColor{}, highlightStateColor{}; // of the text
    QColor selectionColor{}; // behind the highlighted item
    QColor separatorColor{};
    double disabledStateAlpha = 0.5;
    int separatorLineWidth = 1, separatorHeight = 9, leftMargin = 20, rightMargin = 20;
    QString onStateImageName{}, highlightedOnStateImageName{};
    QFont font{};
};

// How a menu or a popover looks and where it comes to stand. A value: every style is a function
// that gives a fresh one.
struct KXSuperMenuSettings {
    QColor color{}, borderColor{};
    int borderWidth = 0, cornerRadius = 4, topMargin = 4, bottomMargin = 4, itemsSpacing = 0;
    int arrowDirection = 8; // 16: above its sender
    int senderPosition = 0; // 0 centered, 1 left edges together, 2 right edges together
    QSize arrowSize{20, 7};
    QPoint popoverOffset{};
    QMargins contentEdgeInsets{}, offsetsFromPositionView{};
    std::array<double, 4> shadowSettings{0, -2, 4, 0.3}; // x, y up, blur, alpha
    bool blurBackground = false; // no effect: colors are flat
    bool applyOnMouseOver = false; // a highlighted item shows what it would do
    KXSuperMenuItemSettings menuItemSettings{};
};
