#include "sharing/mailing.h"

#include "files/KXFileManager.h"

#include <QFileInfo>
#include <QProcess>
#include <QRegularExpression>
#include <QUuid>

// The same file under a name that holds nothing but letters, digits and ".-_". Mail programs get
// names within a longer text, where other signs could add further files. Empty when it can't be
// made.
static QString pathForMail(const QString& path)
{
    static const QRegularExpression unsafeSign(
        R"([^\w.-])", QRegularExpression::UseUnicodePropertiesOption);
    const QString name = QFileInfo(path).fileName();
    const QString safeName = QString(name).replace(unsafeSign, "_");

    // A folder of its own, because two names may become the same.
    const QString folder = KXFileManager::temporaryDirectory() + '/'
        + QUuid::createUuid().toString(QUuid::WithoutBraces);
    const QString safePath = folder + '/' + safeName;
    const bool isMade = KXFileManager::createDirectoryAtPath(folder) && QFile::copy(path, safePath);
    return isMade ? safePath : QString();
}

bool beginMailWithFiles(const QStringList& paths)
{
    QStringList arguments;
    for (const QString& path : paths) {
        const QString safePath = pathForMail(path);
        if (safePath.isEmpty())
            return false;
        arguments << "--attach" << safePath;
    }

    QProcess mail;
    mail.setProgram("xdg-email");
    mail.setArguments(arguments);
    mail.setStandardOutputFile(QProcess::nullDevice()); // ours may belong to a host program
    return mail.startDetached(); // the command may last as long as the mail program
}
