#pragma once

#include <QProxyStyle>

// Gives Qt's standard controls the look of the kit. Here stands which function paints what; sizes
// and behavior that nothing else is said of are those of Qt's own Fusion style.
class DarkStyle : public QProxyStyle {
public:
    DarkStyle();

    using QProxyStyle::polish;
    void polish(QWidget* view) override;
    bool eventFilter(QObject* view, QEvent* event) override;

    void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
        const QWidget* view) const override;
    void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
        const QWidget* view) const override;
    void drawComplexControl(ComplexControl control, const QStyleOptionComplex* option,
        QPainter* painter, const QWidget* view) const override;

    QRect subControlRect(ComplexControl control, const QStyleOptionComplex* option, SubControl part,
        const QWidget* view) const override;
    QRect subElementRect(
        SubElement element, const QStyleOption* option, const QWidget* view) const override;
    QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& contents,
        const QWidget* view) const override;
    int pixelMetric(
        PixelMetric metric, const QStyleOption* option, const QWidget* view) const override;
    int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* view,
        QStyleHintReturn* answer) const override;
    QPixmap generatedIconPixmap(
        QIcon::Mode mode, const QPixmap& picture, const QStyleOption* option) const override;
};
