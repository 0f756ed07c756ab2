#pragma once

#include <QStringList>

// What the arguments of the launcher ask for. Host programs run it to open pictures in plug-in
// mode.
struct HostLaunch {
    static HostLaunch fromArguments(const QStringList& arguments);

    bool wantsVersion = false; // and nothing else
    bool waits = false; // until the last application has ended; for each before it in any case
    bool isSilent = false; // asks nothing and needs no display
    QString application; // its desktop entry; empty: not found
    QList<QStringList> starts; // one after the other, with these arguments
};

// Starts an application for a host program.
class KXLauncher {
public:
    static QString targetedAppId();
    static QString targetedAppURL(); // its desktop entry; empty: it can't start

    // False when it can't start.
    static bool launchApplicationAtURL(const QString& application, const QStringList& arguments,
        bool waitUntilFinish, bool silent);
};
