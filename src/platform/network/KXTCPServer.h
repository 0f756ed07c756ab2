#pragma once

#include "basics/KXGuard.h"

#include <QByteArray>
#include <QPointer>
#include <QString>

class QTcpServer;
class QTcpSocket;

inline const QByteArray KXTCPDefaultMessageTerminator = "\n"; // compact JSON never holds one

class KXTCPServer;

// May end the server in any of its functions. Connections are numbered from 1.
class KXTCPServerDelegate {
public:
    virtual ~KXTCPServerDelegate() = default;
    virtual void didConnect(KXTCPServer*, int /*connection*/) { }
    virtual void didReceiveString(KXTCPServer*, const QString& /*message*/, int /*connection*/) {
    } // without its terminator
    virtual void didFailWithError(KXTCPServer*, const QString& /*error*/) { }
};

// Exchanges messages with programs on this machine; no other machine can connect.
class KXTCPServer {
public:
    // Port 0 takes any free one. Type, name and domain only go to the log: the server isn't
    // announced to other machines.
    KXTCPServer(QString serviceType, QString name, QString domain, quint16 port);
    ~KXTCPServer();
    KXTCPServer(const KXTCPServer&) = delete;
    KXTCPServer& operator=(const KXTCPServer&) = delete;

    void setDelegate(KXTCPServerDelegate* delegate); // not owned
    void start();
    quint16 port() const; // 0 unless it listens
    void sendData(const QByteArray& data); // to all, with a terminator; empty data: nothing

private:
    void acceptConnections();
    void receive(QPointer<QTcpSocket> socket, int connection);
    void fail(const QString& error);

    const QString m_publishedAs; // for the log
    const quint16 m_wantedPort;
    QTcpServer* m_server; // deleted by the event loop, as one of its signals may be running
    KXTCPServerDelegate* m_delegate = nullptr;
    int m_connectionCount = 0;
    KXGuard m_guard;
};
