#pragma once

#include <QStringList>

#include <functional>

// Installed applications are known by their desktop entry, whose file is named after the
// identifier.
QString applicationEntry(const QString& bundleIdentifier); // the file; empty: not installed
QString applicationPath(const QString& bundleIdentifier); // of its program; empty: can't start

// The program with its full path and its own arguments. Empty when it can't start.
QStringList commandOfApplication(const QString& entry);

// Starts a new copy, also when one runs. False when it can't start; else it is told once, on the
// main thread, when that copy has ended. The copy goes on when this program ends.
bool launchApplication(
    const QString& entry, const QStringList& arguments, std::function<void()> terminated = {});

// Whether another process uses the container. Each counts from its own first call on, so every copy
// asks when it starts, host program or not.
bool isOtherCopyRunning();
