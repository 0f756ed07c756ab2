#pragma once

#include <QList>
#include <QUrl>

// What becomes one file: a photograph, or the exposures of a scene.
struct BatchItem {
    QList<QUrl> urls; // never empty
    QString newPath{}; // of the file

    // The one in the middle names the file and gives its metadata.
    const QUrl& source() const { return urls[urls.size() / 2]; }

    QString title() const; // "IMG_7.jpg", or "IMG_7 – IMG_9" for a set
};
