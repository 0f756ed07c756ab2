#pragma once

#include "network/KXTCPServer.h"
#include "notifications/KXObservers.h"

// Lets the software of an editing console steer the document in the window. Without a port in the
// user defaults nobody can connect.
class KXKeyboardPluginController : private KXTCPServerDelegate {
public:
    KXKeyboardPluginController();

private:
    void didConnect(KXTCPServer*, int connection) override;
    void didReceiveString(KXTCPServer*, const QString& message, int connection) override;
    void didFailWithError(KXTCPServer*, const QString& error) override;
    void sendMode();

    std::unique_ptr<KXTCPServer> m_server;
    KXObservers m_observers;
    KXGuard m_guard;
};
