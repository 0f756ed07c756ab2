#include "theme/DarkStyle.h"

#include "theme/bars.h"
#include "theme/buttons.h"
#include "theme/compositing.h"
#include "theme/fields.h"
#include "theme/keepOnScreen.h"
#include "theme/menuItems.h"
#include "theme/painting.h"
#include "theme/rows.h"
#include "theme/states.h"
#include "theme/tabs.h"
#include "theme/theme.h"

#include <QAbstractItemView>
#include <QAbstractSpinBox>
#include <QComboBox>
#include <QDialog>
#include <QDialogButtonBox>
#include <QEvent>
#include <QLineEdit>
#include <QMenu>
#include <QPainter>
#include <QScrollBar>
#include <QSlider>
#include <QToolButton>

using Painting = std::function<void(QPainter&, const QStyleOption&)>;
using Paintings = QHash<int, Painting>;

// Wraps the painter of one kind of option so that it takes any.
template <class Option> static Painting by(void (*paint)(QPainter&, const Option&))
{
    return [paint](QPainter& painter, const QStyleOption& option) {
        if (const auto* known = qstyleoption_cast<const Option*>(&option))
            paint(painter, *known);
    };
}

static bool isPopup(const QObject* view)
{
    const auto* window = dynamic_cast<const QWidget*>(view);
    return window && window->windowType() == Qt::Popup;
}

template <Qt::ArrowType direction>
static void paintArrow(QPainter& painter, const QStyleOption& arrow)
{
    paintChevron(painter, middle(arrow.rect, 9), direction,
        isEnabled(arrow) ? theme().secondaryText : theme().disabledText);
}

static void paintFrame(QPainter& painter, const QStyleOption& frame)
{
    const auto* list = dynamic_cast<const QAbstractItemView*>(frame.styleObject);
    QStyleOption field = frame;
    if (list && list->currentIndex().isValid()) // the current row shows the focus
        field.state.setFlag(QStyle::State_KeyboardFocusChange, false);

    if (isPopup(frame.styleObject)) // the list of a combo box
        paintMenuPanel(painter, frame);
    else if (dynamic_cast<const QAbstractScrollArea*>(frame.styleObject))
        paintField(painter, field);
    else
        paintShape(painter, frame.rect, theme().cornerRadius, {}, theme().line);
}

static void paintToolTip(QPainter& painter, const QStyleOption& panel)
{
    paintShape(painter, panel.rect, 0, theme().raised, theme().selection);
}

static void paintPanel(QPainter& painter, const QStyleOption& panel)
{
    painter.fillRect(panel.rect, theme().panel);
}

static void paintHeaderSpace(QPainter& painter, const QStyleOption& space)
{
    painter.fillRect(space.rect, theme().field);
}

static void paintNothing(QPainter&, const QStyleOption&) { }

static const Paintings primitives{
    {QStyle::PE_PanelButtonCommand, by(paintPushButton)},
    {QStyle::PE_PanelButtonTool, by(paintToolButton)},
    {QStyle::PE_IndicatorButtonDropDown, by(paintToolButton)},
    {QStyle::PE_IndicatorCheckBox, by(paintCheckBox)},
    {QStyle::PE_IndicatorItemViewItemCheck, by(paintCheckBox)},
    {QStyle::PE_IndicatorRadioButton, by(paintRadioButton)},
    {QStyle::PE_PanelLineEdit, by(paintTextField)},
    {QStyle::PE_Frame, by(paintFrame)},
    {QStyle::PE_FrameGroupBox, by(paintGroupFrame)},
    {QStyle::PE_FrameTabBarBase, by(paintTabBarBase)},
    {QStyle::PE_FrameTabWidget, by(paintTabPane)},
    {QStyle::PE_PanelItemViewRow, by(paintRow)},
    {QStyle::PE_PanelItemViewItem, by(paintItem)},
    {QStyle::PE_IndicatorBranch, by(paintBranch)},
    {QStyle::PE_IndicatorHeaderArrow, by(paintHeaderArrow)},
    {QStyle::PE_PanelScrollAreaCorner, paintNothing},
    {QStyle::PE_PanelMenu, by(paintMenuPanel)},
    {QStyle::PE_FrameMenu, paintNothing}, // the panel has its border
    {QStyle::PE_PanelMenuBar, paintNothing},
    {QStyle::PE_PanelTipLabel, by(paintToolTip)},
    {QStyle::PE_IndicatorArrowUp, by(paintArrow<Qt::UpArrow>)},
    {QStyle::PE_IndicatorArrowDown, by(paintArrow<Qt::DownArrow>)},
    {QStyle::PE_IndicatorArrowLeft, by(paintArrow<Qt::LeftArrow>)},
    {QStyle::PE_IndicatorArrowRight, by(paintArrow<Qt::RightArrow>)},
};

