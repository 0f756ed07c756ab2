#pragma once

#include <QIcon>
#include <QStringList>

#include <functional>
#include <memory>

struct KXSharingService {
    QString title;
    QString type; // a program's identifier, or that of a service
};

// One way to hand pictures to somebody else. KXShareManager makes and performs them.
class KXSharingObject {
public:
    KXSharingService sharingService;
    QString menuImageName, shareViewImageName;

    // Makes the files when they are needed and gives their paths to the function, on any thread.
    using PathsHandler = std::function<void(const QStringList& paths)>;
    std::function<void(PathsHandler)> asyncPrepareHandler;

    // Once for each sharing, also when the paths have never come.
    std::function<void(std::shared_ptr<KXSharingObject>)> completion;

    std::function<bool(const QStringList& paths)> handOver; // false: it can't be done
};
