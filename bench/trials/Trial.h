#pragma once

#include <QString>

// A kind of files that damaged_files spoils and opens.
struct Trial {
    const char* name;

    // Writes sound files into a folder, the smaller the better.
    void (*writeSamples)(const QString& folder);

    // Does with a damaged file what the editor does, and answers whether it could be opened; the
    // sound one is what it was made of. Ends the process by qFatal where something else is wrong.
    bool (*open)(const QString& damaged, const QString& sound);
};

extern const Trial pictures, documents, packs, tables;
