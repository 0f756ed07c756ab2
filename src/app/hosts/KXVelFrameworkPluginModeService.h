#pragma once

#include <memory>

class KXDocument;

// Gives the host program its picture back: in the format, colors and depth in which it came.
class KXVelFrameworkPluginModeService {
public:
    // Ends the program as soon as the host has its picture. Otherwise the user learns why it hasn't
    // and goes on editing, and the host's file is as it was.
    static void applyPluginWithDocument(const std::shared_ptr<KXDocument>& document);
};