static const Paintings controls{
    {QStyle::CE_PushButtonBevel, by(paintPushButton)},
    {QStyle::CE_ComboBoxLabel, by(paintComboBoxLabel)},
    {QStyle::CE_ProgressBar, by(paintProgressBar)},
    {QStyle::CE_TabBarTabShape, by(paintTab)},
    {QStyle::CE_Splitter, by(paintSplitter)},
    {QStyle::CE_SizeGrip, paintNothing}, // the grip works without a picture
    {QStyle::CE_HeaderSection, by(paintHeaderSection)},
    {QStyle::CE_HeaderEmptyArea, by(paintHeaderSpace)},
    {QStyle::CE_MenuItem, by(paintMenuItem)},
    {QStyle::CE_MenuEmptyArea, paintNothing},
    {QStyle::CE_MenuBarItem, by(paintMenuBarItem)},
    {QStyle::CE_MenuBarEmptyArea, by(paintPanel)},
};

static const Paintings complexControls{
    {QStyle::CC_ComboBox, by(paintComboBox)},
    {QStyle::CC_SpinBox, by(paintSpinBox)},
    {QStyle::CC_Slider, by(paintSlider)},
    {QStyle::CC_ScrollBar, by(paintScrollBar)},
};

DarkStyle::DarkStyle()
    : QProxyStyle("fusion")
{
}

void DarkStyle::polish(QWidget* view)
{
    QProxyStyle::polish(view);
    if (dynamic_cast<QLineEdit*>(view) || dynamic_cast<QAbstractItemView*>(view))
        view->setAttribute(Qt::WA_Hover);
    if (dynamic_cast<QScrollBar*>(view))
        view->setAttribute(Qt::WA_OpaquePaintEvent, false); // what lies behind shows
    const bool isComboBoxList = view->inherits("QComboBoxPrivateContainer");
    if (isComboBoxList)
        view->setPalette(menuPalette());
    if ((isComboBoxList || dynamic_cast<QMenu*>(view))
        && !view->testAttribute(Qt::WA_WState_Created))
        view->setAttribute(Qt::WA_TranslucentBackground, isCompositing()); // for round corners

    if (view->focusPolicy() == Qt::WheelFocus) // scrolling would end the editing of a text
        view->setFocusPolicy(Qt::StrongFocus);
    if (dynamic_cast<QComboBox*>(view) || dynamic_cast<QSlider*>(view)
        || dynamic_cast<QAbstractSpinBox*>(view) || dynamic_cast<QDialog*>(view))
        view->installEventFilter(this);
}

// The wheel scrolls the panel and leaves the values in it alone, but for a number being edited.
bool DarkStyle::eventFilter(QObject* view, QEvent* event)
{
    if (auto* dialog = dynamic_cast<QDialog*>(view)) {
        if (event->type() == QEvent::Show && !event->spontaneous() && dialog->isWindow())
            keepOnScreen(*dialog);
        return false;
    }
    if (event->type() != QEvent::Wheel)
        return false;
    const auto* number = dynamic_cast<QAbstractSpinBox*>(view);
    if (number && number->hasFocus())
        return false;
    event->ignore(); // so that it goes on to the panel
    return true;
}

