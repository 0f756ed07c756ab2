/*
 * Paints and measures the menus of the kit on top of Qt's fusion style. Qt asks sizeFromContents
 * how large a row is and later has drawControl paint it; both describe the row with a MenuRow, so
 * that the room measured for a title starts where the title is drawn. Fonts, margins and colors
 * come from the settings of the item or else of its menu, and a color left unset there falls back
 * to a standard one. No state is kept between calls. The widget behind a panel or an item is cast
 * without a test, so it has to be a KXSuperMenu.
 */
#include "menus/MenuStyle.h"

#include "menus/KXSuperMenu.h"
#include "menus/keyText.h"
#include "resources/pictures.h"
#include "theme/painting.h"
#include "theme/theme.h"
#include "theme/uiProperties.h"

#include <QPainter>
#include <QStyleOption>

static constexpr int kHeadingHeight = 24;
static constexpr int kIconSpace = 28; // a picture of at most 20 points and the gap to the text
static constexpr int kSignSide = 14; // check mark, chevron
static constexpr int kPlainMargin = 10; // of a row without room for a check mark
static constexpr int kShortcutGap = 28;

// A default QColor is invalid, which is how settings leave a color open.
static QColor firstValid(const QColor& color, const QColor& otherwise)
{
    return color.isValid() ? color : otherwise;
}

static QFont fontOf(const KXSuperMenuItemSettings& settings)
{
    // The resolve mask of a QFont is zero until some attribute of it is set, so a default font in
    // the settings means the kit's own.
    return settings.font.resolveMask() ? settings.font : kitFont(13);
}

static QFont headingFont() { return kitFont(11, QFont::DemiBold); }

static const KXSuperMenu& menuOf(const QWidget* widget)
{
    return *static_cast<const KXSuperMenu*>(widget);
}

static const KXSuperMenuItemSettings& settingsOf(
    const KXSuperMenu& menu, const KXSuperMenuItem* item)
{
    // Settings of an item replace those of the menu as a whole. An item that sets only a font gets
    // the default margins and unset colors, not the menu's.
    return item && item->settings ? *item->settings : menu.settings.menuItemSettings;
}

// A row with all that decides how it looks.
struct MenuRow {
    // References, so a row must not outlive the paint or size call that builds it.
    const KXSuperMenuItem& item;
    const KXSuperMenuItemSettings& settings;
    QRectF rect;
    bool isHighlighted;
    bool hasIconSpace; // also without an icon, so that titles stand below each other

    // Counted from the left edge of the row. With a left margin of 20 the title starts at 20, or
    // at 48 when the menu has icons; a stateless row starts at 10 or 38.
    double textLeft() const
    {
        const double margin = item.stateless ? kPlainMargin : settings.leftMargin;
        return margin + (hasIconSpace ? kIconSpace : 0);
    }
    // The highlight goes before the check mark: a checked row under the pointer has the highlight
    // color.
    QColor textColor() const
    {
        if (isHighlighted)
            return firstValid(settings.highlightStateColor, Qt::white);
        return item.isChecked() ? firstValid(settings.onStateColor, theme().accent)
                                : firstValid(settings.offStateColor, theme().text);
    }
    QRectF squareAt(double center, double side) const
    {
        return {center - side / 2, rect.center().y() - side / 2, side, side};
    }
};

static void paintState(QPainter& painter, const MenuRow& row)
{
    if (!row.item.isChecked() || row.item.stateless)
        return;
    const QString& own = row.item.onStateImage;
    const QString& name = !own.isEmpty() ? own
        : row.isHighlighted              ? row.settings.highlightedOnStateImageName
                                         : row.settings.onStateImageName;
    const double margin = row.settings.leftMargin;
    // Centers the mark in the last 20 points before the text or icon, or in the whole margin if
    // that is narrower: a margin of 20 puts the center at 10, 32 at 22, 12 at 6.
    const QRectF square
        = row.squareAt(row.rect.left() + margin - std::min(margin, 20.0) / 2, kSignSide);
    const QColor color = firstValid(row.settings.onStateColor, theme().accent);
    // These names get a check mark drawn by code; other names are looked up as pictures.
    static const QStringList checkMarks{"", "menu_tick_mark", "on_state_pictogram"};
    if (checkMarks.contains(name))
        paintCheckMark(painter, square, color);
    else
        paintIcon(painter, properImageNamed(name), square, color);
}

static void paintPicture(QPainter& painter, const MenuRow& row)
{
    QIcon icon = row.item.icon();
    if (row.isHighlighted && !row.item.highlightStateImage.isEmpty())
        icon = properImageNamed(row.item.highlightStateImage);
    if (icon.isNull())
        return;
    // The middle of a 20 point box at the start of the icon space. With text at 48 the center is
    // 30, so a large picture spans 20 to 40 and leaves 8 before the text.
    const double center = row.rect.left() + row.textLeft() - kIconSpace + 10;
    // Full size only for an unnamed icon that can fill 20 points; a smaller pixmap reports its own
    // width and is drawn at 16, like named icons.
    const int side = icon.actualSize({20, 20}).width() == 20 && icon.name().isEmpty() ? 20 : 16;
    paintIcon(painter, icon, row.squareAt(center, side));
}

