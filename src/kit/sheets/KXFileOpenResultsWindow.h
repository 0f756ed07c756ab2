#pragma once

#include "sheets/KXAbstractOverlayWindow.h"

// Names the files that could not be opened. Nothing else can be used until it is closed.
class KXFileOpenResultsWindow : public KXAbstractOverlayWindow {
public:
    explicit KXFileOpenResultsWindow(const QStringList& contentNames);

    const QStringList contentNames;
};
