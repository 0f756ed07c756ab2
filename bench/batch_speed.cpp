// How long a whole shoot takes, how many cores it keeps busy and how much memory it needs at its
// peak. Each item is 24 megapixels and becomes a JPEG file with a look:
//
//   batch_speed [NUMBER OF ITEMS [PHOTOGRAPHS IN EACH]]       else 100 sets of 3
//
// BATCH_LOOK names another look.

#include "batch/KXLyrVeltrixBatchProcessingController.h"
#include "files/urls.h"
#include "looks/KXPresetService.h"
#include "scenes.h"

#include <QElapsedTimer>
#include <QFile>
#include <QGuiApplication>
#include <QTemporaryDir>

#include <cstdio>

#include <sys/resource.h>

static double secondsOfAllCores()
{
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    const auto seconds = [](const timeval& time) { return time.tv_sec + time.tv_usec * 1e-6; };
    return seconds(usage.ru_utime) + seconds(usage.ru_stime);
}

static void forgetPeakOfMemory()
{
    QFile file("/proc/self/clear_refs");
    if (file.open(QIODevice::WriteOnly))
        file.write("5");
}

static double peakMegabytes()
{
    QFile file("/proc/self/status");
    if (file.open(QIODevice::ReadOnly))
        for (const QByteArray& line : file.readAll().split('\n'))
            if (line.startsWith("VmHWM:"))
                return line.simplified().split(' ').value(1).toDouble() / 1024;
    return 0;
}

static QString lookNamed(const QString& name)
{
    for (const auto& look : KXPresetService::allPresets())
        if (name.isEmpty() || look->name() == name)
            return look->uuid();
    qFatal("There is no look %s", qPrintable(name));
}

int main(int argc, char** argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen"); // there are no windows, and perhaps no screen
    const QGuiApplication application(argc, argv);
    const int count = argc > 1 ? QByteArray(argv[1]).toInt() : 100;
    const int photographs = argc > 2 ? QByteArray(argv[2]).toInt() : 3;
    const QStringList paths
        = photographs > 1 ? bracketPictures(photographs, false) : QStringList{jpegPicture()};
    const QTemporaryDir folder;

    KXLyrVeltrixBatchProcessingController run;
    run.items.assign(count, {URLsArray(paths)});
    run.order.options.chooseFolder = true;
    run.order.options.outputFolderPath = folder.path();
    run.order.settings.presetUUID = lookNamed(qEnvironmentVariable("BATCH_LOOK"));
    run.imageEndProcessBlock = [](const BatchItem&, const Result<>& done) {
        if (!done)
            qFatal("%s", qPrintable(done.error().text));
    };
    run.previewBlock = [](const BatchItem&, const KXImage::Ref&) {};
    run.completionHandler = [](const auto&) { QCoreApplication::quit(); };

    forgetPeakOfMemory();
    const double before = secondsOfAllCores();
    QElapsedTimer time;
    time.start();
    run.processImages();
    QGuiApplication::exec();
    const double seconds = double(time.elapsed()) / 1000;
    std::printf("%d items: %.1f s, %.2f s each, %.1f cores busy, %.0f MB at the peak\n", count,
        seconds, seconds / count, (secondsOfAllCores() - before) / seconds, peakMegabytes());
}
