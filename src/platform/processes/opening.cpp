#include "processes/opening.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QDesktopServices>
#include <QFileInfo>
#include <QUrl>

void openLink(const QString& link)
{
    const QUrl url(link);
    if (url.isValid() && !url.isRelative())
        QDesktopServices::openUrl(url);
}

void openFile(const QString& path)
{
    const QFileInfo file(path);
    if (file.exists())
        QDesktopServices::openUrl(QUrl::fromLocalFile(file.absoluteFilePath()));
}

void selectFile(const QString& path)
{
    const QFileInfo file(path);
    if (!file.exists())
        return;

    const QDBusConnection desktop = QDBusConnection::sessionBus();
    if (!desktop.isConnected())
        return openFile(file.absolutePath());

    QDBusMessage show = QDBusMessage::createMethodCall("org.freedesktop.FileManager1",
        "/org/freedesktop/FileManager1", "org.freedesktop.FileManager1", "ShowItems");
    const QUrl url = QUrl::fromLocalFile(file.absoluteFilePath());
    show << QStringList(url.toString(QUrl::FullyEncoded)) << QString();
    auto* answer = new QDBusPendingCallWatcher(desktop.asyncCall(show));
    QObject::connect(answer, &QDBusPendingCallWatcher::finished, answer, [=] {
        if (answer->isError()) // the file manager doesn't know this
            openFile(file.absolutePath());
        answer->deleteLater();
    });
}
