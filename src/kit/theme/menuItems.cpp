#include "theme/menuItems.h"

#include "theme/painting.h"
#include "theme/states.h"
#include "theme/theme.h"
#include "theme/uiProperties.h"

#include <QPainter>

static const int kMarkWidth = 24; // for check marks and icons
static const int kEndMargin = 12;
static const int kShortcutGap = 24;

static QColor menuColor()
{
    return uiPropertiesColorForKey("KXSuperMenuApplicationStyleBackgroundColorWithBlurKey");
}

static QColor highlightColor()
{
    return uiPropertiesColorForKey("KXSuperMenuItemApplicationStyleSelectionColorKey");
}

QPalette menuPalette()
{
    QPalette palette;
    palette.setColor(QPalette::Base, menuColor());
    palette.setColor(QPalette::Highlight, highlightColor());
    return palette;
}

void paintMenuPanel(QPainter& painter, const QStyleOption& panel)
{
    paintShape(painter, panel.rect,
        uiPropertiesFloatForKey("KXSuperMenuApplicationStyleCornerRadiusKey"), menuColor(),
        theme().line);
}

static void paintMark(QPainter& painter, const QStyleOptionMenuItem& item, const QRect& place)
{
    const QColor mark = isEnabled(item) ? theme().accent : theme().disabledText;
    if (!item.icon.isNull())
        item.icon.paint(&painter, middle(place, 16), Qt::AlignCenter,
            isEnabled(item) ? QIcon::Normal : QIcon::Disabled);
    else if (item.checked && item.checkType == QStyleOptionMenuItem::Exclusive)
        paintShape(painter, middle(place, 6), 3, mark);
    else if (item.checked)
        paintCheckMark(painter, middle(place, 14), mark);
}

static void paintTexts(QPainter& painter, const QStyleOptionMenuItem& item, const QRect& place)
{
    const auto start = QStyle::visualAlignment(item.direction, Qt::AlignLeft | Qt::AlignVCenter);
    const auto end = QStyle::visualAlignment(item.direction, Qt::AlignRight | Qt::AlignVCenter);
    const int flags = Qt::TextSingleLine | Qt::TextHideMnemonic;
    painter.setFont(item.font);
    painter.setPen(textColor(item));
    painter.drawText(place, int(start) | flags, item.text.section('\t', 0, 0));
    painter.setPen(isEnabled(item) ? theme().secondaryText : theme().disabledText);
    painter.drawText(place, int(end) | flags, item.text.section('\t', 1));
}

void paintMenuItem(QPainter& painter, const QStyleOptionMenuItem& item)
{
    const auto mirrored
        = [&](const QRect& place) { return QStyle::visualRect(item.direction, item.rect, place); };
    if (item.menuItemType == QStyleOptionMenuItem::Separator) {
        const int half = item.rect.height() / 2;
        return paintEdge(painter, item.rect.adjusted(8, half, -8, 0), Qt::TopEdge, theme().line);
    }
    if (item.state & QStyle::State_Selected && isEnabled(item))
        paintShape(
            painter, item.rect.adjusted(4, 0, -4, 0), theme().cornerRadius, highlightColor());

    const QRect mark(item.rect.left() + 6, item.rect.top(), kMarkWidth - 4, item.rect.height());
    paintMark(painter, item, mirrored(mark));
    paintTexts(painter, item, mirrored(item.rect.adjusted(kMarkWidth + 4, 0, -kEndMargin, 0)));
    if (item.menuItemType == QStyleOptionMenuItem::SubMenu) {
        const QRect end(item.rect.right() - 20, item.rect.top(), 10, item.rect.height());
        const bool isMirrored = item.direction == Qt::RightToLeft;
        paintChevron(painter, middle(mirrored(end), 9), isMirrored ? Qt::LeftArrow : Qt::RightArrow,
            isEnabled(item) ? theme().secondaryText : theme().disabledText);
    }
}

QSize menuItemSize(const QStyleOptionMenuItem& item, QSize label)
{
    if (item.menuItemType == QStyleOptionMenuItem::Separator)
        return {label.width(),
            int(uiPropertiesFloatForKey("KXSuperMenuItemApplicationStyleSeparatorHeight"))};
    const bool hasEnd
        = item.text.contains('\t') || item.menuItemType == QStyleOptionMenuItem::SubMenu;
    return {kMarkWidth + 4 + label.width() + (hasEnd ? kShortcutGap : 0) + kEndMargin,
        std::max(label.height() + 4, theme().controlHeight)};
}

void paintMenuBarItem(QPainter& painter, const QStyleOptionMenuItem& item)
{
    painter.fillRect(item.rect, theme().panel);
    const bool isChosen = item.state & QStyle::State_Selected && isEnabled(item);
    if (isChosen)
        paintShape(
            painter, item.rect.adjusted(1, 2, -1, -2), theme().cornerRadius, highlightColor());
    painter.setPen(textColor(item));
    painter.drawText(item.rect, Qt::AlignCenter | Qt::TextHideMnemonic, item.text);
}
