#include "theme/theme.h"

#include "theme/DarkStyle.h"
#include "theme/focusRings.h"
#include "theme/uiProperties.h"

#include <QApplication>
#include <QPalette>

static Theme storedTheme()
{
    const auto color = [](const char* key) { return uiPropertiesColorForKey(key); };
    const auto measure = [](const char* key) { return int(uiPropertiesFloatForKey(key)); };
    return {
        .window = color("KXWindowColor"),
        .panel = color("KXPanelColor"),
        .field = color("KXFieldColor"),
        .raised = color("KXButtonColor"),
        .hovered = color("KXButtonHoveredColor"),
        .pressed = color("KXButtonPressedColor"),
        .line = color("KXLineColor"),
        .text = color("KXTextColor"),
        .secondaryText = color("KXSecondaryTextColor"),
        .disabledText = color("KXDisabledTextColor"),
        .accent = color("KXAccentColor"),
        .accentText = color("KXAccentTextColor"),
        .selection = color("KXSelectionColor"),
        .warning = color("KXWarningColor"),
        .cornerRadius = measure("KXCornerRadius"),
        .controlHeight = measure("KXControlHeight"),
        .margin = measure("KXMargin"),
        .spacing = measure("KXSpacing"),
    };
}

const Theme& theme()
{
    static const Theme stored = storedTheme();
    return stored;
}

QFont kitFont(int size, QFont::Weight weight)
{
    QFont font("Inter");
    font.setPixelSize(size);
    font.setWeight(weight);
    return font;
}

static QPalette darkPalette()
{
    QPalette palette(theme().raised, theme().panel); // Qt derives the edges
    palette.setColor(QPalette::Base, theme().field);
    palette.setColor(QPalette::AlternateBase, theme().window);
    for (const auto text : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText}) {
        palette.setColor(text, theme().text);
        palette.setColor(QPalette::Disabled, text, theme().disabledText);
    }
    palette.setColor(QPalette::PlaceholderText, theme().secondaryText);
    palette.setColor(QPalette::Highlight, theme().selection);
    palette.setColor(QPalette::HighlightedText, Qt::white);
    palette.setColor(QPalette::Link, theme().accent);
    palette.setColor(QPalette::ToolTipBase, theme().raised);
    palette.setColor(QPalette::ToolTipText, theme().text);
    return palette;
}

void useDarkTheme()
{
    for (const char* name : {"SF UI Text", "SF UI Text Regular", "SF Pro Text", "Roboto"})
        QFont::insertSubstitution(name, "Inter");
    QApplication::setStyle(new DarkStyle);
    QApplication::setPalette(darkPalette());
    QApplication::setFont(kitFont(13));
    hideFocusRingsWhenPressed();
}
