#include "processes/runProcess.h"

#include <QPointer>
#include <QProcess>

#include <csignal>
#include <sys/prctl.h>
#include <unistd.h>

namespace {

// Deletes itself after its answer.
class Run : public QProcess {
public:
    std::function<void(int, const QByteArray&)> completion;
    std::function<void(const QString&)> outputLine;

    Run()
    {
        setStandardInputFile(nullDevice());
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
        m_output += readAllStandardOutput();
        for (qsizetype end; (end = m_output.indexOf('\n', m_lineStart)) >= 0;)
            tellLine(end);
    }

    void tellLine(qsizetype end)
    {
        const QByteArray line = m_output.mid(m_lineStart, end - m_lineStart);
        m_lineStart = end + 1;
        if (outputLine)
            outputLine(QString::fromUtf8(line));
    }

    void answer(int status)
    {
        if (m_lineStart < m_output.size())
            tellLine(m_output.size());
        if (completion)
            completion(status, m_output);
        deleteLater();
    }

    QByteArray m_output;
    qsizetype m_lineStart = 0; // of the first line that isn't whole yet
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
    std::function<void(int, const QByteArray&)> completion,
    std::function<void(const QString&)> outputLine)
{
    auto* run = new Run;
    run->completion = std::move(completion);
    run->outputLine = std::move(outputLine);
    run->start(program, arguments, QIODevice::ReadOnly);
    return std::make_shared<Cancel>(run);
}
