#pragma once

#include "basics/Result.h"

#include <QIcon>

#include <functional>

// Whether somebody has taken a picture. The reason may be empty.
using HandedOver = std::function<void(const Result<>& taken)>;

// Somebody who takes finished pictures.
struct KXSharingObject {
    QString title{};
    QString imageName{}; // one of ours or of the icon theme, or a path
    const char* imageType = ""; // identifier of the file that it gets
    std::function<void(const QString& path, HandedOver answer)> handOver{};
};

class KXShareManager {
public:
    static QList<KXSharingObject> shareSharingObjects(); // mail; nothing without a program for it
    static QList<KXSharingObject> exportSharingObjects(); // programs that open TIFF files

    static QIcon imageForSharingObject(const KXSharingObject& object);
};
