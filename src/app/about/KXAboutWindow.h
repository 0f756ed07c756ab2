#pragma once

#include "sheets/KXAbstractOverlayWindow.h"

class QLabel;

// What the program is, and who made it.
class KXAboutWindow : public KXSAboutWindow {
public:
    KXAboutWindow();

    QLabel *namesTextView = nullptr, *copyrightLable = nullptr;

    static QStringList namesIn(const QString& text); // one to a line; in alphabetical order
};
