// Where the parts of Qt's standard controls lie and how large they are.

#include "theme/DarkStyle.h"

#include "theme/bars.h"
#include "theme/buttons.h"
#include "theme/fields.h"
#include "theme/menuItems.h"
#include "theme/tabs.h"
#include "theme/theme.h"

#include <QWidget>

QRect DarkStyle::subControlRect(ComplexControl control, const QStyleOptionComplex* option,
    SubControl part, const QWidget* view) const
{
    const auto* spinBox = qstyleoption_cast<const QStyleOptionSpinBox*>(option);
    const auto* comboBox = qstyleoption_cast<const QStyleOptionComboBox*>(option);
    const auto* groupBox = qstyleoption_cast<const QStyleOptionGroupBox*>(option);
    const auto* bar = qstyleoption_cast<const QStyleOptionSlider*>(option);

    if (control == CC_SpinBox && spinBox)
        return spinBoxPart(*spinBox, part);
    if (control == CC_ComboBox && comboBox)
        return comboBoxPart(*comboBox, part);
    if (control == CC_GroupBox && groupBox)
        return groupBoxPart(*groupBox, part);
    if (control == CC_Slider && bar)
        return sliderPart(*bar, part);
    if (control == CC_ScrollBar && bar)
        return scrollBarPart(*bar, part);
    return QProxyStyle::subControlRect(control, option, part, view);
}

QRect DarkStyle::subElementRect(
    SubElement element, const QStyleOption* option, const QWidget* view) const
{
    const QRect place = QProxyStyle::subElementRect(element, option, view);
    const auto* field = qstyleoption_cast<const QStyleOptionFrame*>(option);
    if (element == SE_LineEditContents && field && field->lineWidth > 0)
        return place.adjusted(3, 0, -3, 0);
    if (element == SE_CheckBoxFocusRect || element == SE_RadioButtonFocusRect)
        return place.adjusted(-2, 0, 2, 0) & option->rect;
    return place;
}

QSize DarkStyle::sizeFromContents(
    ContentsType type, const QStyleOption* option, const QSize& contents, const QWidget* view) const
{
    const auto* button = qstyleoption_cast<const QStyleOptionButton*>(option);
    const auto* item = qstyleoption_cast<const QStyleOptionMenuItem*>(option);
    if (type == CT_PushButton && button)
        return pushButtonSize(*button, contents);
    if (type == CT_MenuItem && item)
        return menuItemSize(*item, contents);

    const QSize size = QProxyStyle::sizeFromContents(type, option, contents, view);
    const int height = theme().controlHeight;
    switch (type) {
    case CT_ComboBox:
        return {contents.width() + 8 + 22, std::max(contents.height() + 4, height)};
    case CT_LineEdit:
        return {size.width() + 6, std::max(size.height(), height)};
    case CT_SpinBox:
        return {size.width() + 6, height};
    case CT_ToolButton:
    case CT_ItemViewItem:
    case CT_HeaderSection:
        return {size.width(), std::max(size.height(), height)};
    case CT_CheckBox:
    case CT_RadioButton:
        return size + QSize(4, 0);
    case CT_MenuBarItem:
        return {contents.width() + 16, height + 2};
    case CT_TabBarTab:
        return size + QSize(4, 4);
    default:
        return size;
    }
}

int DarkStyle::pixelMetric(
    PixelMetric metric, const QStyleOption* option, const QWidget* view) const
{
    static const QHash<int, int> metrics{
        {PM_LayoutLeftMargin, theme().margin},
        {PM_LayoutTopMargin, theme().margin},
        {PM_LayoutRightMargin, theme().margin},
        {PM_LayoutBottomMargin, theme().margin},
        {PM_LayoutHorizontalSpacing, theme().spacing},
        {PM_LayoutVerticalSpacing, theme().spacing},
        {PM_DefaultFrameWidth, 2},
        {PM_IndicatorWidth, 16},
        {PM_IndicatorHeight, 16},
        {PM_ExclusiveIndicatorWidth, 16},
        {PM_ExclusiveIndicatorHeight, 16},
        {PM_CheckBoxLabelSpacing, 7},
        {PM_RadioButtonLabelSpacing, 7},
        {PM_SliderThickness, 20}, // with the focus ring around the knob
        {PM_SliderControlThickness, 20},
        {PM_ScrollBarExtent, 10},
        {PM_ScrollView_ScrollBarSpacing, 0},
        {PM_ScrollView_ScrollBarOverlap, 0},
        {PM_SplitterWidth, 7},
        {PM_FocusFrameHMargin, 4}, // beside the texts of rows
        {PM_HeaderMargin, 4},
        {PM_TabBarTabShiftVertical, 0},
        {PM_TabBarTabShiftHorizontal, 0},
        {PM_TabBarTabOverlap, 0},
        {PM_TabBarBaseOverlap, 0},
        {PM_MenuPanelWidth, 0},
        {PM_MenuHMargin, 0},
        {PM_MenuVMargin, 4},
        {PM_MenuBarPanelWidth, 0},
        {PM_MenuBarItemSpacing, 0},
        {PM_MenuBarHMargin, 4},
        {PM_ToolTipLabelFrameWidth, 6},
    };
    if (metric == PM_DefaultFrameWidth && view && view->windowType() == Qt::Popup)
        return 3; // the list of a combo box
    if (metric == PM_ScrollView_ScrollBarOverlap && view
        && view->property(kLiesOverContent).toBool())
        return view->sizeHint().width();
    const auto known = metrics.constFind(metric);
    return known == metrics.end() ? QProxyStyle::pixelMetric(metric, option, view) : *known;
}
