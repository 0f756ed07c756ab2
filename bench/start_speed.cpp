// Tells how long the program takes to start until its window shows its first picture, at the very
// first start and later: on a display of its own, without a window manager. Arguments go to the
// program.
//
//     tests/support/on-display build/bin/start_speed [pictures…]

#include "defaults/KXSharedPropertyList.h"
#include "files/KXFileManager.h"
#include "opening/settingUp.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QProcess>
#include <QTemporaryDir>
#include <QTextStream>
#include <QThread>

#include <xcb/xcb.h>

static constexpr int runs = 15;
static xcb_connection_t* display;

// In the middle of the screen, where the window opens.
static uint32_t shownPixel()
{
    const xcb_screen_t* screen = xcb_setup_roots_iterator(xcb_get_setup(display)).data;
    const auto request = xcb_get_image(display, XCB_IMAGE_FORMAT_Z_PIXMAP, screen->root,
        int16_t(screen->width_in_pixels / 2), int16_t(screen->height_in_pixels / 2), 1, 1,
        0xffffffff);
    const std::unique_ptr<xcb_get_image_reply_t, decltype(&std::free)> image(
        xcb_get_image_reply(display, request, nullptr), std::free);
    return image ? *reinterpret_cast<const uint32_t*>(xcb_get_image_data(image.get())) : 0;
}

static double measureStart(const QStringList& arguments)
{
    const uint32_t empty = shownPixel();
    QProcess program;
    program.setProcessChannelMode(QProcess::ForwardedChannels);
    QElapsedTimer time;
    time.start();
    program.start(QCoreApplication::applicationDirPath() + "/lyrafen", arguments);
    while (shownPixel() == empty && time.elapsed() < 10000)
        QThread::usleep(500);
    const double milliseconds = double(time.nsecsElapsed()) / 1e6;
    program.terminate();
    program.waitForFinished();
    return milliseconds;
}

static void measureStarts(const char* title, const QStringList& arguments)
{
    measureStart(arguments); // reads everything from the disk
    std::vector<double> times;
    for (int i = 0; i < runs; ++i)
        times.push_back(measureStart(arguments));
    std::ranges::sort(times);
    QTextStream(stdout) << title << ": fastest " << qRound(times.front()) << " ms, usual "
                        << qRound(times[runs / 2]) << " ms\n";
}

int main(int argc, char** argv)
{
    const QTemporaryDir userData;
    qputenv("XDG_DATA_HOME", userData.path().toUtf8());
    const QCoreApplication application(argc, argv);
    display = xcb_connect(nullptr, nullptr);

    measureStarts("with the tour", application.arguments().mid(1));
    setUpUserData();
    const KXSharedPropertyList settings(KXFileManager::containerDirectory() + "/settings.plist");
    if (!settings.merge({{"onboardingAlreadyShown", true}}))
        return 1;
    measureStarts("after the tour", application.arguments().mid(1));
}
