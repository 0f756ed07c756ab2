#include "files/urls.h"

QUrl urlOfPath(const QString& path)
{
    QUrl url; // fromLocalFile() would put a slash before a drive letter
    url.setScheme("file");
    url.setPath(path, QUrl::DecodedMode);
    return url;
}

QList<QUrl> URLsArray(const QStringList& paths)
{
    QList<QUrl> urls;
    for (const QString& path : paths)
        urls << urlOfPath(path);
    return urls;
}

QStringList pathsArray(const QList<QUrl>& urls)
{
    QStringList paths;
    for (const QUrl& url : urls)
        paths << url.toLocalFile();
    return paths;
}
