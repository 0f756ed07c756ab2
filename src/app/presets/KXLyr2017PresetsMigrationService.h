#pragma once

class QWidget;

class KXLyr2017PresetsMigrationService {
public:
    // Offers once to bring along the looks that Lyrafen 2017 has left on this computer.
    static void migrateIfNeeded(QWidget* window);
};