static void paintRight(QPainter& painter, const MenuRow& row)
{
    // The arrow takes the place of the shortcut, so a row with a submenu doesn't show its key.
    if (row.item.menu()) {
        const QRectF square = row.squareAt(row.rect.right() - 12, kSignSide - 2);
        if (row.item.arrowImage.isEmpty())
            paintChevron(painter, square, Qt::RightArrow, theme().secondaryText);
        else
            paintIcon(painter, properImageNamed(row.item.arrowImage), square);
        return;
    }
    painter.setPen(row.isHighlighted ? row.textColor() : theme().secondaryText);
    painter.drawText(row.rect.adjusted(0, 0, -kPlainMargin, 0), Qt::AlignRight | Qt::AlignVCenter,
        textOfKey(row.item.keyEquivalent));
}

static void paintRow(QPainter& painter, const MenuRow& row)
{
    // Font and opacity stay set for all parts of the row, also for the shortcut in paintRight,
    // until drawControl restores the painter.
    painter.setFont(fontOf(row.settings));
    if (!row.item.isEnabled())
        painter.setOpacity(row.settings.disabledStateAlpha);
    paintState(painter, row);
    paintPicture(painter, row);
    painter.setPen(row.textColor());
    painter.drawText(row.rect.adjusted(row.textLeft(), 0, 0, 0),
        Qt::AlignLeft | Qt::AlignVCenter | Qt::TextSingleLine, row.item.text());
    paintRight(painter, row);
}

static void paintSeparator(QPainter& painter, const MenuRow& row)
{
    // A separator with a title is a heading: KXSuperMenuItem::prepare turns headings into
    // separators so that the pointer passes over them.
    if (!row.item.text().isEmpty()) {
        painter.setFont(headingFont());
        painter.setPen(theme().secondaryText);
        painter.drawText(row.rect.adjusted(kPlainMargin, 0, 0, -2),
            Qt::AlignLeft | Qt::AlignVCenter | Qt::TextSingleLine, row.item.text());
        return;
    }
    const double width = row.settings.separatorLineWidth;
    const QRectF line = row.rect.adjusted(6, 0, -6, 0);
    const QPointF start
        = onPixels(painter, {line.left(), line.center().y() - width / 2, 1, 1}).topLeft();
    // Measured from a whole pixel, so that all separators are equally thick.
    painter.fillRect(onPixels(painter, {start, QSizeF(line.width(), width)}),
        firstValid(row.settings.separatorColor, theme().line));
}

// With the base style named, what isn't overridden here doesn't depend on the style of the
// platform.
MenuStyle::MenuStyle()
    : QProxyStyle("fusion")
{
}

MenuStyle& MenuStyle::shared()
{
    static auto* style = new MenuStyle; // ends with the program: widgets use it until then
    return *style;
}

// The item may be null; the selection color is then the menu's.
void MenuStyle::paintHighlight(
    QPainter& painter, const QRect& row, const KXSuperMenu& menu, const KXSuperMenuItem* item)
{
    const QColor standard
        = uiPropertiesColorForKey("KXSuperMenuItemApplicationStyleSelectionColorKey");
    paintShape(painter, row, theme().cornerRadius,
        firstValid(settingsOf(menu, item).selectionColor, standard));
}

void MenuStyle::drawPrimitive(PrimitiveElement element, const QStyleOption* option,
    QPainter* painter, const QWidget* widget) const
{
    if (element != PE_PanelMenu)
        return QProxyStyle::drawPrimitive(element, option, painter, widget);

    const KXSuperMenuSettings& settings = menuOf(widget).settings;
    const QColor standard
        = uiPropertiesColorForKey("KXSuperMenuApplicationStyleBackgroundColorWithBlurKey");
    // Corners can be round only in a translucent window; in an opaque one the area outside the
    // curve would still belong to the window and show.
    const bool isRound = widget->testAttribute(Qt::WA_TranslucentBackground);
    paintShape(*painter, widget->rect(), isRound ? settings.cornerRadius : 0,
        firstValid(settings.color, standard), theme().line);
}

