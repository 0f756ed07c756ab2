#include "network/KXTCPServer.h"

#include "time/KXDelayedCall.h"

#include <QTcpServer>
#include <QTcpSocket>

static constexpr qint64 maximumLength = 1024 * 1024; // of a message, without its terminator

KXTCPServer::KXTCPServer(QString serviceType, QString name, QString domain, quint16 port)
    : m_publishedAs(name + '.' + serviceType + '.' + domain)
    , m_wantedPort(port)
    , m_server(new QTcpServer)
{
    QObject::connect(
        m_server, &QTcpServer::newConnection, m_server, m_guard([this] { acceptConnections(); }));
}

KXTCPServer::~KXTCPServer()
{
    m_server->close();
    for (QTcpSocket* socket : m_server->findChildren<QTcpSocket*>())
        socket->abort();
    m_server->deleteLater();
}

void KXTCPServer::setDelegate(KXTCPServerDelegate* delegate) { m_delegate = delegate; }

quint16 KXTCPServer::port() const { return m_server->serverPort(); }

void KXTCPServer::start()
{
    qInfo("The server isn't published as \"%s\".", qUtf8Printable(m_publishedAs));
    if (!m_server->listen(QHostAddress::LocalHost, m_wantedPort))
        callLater(0, m_guard([this, error = m_server->errorString()] { fail(error); }));
}

void KXTCPServer::fail(const QString& error)
{
    if (m_delegate)
        m_delegate->didFailWithError(this, error);
}

void KXTCPServer::acceptConnections()
{
    const QPointer<QTcpServer> server = m_server; // the delegate may end this server
    while (QTcpSocket* socket = server ? server->nextPendingConnection() : nullptr) {
        const int connection = ++m_connectionCount;
        socket->setReadBufferSize(maximumLength + KXTCPDefaultMessageTerminator.size());
        QObject::connect(socket, &QTcpSocket::disconnected, socket, &QObject::deleteLater);
        // Queued, so that messages also come while a command of an earlier one runs a menu.
        QObject::connect(socket, &QTcpSocket::readyRead, socket,
            m_guard([=, this] { receive(socket, connection); }), Qt::QueuedConnection);
        if (m_delegate)
            m_delegate->didConnect(this, connection);
    }
}

// Any web page can reach a port of this machine, but only with a request that begins so.
static bool isFromWebPage(const QByteArray& line) { return line.contains(" HTTP/1."); }

void KXTCPServer::receive(QPointer<QTcpSocket> socket, int connection)
{
    // When the delegate ends this server, the socket is closed or gone.
    while (socket && socket->canReadLine()) {
        const QByteArray line = socket->readLine();
        if (isFromWebPage(line)) {
            socket->abort();
            return fail("A web page tried to send messages.");
        }
        const auto message = line.chopped(KXTCPDefaultMessageTerminator.size());
        if (m_delegate)
            m_delegate->didReceiveString(this, QString::fromUtf8(message), connection);
    }
    if (socket && socket->bytesAvailable() > maximumLength) {
        socket->abort();
        fail("A message was too long, so its connection is closed.");
    }
}

void KXTCPServer::sendData(const QByteArray& data)
{
    if (data.isEmpty())
        return;
    for (QTcpSocket* socket : m_server->findChildren<QTcpSocket*>())
        socket->write(data + KXTCPDefaultMessageTerminator);
}
