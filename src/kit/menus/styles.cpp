/*
 * Gives the looks of menus, popovers and their items as plain values. Some styles copy another one
 * and change a few fields, so a change to applicationStyle or itemApplicationStyle reaches those
 * built on it; the rest are written out. Fields that aren't named keep the defaults of the
 * structs, and the named ones must stay in the order in which the structs declare them. Colors and
 * measures from the UI properties are read again on each call.
 */
#include "menus/styles.h"

#include "resources/colors.h"
#include "theme/theme.h"
#include "theme/uiProperties.h"

static QColor gray(int level, double alpha = 1)
{
    return kxColorWithRed(level, level, level, alpha);
}

// Cuts off the fraction: 4.7 becomes 4.
static int measure(const char* key) { return int(uiPropertiesFloatForKey(key)); }

// Nothing blurs what lies behind a menu, and text over a sharp picture is hard to read. So menus
// and popovers are opaque.
static QColor backgroundColor()
{
    return uiPropertiesColorForKey("KXSuperMenuApplicationStyleBackgroundColorWithoutBlurKey");
}

KXSuperMenuSettings applicationStyle()
{
    // Margins read left, top, right, bottom: the contents move in by 3 at the left only, and the
    // distance to the sender is 2 above and below.
    return {
        .color = backgroundColor(),
        .borderColor = gray(0, 0.1),
        .borderWidth = 0,
        .cornerRadius = measure("KXSuperMenuApplicationStyleCornerRadiusKey"),
        .topMargin = 5,
        .bottomMargin = 5,
        .arrowDirection = 64,
        .contentEdgeInsets = {3, 0, 0, 0},
        .offsetsFromPositionView = {0, 2, 0, 2},
        .shadowSettings = {0, -2, 4, 0.5},
        .blurBackground = true,
        .menuItemSettings = itemApplicationStyle(),
    };
}

KXSuperMenuSettings applicationToolBarStyle()
{
    // Corner radius, top and bottom margins, insets and shadow stay those of applicationStyle.
    KXSuperMenuSettings settings = applicationStyle();
    settings.arrowDirection = 8;
    settings.offsetsFromPositionView = {0, 0, 0, 2};
    settings.menuItemSettings = itemApplicationToolBarStyle();
    return settings;
}

KXSuperMenuSettings applicationToolBarStyleWithArrowUp()
{
    KXSuperMenuSettings settings = applicationToolBarStyle();
    settings.arrowSize = {20, 10};
    return settings;
}

KXSuperMenuSettings applicationSubbarStyle()
{
    // Written out rather than derived, so insets and offsets are zero here, unlike in the other
    // application styles.
    return {
        .color = gray(25, 0.9),
        .cornerRadius = 4,
        .topMargin = 4,
        .bottomMargin = 4,
        .arrowDirection = 8,
        .arrowSize = {20, 10},
        .shadowSettings = {0, -2, 4, 0.5},
        .blurBackground = true,
        .menuItemSettings = itemApplicationSubbarStyle(),
    };
}

KXSuperMenuSettings popoverWithApplicationStyleSettings()
{
    // Arrow size and popover offset equal the defaults, so in effect only the distance of 4 on all
    // sides sets this apart from applicationStyle.
    KXSuperMenuSettings settings = applicationStyle();
    settings.arrowSize = {20, 7};
    settings.offsetsFromPositionView = {4, 4, 4, 4};
    settings.popoverOffset = {};
    return settings;
}

KXSuperMenuSettings popoverWithPresetsStyleSettings()
{
    // The shadow has a positive second value, so it falls upwards, where the other styles have it
    // fall downwards.
    return {
        .color = uiPropertiesColorForKey("KXPresetPopoverBackgroundColorKey"),
        .borderColor = gray(0, 0.2),
        .borderWidth = 1,
        .cornerRadius = 5,
        .arrowDirection = 16,
        .arrowSize = {20, 7},
        .shadowSettings = {0, 2, 4, 0.3},
        .blurBackground = true,
        .menuItemSettings = itemApplicationStyle(),
    };
}

KXSuperMenuSettings popoverWithHistoryStyleSettings()
{
    return {
        .color = backgroundColor(),
        .borderColor = gray(0, 0.2),
        .borderWidth = 1,
        .cornerRadius = 5,
        .topMargin = 4,
        .bottomMargin = 4,
        .arrowDirection = 8,
        .arrowSize = {28, 11},
        .offsetsFromPositionView = {4, 4, 4, 4},
        .shadowSettings = {0, -2, 4, 0.3},
        .blurBackground = true,
        .menuItemSettings = itemApplicationStyle(),
    };
}

KXSuperMenuSettings popoverWithDarkStyleSettings()
{
    // A shadow with alpha 0 can't be seen. Item settings are left at their defaults, so for a menu
    // in this style MenuStyle would take the text colors from the theme.
    return {
        .color = gray(57),
        .borderColor = gray(60),
        .borderWidth = 1,
        .cornerRadius = 4,
        .arrowSize = {20, 7},
        .shadowSettings = {0, -3, 6, 0},
        .blurBackground = true,
    };
}

KXSuperMenuItemSettings itemApplicationStyle()
{
    // No font is set, which makes MenuStyle use kitFont(13). The text is white by itself and
    // doesn't follow the text color of the theme.
    return {
        .onStateColor = uiPropertiesColorForKey("KXSuperMenuItemApplicationStyleOnStateColorKey"),
        .offStateColor = Qt::white,
        .highlightStateColor = Qt::white,
        .selectionColor
        = uiPropertiesColorForKey("KXSuperMenuItemApplicationStyleSelectionColorKey"),
        .separatorColor = gray(105, 0.4),
        .separatorLineWidth = measure("KXSuperMenuItemApplicationStyleSeparatorLineWidth"),
        .separatorHeight = measure("KXSuperMenuItemApplicationStyleSeparatorHeight"),
        .leftMargin = 20,
        .rightMargin = 20,
        .onStateImageName = "menu_tick_mark",
        .highlightedOnStateImageName = "menu_tick_mark",
    };
}

KXSuperMenuItemSettings itemApplicationToolBarStyle()
{
    // The wider margin moves titles to 32 and the center of the check mark to 22. The line is 2
    // thick in a row of 12.
    KXSuperMenuItemSettings settings = itemApplicationStyle();
    settings.separatorColor = gray(61);
    settings.separatorLineWidth = 2;
    settings.separatorHeight = 12;
    settings.leftMargin = 32;
    settings.rightMargin = 32;
    return settings;
}

KXSuperMenuItemSettings itemApplicationSubbarStyle()
{
    // On and off have the same color, so only the mark tells a checked row. The separator is as
    // high as its line, which leaves no room above or below it.
    return {
        .onStateColor = Qt::white,
        .offStateColor = Qt::white,
        .highlightStateColor = Qt::white,
        .selectionColor = kxColorWithRed(255, 255, 255, 0.2),
        .separatorColor = gray(105, 0.4),
        .separatorLineWidth = 1,
        .separatorHeight = 1,
        .leftMargin = 22,
        .rightMargin = 22,
        .font = kitFont(13),
    };
}
