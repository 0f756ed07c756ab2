#pragma once

#include "keys/KXUnicodeService.h"

#include <memory>

class KXDocument;

// What a key does in a document's window when no text, menu item or popover takes it.
class KXKeyEventService {
public:
    // False when it does nothing now, so that the focused control gets it.
    static bool executeWithMainModel(
        const std::shared_ptr<KXDocument>& document, const KXUnicodeValues& key);

    // Held down, a key repeats only what goes on step by step.
    static bool repeats(const KXUnicodeValues& key);

    // Every other one ends the view of the picture alone on the screen.
    static bool imageFullScreenAllowedUnicodeValues(const KXUnicodeValues& key);
};
