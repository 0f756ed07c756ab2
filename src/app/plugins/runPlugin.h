#pragma once

#include "plugins/KXPSPluginsHelper.h"

#include <memory>

class KXDocument;

// Lets a plug-in change the finished picture while a sheet covers the window. The result comes
// above all layers, as one step of the history. A failure is told and leaves nothing.
void runPlugin(const std::shared_ptr<KXDocument>& document, const Plugin& plugin);
