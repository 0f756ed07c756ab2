#pragma once

// Asks for a pack of looks, installs it and tells how that went.
void addCustomPresetPack();
