#pragma once

#include "looks/KXPresetService.h"
#include "menus/KXSuperMenu.h"

// What users do with a look of their own. Questions and messages come over this window.
std::shared_ptr<KXSuperMenu> lookMenu(const KXPresetService::Preset& preset, QWidget* window,
    std::function<void()> updateWithCurrentSettings);

void askToDeletePack(const KXPresetService::Group& pack, QWidget* window);
