#pragma once

#include <QSet>
#include <QUrl>

#include <stop_token>

// What a user brings may be a picture, or a folder with pictures in it.
struct FoundPictures {
    QList<QUrl> urls; // in the order of their names where they come from a folder
    QList<QUrl> cameraFiles; // where they are not wanted among the others
    QStringList invalidPaths; // files that were given themselves and can't be opened
};

struct PictureSearch {
    QList<QUrl> urls; // files and folders
    bool includesSubfolders = true;
    bool refusesCameraFiles = false;
    QSet<QString> knownPaths{}; // canonical ones, of pictures that count once only
};
FoundPictures foundPictures(const PictureSearch& search, std::stop_token stop); // on a worker

// By its name alone, for a file that is still in the air.
bool mayHoldPictures(const QUrl& url);
