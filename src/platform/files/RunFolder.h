#pragma once

#include <QLockFile>

// A folder that one run of the program fills. Several copies of the program may run: a locked file
// beside the folder says that its own still does.
class RunFolder {
public:
    explicit RunFolder(const QString& path); // made with the folders around it, for this user alone
    ~RunFolder();

    const QString path;

    void remove(); // with all that it holds
    static void removeLeftover(const QString& path); // does nothing while its run goes on

private:
    QLockFile m_lock;
};