void MenuStyle::drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
    const QWidget* widget) const
{
    if (element == CE_MenuScroller) {
        const bool isDown = option->state & State_DownArrow;
        paintChevron(*painter, QRectF(option->rect.center() - QPoint(6, 6), QSize(12, 12)),
            isDown ? Qt::DownArrow : Qt::UpArrow, theme().secondaryText);
        return;
    }
    // The option finds its item through styleObject. Without a KXSuperMenuItem there, nothing is
    // painted.
    const auto* item = dynamic_cast<KXSuperMenuItem*>(option->styleObject);
    const auto* rowOption = qstyleoption_cast<const QStyleOptionMenuItem*>(option);
    if (element != CE_MenuItem || !item || !rowOption)
        return; // margins: the panel shows

    const KXSuperMenu& menu = menuOf(widget);
    // Qt may mark a disabled row as selected; it still looks like any other disabled one.
    const bool isHighlighted = option->state & State_Selected && item->isEnabled();
    // The spacing is the lowest part of the row and stays free of the highlight: with a spacing of
    // 2, a row of 28 is painted 26 high. sizeFromContents adds the same amount.
    const QRect rect = option->rect.adjusted(0, 0, 0, -menu.settings.itemsSpacing);
    const MenuRow row{
        *item, settingsOf(menu, item), rect, isHighlighted, rowOption->maxIconWidth > 0};
    // Rows change font, pen and opacity. Without the restore, a disabled row would leave the rows
    // after it faded as well.
    painter->save();
    if (isHighlighted)
        paintHighlight(*painter, rect, menu, item);
    item->isSeparator() ? paintSeparator(*painter, row) : paintRow(*painter, row);
    painter->restore();
}

QSize MenuStyle::sizeFromContents(
    ContentsType type, const QStyleOption* option, const QSize& size, const QWidget* widget) const
{
    const auto* item = dynamic_cast<KXSuperMenuItem*>(option->styleObject);
    const auto* rowOption = qstyleoption_cast<const QStyleOptionMenuItem*>(option);
    if (type != CT_MenuItem || !item || !rowOption)
        return size;

    const KXSuperMenu& menu = menuOf(widget);
    const KXSuperMenuItemSettings& settings = settingsOf(menu, item);
    // Only textLeft is asked of this row, so it needs neither a place nor a highlight.
    const MenuRow row{*item, settings, {}, false, rowOption->maxIconWidth > 0};
    const int spacing = menu.settings.itemsSpacing;
    // Nearly no width, so that a line doesn't widen the menu; painting stretches it over the row
    // it gets.
    if (item->isSeparator() && item->text().isEmpty())
        return {2, settings.separatorHeight + spacing};
    if (item->isSeparator()) {
        const int textWidth = QFontMetrics(headingFont()).horizontalAdvance(item->text());
        return {textWidth + 2 * kPlainMargin, kHeadingHeight + spacing};
    }
    const QFontMetrics metrics(fontOf(settings));
    const QString key = textOfKey(item->keyEquivalent);
    // A shortcut brings its own gap and margin instead of the right margin; the kPlainMargin at
    // its end is the one paintRight leaves free.
    const int right = key.isEmpty() ? settings.rightMargin
                                    : kShortcutGap + metrics.horizontalAdvance(key) + kPlainMargin;
    // For a title 80 wide, margins of 20 and no icons this gives 20 + 80 + 1 + 20 = 121. A
    // shortcut 40 wide makes it 20 + 80 + 1 + 28 + 40 + 10 = 179.
    const int width = int(row.textLeft()) + metrics.horizontalAdvance(item->text()) + 1 + right;
    // A font 16 high needs 22 and gets the minimum of 26; one 24 high gets 30.
    return {width, std::max(kRowHeight, metrics.height() + 6) + spacing};
}

int MenuStyle::pixelMetric(
    PixelMetric metric, const QStyleOption* option, const QWidget* widget) const
{
    switch (metric) {
    case PM_MenuHMargin: // beside the highlighted row
        return 4;
    // QMenu adds these to its contents margins, so anything but zero would come on top of the
    // margins set on the menu.
    case PM_MenuVMargin:
    case PM_MenuPanelWidth:
        return 0;
    case PM_SubMenuOverlap: // from the row to where the borders of both menus meet
        return 3;
    case PM_MenuScrollerHeight:
        return 18;
    default:
        return QProxyStyle::pixelMetric(metric, option, widget);
    }
}

int MenuStyle::styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
    QStyleHintReturn* returnData) const
{
    switch (hint) {
    case SH_Menu_AllowActiveAndDisabled:
        return false;
    case SH_Menu_Scrollable:
    // Without section support QMenu would treat a separator with a title as a bare line, and
    // headings would lose their room.
    case SH_Menu_SupportsSections:
    case SH_Menu_SpaceActivatesItem:
    case SH_Menu_KeyboardSearch: // titles like "Black & White" have no letters for Alt
        return true;
    // In milliseconds, from the pointer reaching the row.
    case SH_Menu_SubMenuPopupDelay:
        return 150;
    default:
        return QProxyStyle::styleHint(hint, option, widget, returnData);
    }
}
