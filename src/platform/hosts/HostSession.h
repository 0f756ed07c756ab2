#pragma once

#include <QObject>

#include <functional>

class QDBusConnection;

// Carries the answer over the desktop's session bus, for a host program that has lost sight of the
// one that it has started. The token keeps signals of others out.
class HostSession {
public:
    using Answered = std::function<void(bool isApplied)>; // on the main thread

    explicit HostSession(Answered answered);
    HostSession(Answered answered, QDBusConnection bus);
    QString token() const { return m_token; }

    static void tell(const QString& token, bool isApplied, const QDBusConnection& bus);

private:
    const QString m_token;
    QObject m_receivers; // end with it
};
