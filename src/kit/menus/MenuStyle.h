#pragma once

#include <QProxyStyle>

class KXSuperMenu;
class KXSuperMenuItem;

// Paints the menus of the kit with the settings of each.
class MenuStyle : public QProxyStyle {
public:
    static constexpr int kRowHeight = 26; // at least, also of rows with a view of their own

    static MenuStyle& shared();
    static void paintHighlight(
        QPainter& painter, const QRect& row, const KXSuperMenu& menu, const KXSuperMenuItem* item);

    void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
        const QWidget* widget) const override;
    void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
        const QWidget* widget) const override;
    QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& size,
        const QWidget* widget) const override;
    int pixelMetric(
        PixelMetric metric, const QStyleOption* option, const QWidget* widget) const override;
    int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
        QStyleHintReturn* returnData) const override;

private:
    MenuStyle();
};
