#include "pictures/FreeMemory.h"

#include <QFile>
#include <QFileInfo>

#include <limits>

static constexpr double endless = std::numeric_limits<double>::infinity();

static QByteArrayList wordsIn(const QString& path)
{
    QFile file(FreeMemory::systemFolder + path);
    return file.open(QFile::ReadOnly) ? file.readAll().simplified().split(' ') : QByteArrayList();
}

// The number behind a name; endless where the system tells none.
static double numberIn(const QString& path, const QByteArray& name)
{
    const QByteArrayList words = wordsIn(path);
    bool isNumber = false;
    const double number = words.value(words.indexOf(name) + 1).toDouble(&isNumber);
    return isNumber ? number : endless;
}

// Programs run in groups within groups, each of which may have a limit.
static double roomInGroups()
{
    constexpr char mark[] = "0::";
    double room = endless;
    for (const QByteArray& word : wordsIn("/proc/self/cgroup"))
        for (QString group = word.startsWith(mark) ? word.mid(3) : ""; group.startsWith('/');
             group = group == "/" ? "" : QFileInfo(group).path()) {
            const QString folder = "/sys/fs/cgroup" + group + '/';
            const double limit = numberIn(folder + "memory.max", {});
            if (limit < endless) // what is kept of files can be had, too
                room = std::min(room,
                    limit - numberIn(folder + "memory.current", {})
                        + numberIn(folder + "memory.stat", "inactive_file"));
        }
    return std::max(room, 0.);
}

FreeMemory FreeMemory::now()
{
    constexpr char list[] = "/proc/meminfo"; // in units of 1024 bytes
    const double available = numberIn(list, "MemAvailable:") * 1024;
    const double swap = numberIn(list, "SwapFree:") * 1024;
    const double room = roomInGroups();
    return {std::min(available, room), std::min(available + swap, room)};
}
