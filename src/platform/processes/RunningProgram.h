#pragma once

#include <QStringList>

#include <functional>
#include <memory>

class QLocalServer;
class QLocalSocket;

// One copy of the program serves each screen. A later start gives it its files and ends.
class RunningProgram {
public:
    // True when a running copy has taken the files, which may be none. Else this program goes on,
    // and what starts later waits for its RunningProgram. A copy that doesn't answer in time gets
    // nothing. Call it before there is an application object, which would use up the desktop's
    // token and takes a while to make.
    static bool handOver(const QStringList& absolutePaths, int milliseconds = 3000);

    RunningProgram(); // receives nothing unless handOver() has made this copy the first
    ~RunningProgram();
    RunningProgram(const RunningProgram&) = delete;
    RunningProgram& operator=(const RunningProgram&) = delete;

    // On the main thread. With the token the desktop lets a window come to the front.
    std::function<void(const QStringList& absolutePaths, const QByteArray& token)> receive;

private:
    void read(QLocalSocket* connection);

    std::unique_ptr<QLocalServer> m_server;
};
