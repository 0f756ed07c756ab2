#include "look/look.h"

#include "look/DarkStyle.h"
#include "look/focusRings.h"
#include "look/uiProperties.h"

#include <QApplication>
#include <QPalette>

static Look storedLook()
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

const Look& look()
{
    static const Look stored = storedLook();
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
    QPalette palette(look().raised, look().panel); // Qt derives the edges
    palette.setColor(QPalette::Base, look().field);
    palette.setColor(QPalette::AlternateBase, look().window);
    for (const auto text : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText}) {
        palette.setColor(text, look().text);
        palette.setColor(QPalette::Disabled, text, look().disabledText);
    }
    palette.setColor(QPalette::PlaceholderText, look().secondaryText);
    palette.setColor(QPalette::Highlight, look().selection);
    palette.setColor(QPalette::HighlightedText, Qt::white);
    palette.setColor(QPalette::Link, look().accent);
    palette.setColor(QPalette::ToolTipBase, look().raised);
    palette.setColor(QPalette::ToolTipText, look().text);
    return palette;
}

void useDarkLook()
{
    for (const char* name : {"SF UI Text", "SF UI Text Regular", "SF Pro Text", "Roboto"})
        QFont::insertSubstitution(name, "Inter");
    QApplication::setStyle(new DarkStyle);
    QApplication::setPalette(darkPalette());
    QApplication::setFont(kitFont(13));
    hideFocusRingsWhenPressed();
}
