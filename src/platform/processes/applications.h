#pragma once

#include <QStringList>

#include <functional>

// Installed applications are known by the identifier of their desktop entry.
QString applicationPath(const QString& bundleIdentifier); // of its program; empty: not installed

// Starts a new copy, also when one runs. False when it can't start; else it is told once, on the
// main thread, when that copy has ended. The copy goes on when this program ends.
bool launchApplication(const QString& bundleIdentifier, const QStringList& arguments,
    std::function<void()> terminated = {});

// Whether another process uses the container. Each counts from its own first call on, so every copy
// asks when it starts, host program or not.
bool isOtherCopyRunning();
