#include "network/KXTCPServer.h"

#include "wait.h"

#include <QTcpServer>
#include <QTcpSocket>

#include <gtest/gtest.h>

class KXTCPServerTest : public testing::Test, public KXTCPServerDelegate {
protected:
    void SetUp() override
    {
        server->setDelegate(this);
        server->start();
        connect(client);
    }

    void connect(QTcpSocket& socket)
    {
        const int before = connections;
        socket.connectToHost(QHostAddress::LocalHost, server->port());
        ASSERT_TRUE(processEventsUntil([&] { return connections > before; }));
    }

    void didConnect(KXTCPServer*, int connection) override { connections = connection; }
    void didReceiveString(KXTCPServer*, const QString& message, int) override
    {
        messages << message;
        if (message == "end")
            server.reset();
    }
    void didFailWithError(KXTCPServer*, const QString& error) override { errors << error; }

    std::unique_ptr<KXTCPServer> server
        = std::make_unique<KXTCPServer>("_console._tcp", "Test", "local", 0);
    QTcpSocket client;
    int connections = 0;
    QStringList messages, errors;
};

TEST_F(KXTCPServerTest, CutsMessagesAtTheTerminator)
{
    for (const QByteArray packet : {"{\"a\"", ":1}\n\xc3", "\xa9\nthird\nfo", "urth", "\n"}) {
        client.write(packet);
        client.flush();
        QCoreApplication::processEvents();
    }
    EXPECT_TRUE(processEventsUntil([&] { return messages.size() == 4; }));
    EXPECT_EQ(messages, QStringList({"{\"a\":1}", "\u00e9", "third", "fourth"}));
}

TEST_F(KXTCPServerTest, ClosesAConnectionWithoutTerminators)
{
    const QByteArray longest(1024 * 1024, 'a');
    client.write(longest + '\n' + longest + "\nlast\n");
    EXPECT_TRUE(processEventsUntil([&] { return messages.size() == 3; }));
    EXPECT_EQ(messages.first(), longest);

    client.write(longest + "a\n");
    EXPECT_TRUE(processEventsUntil([&] { return client.state() == QTcpSocket::UnconnectedState; }));
    EXPECT_EQ(messages.size(), 3);
    EXPECT_EQ(errors.size(), 1);
}

TEST_F(KXTCPServerTest, ListensToNoWebPage)
{
    client.write("POST / HTTP/1.1\r\nHost: localhost\r\n\r\n{\"type\":\"command\"}\n");
    EXPECT_TRUE(processEventsUntil([&] { return client.state() == QTcpSocket::UnconnectedState; }));
    EXPECT_EQ(messages, QStringList());
}

TEST_F(KXTCPServerTest, SendsToAll)
{
    QTcpSocket other;
    connect(other);
    server->sendData({});
    server->sendData("{\"mode\":\"Crop\"}");
    for (QTcpSocket* socket : {&client, &other}) {
        EXPECT_TRUE(processEventsUntil([&] { return socket->canReadLine(); }));
        EXPECT_EQ(socket->readAll(), "{\"mode\":\"Crop\"}\n");
    }
}

TEST_F(KXTCPServerTest, MayBeEndedByItsDelegate)
{
    client.write("first\nend\ntoo late\n");
    EXPECT_TRUE(processEventsUntil([&] { return client.state() == QTcpSocket::UnconnectedState; }));
    EXPECT_EQ(messages, QStringList({"first", "end"}));
}

TEST_F(KXTCPServerTest, TellsWhenItsPortIsTaken)
{
    KXTCPServer second("_console._tcp", "Test", "local", server->port());
    second.setDelegate(this);
    second.start();
    EXPECT_EQ(errors.size(), 0);
    EXPECT_TRUE(processEventsUntil([&] { return errors.size() == 1; }));
    EXPECT_EQ(second.port(), 0);
}
