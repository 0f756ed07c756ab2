#include "processes/RunningProgram.h"

#include <QCryptographicHash>
#include <QDeadlineTimer>
#include <QFile>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QLocalServer>
#include <QLocalSocket>
#include <QStandardPaths>
#include <QThread>

#include <fcntl.h>
#include <sys/file.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

// The first copy holds the lock, which the system takes back however that copy ends. Only its
// holder touches the socket's file, so that one left behind is no obstacle.
static int lock = -1;
static int listener = -1; // until a RunningProgram takes it over

// In the folder of the user's session, which nobody else can enter.
static QByteArray socketPath()
{
    const QByteArray wayland = qgetenv("WAYLAND_DISPLAY");
    const QByteArray screen = wayland.isEmpty() ? qgetenv("DISPLAY") : wayland;
    const QString userData = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
    const QByteArray name = QCryptographicHash::hash(
        QFile::encodeName(userData) + '\n' + screen, QCryptographicHash::Sha1);
    return QFile::encodeName(QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation))
        + "/lyrafen-" + name.toHex().left(16);
}

static sockaddr_un address(const QByteArray& path)
{
    sockaddr_un address = {};
    address.sun_family = AF_UNIX;
    qstrncpy(address.sun_path, path, sizeof address.sun_path);
    return address;
}

static int makeListener(const QByteArray& path)
{
    unlink(path);
    const int end = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const sockaddr_un place = address(path);
    if (bind(end, reinterpret_cast<const sockaddr*>(&place), sizeof place) == 0
        && listen(end, 64) == 0)
        return end;
    close(end);
    return -1;
}

// One line of JSON.
static QByteArray message(const QStringList& paths)
{
    const QString token
        = qEnvironmentVariable("XDG_ACTIVATION_TOKEN", qEnvironmentVariable("DESKTOP_STARTUP_ID"));
    const QJsonObject message{{"paths", QJsonArray::fromStringList(paths)}, {"token", token}};
    return QJsonDocument(message).toJson(QJsonDocument::Compact) + '\n';
}

// The answer is one byte. It can be sent only while this side still listens, so that both agree on
// who has the files, however late it comes.
static bool isTaken(int end, const QByteArray& message)
{
    char answer;
    if (send(end, message, message.size(), MSG_NOSIGNAL) != message.size())
        return false;
    if (recv(end, &answer, 1, 0) == 1)
        return true;
    shutdown(end, SHUT_RD);
    return recv(end, &answer, 1, MSG_DONTWAIT) == 1;
}

static bool deliver(const QByteArray& message, const QByteArray& path, qint64 milliseconds)
{
    const int end = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    // Plus 1, as 0 would wait forever.
    const timeval patience{milliseconds / 1000, milliseconds % 1000 * 1000 + 1};
    for (const int direction : {SO_SNDTIMEO, SO_RCVTIMEO})
        setsockopt(end, SOL_SOCKET, direction, &patience, sizeof patience);
    const sockaddr_un place = address(path);
    const bool hasTaken = connect(end, reinterpret_cast<const sockaddr*>(&place), sizeof place) == 0
        && isTaken(end, message);
    close(end);
    return hasTaken;
}

bool RunningProgram::handOver(const QStringList& absolutePaths, int milliseconds)
{
    const QByteArray path = socketPath();
    const int file = open(path + ".lock", O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (file < 0 || path.size() >= qsizetype(sizeof(sockaddr_un::sun_path)))
        return false;

    // A copy can't be reached between taking the lock and making the socket, nor while it ends.
    const QDeadlineTimer deadline(milliseconds);
    while (flock(file, LOCK_EX | LOCK_NB) != 0) {
        const bool hasTaken = deliver(message(absolutePaths), path, deadline.remainingTime());
        if (hasTaken || deadline.hasExpired()) {
            close(file);
            return hasTaken;
        }
        QThread::msleep(5);
    }
    lock = file;
    listener = makeListener(path);
    return false;
}

RunningProgram::RunningProgram()
    : m_server(std::make_unique<QLocalServer>())
{
    if (listener < 0 || !m_server->listen(std::exchange(listener, -1)))
        return;
    QObject::connect(m_server.get(), &QLocalServer::newConnection, m_server.get(), [this] {
        QLocalSocket* connection = m_server->nextPendingConnection();
        connection->setReadBufferSize(16 << 20); // more than a command line holds
        QObject::connect(
            connection, &QLocalSocket::readyRead, m_server.get(), [=, this] { read(connection); });
        QObject::connect(
            connection, &QLocalSocket::disconnected, connection, &QObject::deleteLater);
    });
}

RunningProgram::~RunningProgram()
{
    m_server.reset(); // first, as without the lock the socket's file belongs to the next copy
    close(std::exchange(lock, -1));
}

void RunningProgram::read(QLocalSocket* connection)
{
    if (!connection->canReadLine())
        return;
    const QJsonObject message = QJsonDocument::fromJson(connection->readLine()).object();
    const bool isWhole = message["paths"].isArray();
    const bool isTaken
        = isWhole && send(int(connection->socketDescriptor()), "", 1, MSG_NOSIGNAL) == 1;
    connection->disconnectFromServer();
    if (const auto report = receive; report && isTaken)
        report(message["paths"].toVariant().toStringList(), message["token"].toString().toUtf8());
}
