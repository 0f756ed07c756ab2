#include "processes/runProcess.h"

#include <QPointer>
#include <QProcess>

#include <csignal>
#include <sys/prctl.h>
#include <unistd.h>

namespace {

constexpr qsizetype mostOfLine = 64 << 10; // letters; the rest of a line without end is dropped

// Deletes itself after its answer.
class Run : public QProcess {
public:
    std::function<void(int)> completion;

    explicit Run(std::function<void(const QString&)> outputLine)
        : m_outputLine(std::move(outputLine))
    {
        setStandardInputFile(nullDevice());
        if (!m_outputLine) // else what nobody reads would fill the memory
            setStandardOutputFile(nullDevice());
        setProcessChannelMode(ForwardedErrorChannel);
        setChildProcessModifier([] {
            setpgid(0, 0); // with the programs that it starts itself
            prctl(PR_SET_PDEATHSIG, SIGTERM); // ends with this program, however that ends
        });
        connect(this, &QProcess::readyReadStandardOutput, this, [this] { read(); });
        // Queued, as a program without a name fails within start().
        connect(
            this, &QProcess::finished, this,
            [this](int status, ExitStatus end) { answer(end == NormalExit ? status : -1); },
            Qt::QueuedConnection);
        connect(
            this, &QProcess::errorOccurred, this,
            [this](ProcessError error) {
                if (error == FailedToStart)
                    answer(-1);
            },
            Qt::QueuedConnection);
    }

private:
    void read()
    {
        m_unfinished += readAllStandardOutput();
        qsizetype start = 0;
        for (qsizetype end; (end = m_unfinished.indexOf('\n', start)) >= 0; start = end + 1)
            tellLine(m_unfinished.mid(start, end - start));
        m_unfinished = m_unfinished.mid(start, mostOfLine);
    }

    void tellLine(const QByteArray& line)
    {
        m_outputLine(QString::fromUtf8(line.left(mostOfLine)));
    }

    void answer(int status)
    {
        if (!m_unfinished.isEmpty())
            tellLine(m_unfinished);
        if (completion)
            completion(status);
        deleteLater();
    }

    const std::function<void(const QString&)> m_outputLine;
    QByteArray m_unfinished; // the last line, which isn't whole yet
};

class Cancel : public KXCancelable {
public:
    explicit Cancel(QProcess* process)
        : m_process(process)
    {
    }
    void cancel() override
    {
        if (m_process && m_process->state() != QProcess::NotRunning
            && kill(-pid_t(m_process->processId()), SIGKILL) != 0)
            m_process->kill(); // it has no group yet
    }

private:
    const QPointer<QProcess> m_process;
};

}

std::shared_ptr<KXCancelable> runProcess(const QString& program, const QStringList& arguments,
    std::function<void(int)> completion, std::function<void(const QString&)> outputLine)
{
    auto* run = new Run(std::move(outputLine));
    run->completion = std::move(completion);
    run->start(program, arguments, QIODevice::ReadOnly);
    return std::make_shared<Cancel>(run);
}
