#pragma once

#include <QIcon>
#include <QStringList>

// A program of this desktop that shows files or answers links.
struct DesktopProgram {
    QString identifier; // of its desktop entry
    QString name, iconName;
};

// The programs that people may choose from.
QList<DesktopProgram> programsForMimeType(const QString& type);
bool hasMailProgram();

// Hands files to a program and doesn't wait for it. False when it can't start.
bool openWithProgram(const QString& identifier, const QStringList& paths);

// The same, through GIO.
struct DesktopModule {
    QList<DesktopProgram> (*programsForMimeType)(const QString& type);
    bool (*hasMailProgram)();
    bool (*openWithProgram)(const QString& identifier, const QStringList& paths);
};