static void paintFocusRing(QPainter& painter, const QRect& rect, const QWidget* view)
{
    if (view && !showsFocus(view)) // the option of a row always claims that the keyboard was used
        return;
    // Qt's ring lies inside the button.
    const int outset = dynamic_cast<const QToolButton*>(view) ? 3 : 0;
    paintFocus(painter, rect.adjusted(-outset, -outset, outset, outset), theme().cornerRadius);
}

void DarkStyle::drawPrimitive(PrimitiveElement element, const QStyleOption* option,
    QPainter* painter, const QWidget* view) const
{
    if (element == PE_FrameFocusRect)
        paintFocusRing(*painter, option->rect, view);
    else if (const auto paint = primitives.value(element))
        paint(*painter, *option);
    else
        QProxyStyle::drawPrimitive(element, option, painter, view);
}

template <class Option> static Option withTextColor(const Option& option, const QColor& color)
{
    Option changed = option;
    for (const auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText})
        changed.palette.setColor(role, color);
    return changed;
}

static QStyleOptionHeader headerLabel(const QStyleOptionHeader& section)
{
    const bool isMarked = isOn(section);
    auto label = withTextColor(section, isMarked ? theme().text : theme().secondaryText);
    label.state.setFlag(QStyle::State_On, false); // else it gets bold
    return label;
}

void DarkStyle::drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
    const QWidget* view) const
{
    const auto drawLabel = [&](const auto& label) { // as Qt does, in our color
        QProxyStyle::drawControl(element, &label, painter, view);
    };
    const auto* button = qstyleoption_cast<const QStyleOptionButton*>(option);
    const auto* tab = qstyleoption_cast<const QStyleOptionTab*>(option);
    const auto* section = qstyleoption_cast<const QStyleOptionHeader*>(option);

    if (const auto paint = controls.value(element))
        paint(*painter, *option);
    else if (element == CE_PushButtonLabel && button)
        drawLabel(withTextColor(*button, pushButtonTextColor(*button)));
    else if (element == CE_TabBarTabLabel && tab)
        drawLabel(withTextColor(*tab, tabTextColor(*tab)));
    else if (element == CE_HeaderLabel && section)
        drawLabel(headerLabel(*section));
    else
        QProxyStyle::drawControl(element, option, painter, view);
}

void DarkStyle::drawComplexControl(ComplexControl control, const QStyleOptionComplex* option,
    QPainter* painter, const QWidget* view) const
{
    if (const auto paint = complexControls.value(control))
        paint(*painter, *option);
    else
        QProxyStyle::drawComplexControl(control, option, painter, view);
}

int DarkStyle::styleHint(
    StyleHint hint, const QStyleOption* option, const QWidget* view, QStyleHintReturn* answer) const
{
    switch (hint) {
    case SH_MenuBar_AltKeyNavigation: // a released Alt leaves the focus where it is
    case SH_EtchDisabledText:
    case SH_DitherDisabledText:
    case SH_UnderlineShortcut:
    case SH_ComboBox_Popup: // below the box
    case SH_DialogButtonBox_ButtonsHaveIcons:
    case SH_BlinkCursorWhenTextSelected:
        return 0;
    case SH_ItemView_ShowDecorationSelected: // rows are highlighted from end to end
        return 1;
    case SH_DialogButtonLayout: // what the dialog is for comes last, Cancel before it
        return QDialogButtonBox::GnomeLayout;
    case SH_Slider_AbsoluteSetButtons: // a click on the track sets the value
        return Qt::LeftButton;
    case SH_Slider_PageSetButtons:
        return Qt::NoButton;
    default:
        return QProxyStyle::styleHint(hint, option, view, answer);
    }
}

QPixmap DarkStyle::generatedIconPixmap(
    QIcon::Mode mode, const QPixmap& picture, const QStyleOption*) const
{
    if (mode != QIcon::Disabled)
        return picture;
    QPixmap faint(picture.size());
    faint.setDevicePixelRatio(picture.devicePixelRatio());
    faint.fill(Qt::transparent);
    QPainter painter(&faint);
    painter.setOpacity(0.4);
    painter.drawPixmap(0, 0, picture);
    return faint;
}
