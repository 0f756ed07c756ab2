#pragma once

#include "document/KXDocument.h"
#include "menus/KXSuperMenu.h"

struct Canvas;
struct KXMouseEvent;

// What can be done with the mask of a layer or a filter.
std::shared_ptr<KXSuperMenu> maskMenuForLayer(
    const std::shared_ptr<KXDocument>& document, const std::shared_ptr<KXLayer>& layer);

// The same for the one that is edited, with the values of its mask while it is painted.
std::shared_ptr<KXSuperMenu> maskMenuForSubbar(const std::shared_ptr<KXDocument>& document);

// The brush of the tool in use, and what the pressure of a pen does to it.
std::shared_ptr<KXSuperMenu> brushMenu(const std::shared_ptr<KXDocument>& document);
// For a right click, if that is on the picture.
bool openBrushMenu(const Canvas& canvas, const KXMouseEvent& press);
