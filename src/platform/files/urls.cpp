#include "files/urls.h"

QList<QUrl> URLsArray(const QStringList& paths)
{
    QList<QUrl> urls;
    for (const QString& path : paths)
        urls << QUrl::fromLocalFile(path);
    return urls;
}

QStringList pathsArray(const QList<QUrl>& urls)
{
    QStringList paths;
    for (const QUrl& url : urls)
        paths << url.toLocalFile();
    return paths;
}
