#include "sharing/mailing.h"

#include "sharing/handingOver.h"

#include <QFileInfo>
#include <QProcess>
#include <QRegularExpression>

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

bool beginMailWithFile(const QString& path)
{
    const QString safePath = pathForMail(path);
    if (!QFileInfo::exists(safePath))
        return false;
    QProcess mail;
    mail.setProgram("xdg-email");
    mail.setArguments({"--attach", safePath});
    mail.setStandardOutputFile(QProcess::nullDevice()); // ours may belong to a host program
    return mail.startDetached(); // the command may last as long as the mail program
}
