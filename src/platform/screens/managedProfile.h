#pragma once

#include <QByteArray>
#include <QString>

#include <functional>

class QDBusConnection;

// Asks the desktop's color manager for the profile of a screen, by the name of its socket ("DP-1").
// Calls then once; without data when there is no manager or it knows none.
void askForManagedProfile(const QDBusConnection& system, const QString& screen,
    std::function<void(const QByteArray& icc)> then);
