// Opens small damaged files by the thousand, as the editor does, to see what they can do to it:
//
//   damaged_files KIND FOLDER FIRST LAST
//
// KIND is a row of the table below. Each number from FIRST to LAST stands for one damaged file, the
// same one each time as long as the samples are the same. Those lie in FOLDER/samples/KIND, which
// the first start fills; any other sound files may join them. A file that ends the program, holds
// it up or fills the memory goes to FOLDER/found/KIND with a text that says how, and the next one
// follows. With "here" behind LAST the files are opened by this process itself, for a debugger. A
// build with -fsanitize=address,undefined finds most.

#include "Trial.h"
#include "damage.h"
#include "files/KXFileWrapper.h"
#include "rendering/KXVqrlService.h"

#include <QApplication>
#include <QDir>
#include <QProcess>
#include <QTemporaryDir>

#include <cstring>
#include <iostream>

#include <sys/resource.h>
#include <sys/time.h>
#include <unistd.h>

static const Trial* const trials[] = {&pictures, &documents, &packs, &tables};

static constexpr int mostSeconds = 20; // of work on one file, on all cores together
static constexpr int longestWait = 600; // seconds, as other programs may keep the cores busy
static constexpr int mostMegabytes = 1500;
static constexpr int filesOfProcess = 500; // a new one begins with little memory

struct Samples {
    QDir folder;
    QStringList names;

    QString pathFor(quint32 seed) const { return folder.filePath(names[seed % names.size()]); }
    void writeDamaged(quint32 seed, const QString& path) const;
};

void Samples::writeDamaged(quint32 seed, const QString& path) const
{
    const QByteArray sound = KXFileWrapper::fileAtPath(pathFor(seed)).contents();
    if (!KXFileWrapper::regularFile(damaged(sound, seed)).writeToPath(path))
        qFatal("%s can't be written", qUtf8Printable(path));
}

static Samples samplesIn(const QDir& folder, const Trial& trial)
{
    if (!folder.exists()) {
        folder.mkpath(".");
        trial.writeSamples(folder.path());
    }
    const QStringList names = folder.entryList(QDir::Files, QDir::Name);
    if (names.isEmpty())
        qFatal(
            "%s holds no samples: remove it, and they will be made", qUtf8Printable(folder.path()));
    return {folder, names};
}

// The system ends the process where one file takes too long.
static void openFiles(const Trial& trial, const Samples& samples, quint32 first, quint32 last)
{
    const QTemporaryDir folder;
    for (quint32 seed = first; seed <= last; ++seed) {
        std::cout << seed << std::flush;
        const QString sound = samples.pathFor(seed);
        const QString path = folder.filePath("damaged-" + QFileInfo(sound).fileName());
        samples.writeDamaged(seed, path);
        const itimerval work{{}, {mostSeconds, 0}};
        setitimer(ITIMER_PROF, &work, nullptr);
        alarm(longestWait);
        std::cout << (trial.open(path, sound) ? " opened" : "") << std::endl;
        QFile::remove(path);
        rusage use;
        getrusage(RUSAGE_SELF, &use);
        if (use.ru_maxrss / 1024 > mostMegabytes)
            qFatal("more than %d megabytes were in use", mostMegabytes);
    }
}

static QString reasonOfEnd(const QProcess& process, const QByteArray& messages)
{
    for (const QByteArray& line : messages.split('\n'))
        if (line.startsWith("SUMMARY:") || line.contains("runtime error:"))
            return line;
    const QByteArray last = messages.trimmed().split('\n').last();
    return process.exitStatus() == QProcess::CrashExit
        ? QString("%1 (%2)").arg(strsignal(process.exitCode()), last)
        : last;
}

// Has other processes open them, one after the other, and keeps what ends one.
static void watchFiles(const QStringList& arguments, const Samples& samples, const QDir& found)
{
    found.mkpath(".");
    const quint32 last = arguments[4].toUInt();
    qsizetype opened = 0, ended = 0;
    for (quint32 next = arguments[3].toUInt(); next <= last; ++next) {
        const quint32 end = std::min(next + filesOfProcess - 1, last);
        QProcess process;
        process.start(arguments[0],
            {arguments[1], arguments[2], QString::number(next), QString::number(end), "here"});
        process.waitForFinished(-1);
        const QByteArray news = process.readAllStandardOutput().trimmed();
        const QByteArray messages = process.readAllStandardError();
        if (news.isEmpty())
            qFatal("no file can be opened: %s", messages.constData());
        opened += news.count("opened");
        next = news.split('\n').last().split(' ').first().toUInt();
        if (process.exitStatus() == QProcess::NormalExit && process.exitCode() == 0)
            continue;

        ++ended;
        const QString reason = reasonOfEnd(process, messages);
        const QString path = found.filePath(
            QString("%1-%2").arg(next).arg(QFileInfo(samples.pathFor(next)).fileName()));
        samples.writeDamaged(next, path);
        (void)KXFileWrapper::regularFile(messages).writeToPath(path + ".txt");
        std::cout << path.toStdString() << ": " << reason.toStdString() << std::endl;
    }
    std::cout << opened << " could be opened, " << ended << " made trouble\n";
}

int main(int argc, char** argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    if (!qEnvironmentVariableIsSet("ASAN_OPTIONS")) // memory that isn't there is no fault by itself
        qputenv("ASAN_OPTIONS",
            "allocator_may_return_null=1:detect_leaks=0:quarantine_size_mb=16:"
            "hard_rss_limit_mb=3000");
    if (!qEnvironmentVariableIsSet("UBSAN_OPTIONS"))
        qputenv("UBSAN_OPTIONS", "halt_on_error=1:print_stacktrace=1");
    const QTemporaryDir userData; // looks and lists change it
    for (const char* variable : {"XDG_DATA_HOME", "XDG_CONFIG_HOME", "XDG_CACHE_HOME"})
        qputenv(variable, userData.path().toUtf8());
    const QApplication application(argc, argv);
    const QStringList arguments = QCoreApplication::arguments();
    const auto trial = std::ranges::find_if(
        trials, [&](const Trial* known) { return known->name == arguments.value(1); });
    if (arguments.size() < 5 || trial == std::end(trials)) {
        std::cerr << "damaged_files KIND FOLDER FIRST LAST\n";
        return 1;
    }
    KXVqrlService::vqrlInitWithResourcePath({});
    const QDir folder = arguments[2];
    const Samples samples = samplesIn(folder.filePath("samples/" + arguments[1]), **trial);
    if (arguments.value(5) == "here")
        openFiles(**trial, samples, arguments[3].toUInt(), arguments[4].toUInt());
    else
        watchFiles(arguments, samples, folder.filePath("found/" + arguments[1]));
}
