// How long a whole shoot takes, how many cores it keeps busy and how much memory it needs at its
// peak; before that, how long the list of its photographs takes. Each item is 24 megapixels and
// becomes a JPEG file with a look:
//
//   batch_speed [NUMBER OF ITEMS [PHOTOGRAPHS IN EACH]]       else 100 sets of 3
//
// BATCH_LOOK names another look.

#include "batch/KXBatchPreviewModel.h"
#include "batch/KXLyrVeltrixBatchProcessingController.h"
#include "files/urls.h"
#include "looks/KXPresetService.h"
#include "scenes.h"

#include <QDir>
#include <QElapsedTimer>
#include <QFile>
#include <QGuiApplication>
#include <QTemporaryDir>

#include <cstdio>
#include <filesystem>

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

// From the drop of a folder until its pictures stand in their sets.
static void listPictures(const QStringList& paths, int count)
{
    const QTemporaryDir folder(QDir::tempPath() + "/shoot-XXXXXX"); // links work on one disk only
    for (int i = 0; i < count; ++i)
        std::filesystem::create_hard_link(QFile::encodeName(paths[i % paths.size()]).toStdString(),
            QFile::encodeName(folder.filePath(QString("%1.jpg").arg(i))).toStdString());
    KXBatchPreviewModel model;
    QElapsedTimer time;
    time.start();
    model.addURLs({urlOfPath(folder.path())}, true);
    while (model.parsingURLs() || model.parsingBrackets())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    std::printf("%d photographs: listed and arranged in %.2f s\n", int(model.URLs().size()),
        double(time.elapsed()) / 1000);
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
    listPictures(paths, count * photographs);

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
