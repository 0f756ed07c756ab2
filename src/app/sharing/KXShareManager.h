#pragma once

#include <QIcon>

#include <functional>

// Somebody who takes finished pictures.
struct KXSharingObject {
    QString title{};
    QString imageName{}; // one of ours or of the icon theme, or a path
    const char* imageType = ""; // identifier of the file that it gets
    std::function<bool(const QString& path)> handOver{}; // false: it can't be done
};

class KXShareManager {
public:
    static QList<KXSharingObject> shareSharingObjects(); // mail; nothing without a program for it
    static QList<KXSharingObject> exportSharingObjects(); // programs that open TIFF files

    static QIcon imageForSharingObject(const KXSharingObject& object);
};
