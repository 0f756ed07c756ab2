#include "sharing/mailing.h"

#include "resources/KXSLocalization.h"
#include "sharing/handingOver.h"

#include <QFileInfo>
#include <QProcess>
#include <QRegularExpression>

#include <unistd.h>

static constexpr int mostOfMessages = 1000; // letters of what a command tells

// The same file under a name that holds nothing but letters, digits and ".-_". Mail programs get
// names within a longer text, where other signs could add further files. Empty when it can't be
// made.
static QString pathForMail(const QString& path)
{
    static const QRegularExpression unsafeSign(
        R"([^\w.-])", QRegularExpression::UseUnicodePropertiesOption);
    const QString name = QFileInfo(path).fileName();
    const QString safeName = QString(name).replace(unsafeSign, "_");
    if (safeName == name)
        return path;
    const auto folder = newFolderToHandOver();
    const QString safePath = folder ? *folder + '/' + safeName : QString();
    return QFile::copy(path, safePath) ? safePath : QString();
}

static Result<> resultOf(const QProcess& command, const QString& messages)
{
    if (command.exitStatus() == QProcess::NormalExit && command.exitCode() == 0)
        return {};
    QFile file(messages);
    const QString text = file.open(QFile::ReadOnly)
        ? QString::fromUtf8(file.read(mostOfMessages)).trimmed()
        : QString();
    return Failure{
        text.isEmpty() ? localized("The command “%1” has failed.").arg(command.program()) : text};
}

void beginMailWithFile(const QString& path, std::function<void(const Result<>& begun)> answer)
{
    const QString safePath = pathForMail(path);
    if (!QFileInfo::exists(safePath))
        return answer(Failure{localized("Its file could not be written.")});

    // The command may last as long as the mail program and longer than this one, so that it has a
    // session of its own and writes to files.
    auto* command = new QProcess;
    const QString messages = QFileInfo(safePath).path() + "/messages";
    command->setProgram("xdg-email");
    command->setArguments({"--attach", safePath});
    command->setStandardInputFile(QProcess::nullDevice());
    command->setStandardOutputFile(QProcess::nullDevice());
    command->setStandardErrorFile(messages);
    command->setChildProcessModifier([] { setsid(); });
    QObject::connect(command, &QProcess::finished, command, [=] {
        answer(resultOf(*command, messages));
        command->deleteLater();
    });
    QObject::connect(
        command, &QProcess::errorOccurred, command,
        [=](QProcess::ProcessError error) {
            if (error != QProcess::FailedToStart) // the others end it
                return;
            answer(Failure{command->errorString()});
            command->deleteLater();
        },
        Qt::QueuedConnection);
    command->start();
}
