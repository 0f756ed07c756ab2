#pragma once

#include <QColor>
#include <QFont>

// What all panels have in common: one palette and one set of measures. The grays are neutral, so
// that they don't change how the picture in the middle looks. Every text color can be read on every
// background, only disabledText is fainter.
struct Theme {
    QColor window; // behind the panels
    QColor panel;
    QColor field; // wells: typed text, tracks, lists
    QColor raised, hovered, pressed; // buttons
    QColor line; // between panels, around fields
    QColor text, secondaryText, disabledText;
    QColor accent; // what is on, chosen or done, and the focus
    QColor accentText; // on the accent
    QColor selection; // behind chosen rows and marked text
    QColor warning;

    int cornerRadius = 0;
    int controlHeight = 0;
    int margin = 0; // from the edge of a panel to its controls
    int spacing = 0; // between controls
};
const Theme& theme();

// Sizes are points as panels give them, pixels at a device pixel ratio of 1: 13 for text, 11 for
// controls and captions.
QFont kitFont(int size = 11, QFont::Weight weight = QFont::Normal);

// Gives the whole program this look. Once, before the first window.
void useDarkTheme();
