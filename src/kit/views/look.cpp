/*
 * Sets one style and one palette of grays for the whole application, so widgets needn't be colored
 * one by one.
 */
#include "views/look.h"

#include <QApplication>
#include <QPalette>

static QColor gray(int value) { return {value, value, value}; }

static QPalette darkPalette()
{
    QPalette palette(gray(70), gray(50)); // buttons and windows; Qt derives the edges
    palette.setColor(QPalette::Base, gray(30));
    palette.setColor(QPalette::AlternateBase, gray(36));
    for (const auto text : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText}) {
        // Without a group, setColor sets the color for all of them, so the one for disabled
        // controls has to come after it.
        palette.setColor(text, gray(222));
        palette.setColor(QPalette::Disabled, text, gray(120));
    }
    palette.setColor(QPalette::PlaceholderText, gray(130));
    palette.setColor(QPalette::Highlight, {122, 106, 68});
    palette.setColor(QPalette::HighlightedText, Qt::white);
    palette.setColor(QPalette::ToolTipBase, gray(70));
    palette.setColor(QPalette::ToolTipText, gray(222));
    return palette;
}

void useDarkLook()
{
    // Fusion takes its colors from the palette; native styles may ignore parts of it.
    QApplication::setStyle("fusion");
    QApplication::setPalette(darkPalette());
}
