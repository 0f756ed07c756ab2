#pragma once

#include <QByteArray>
#include <QString>

// A kind of files that damaged_files spoils and opens.
struct DamagedKind {
    const char* name;

    // Writes sound files into a folder, the smaller the better.
    void (*writeSamples)(const QString& folder);

    // Does with a damaged file what the editor does, and answers whether it could be opened; the
    // sound one is what it was made of. Ends the process by qFatal where something else is wrong.
    bool (*open)(const QString& damaged, const QString& sound);

    // Makes checksums true again, else readers would look no further.
    void (*mend)(QByteArray& bytes) = [](QByteArray&) {};

    // Says other things in a sound form, where there is one. Every second file is damaged so.
    void (*falsify)(QByteArray& bytes, quint32 seed) = nullptr;
};

extern const DamagedKind damagedPictures, damagedThumbnails, damagedExposures;
extern const DamagedKind damagedDocuments, damagedLooks, damagedPacks, damagedTables, damagedLists;
