#include "window/windowFrame.h"

#include "defaults/KXUserDefaults.h"
#include "propertylists/geometry.h"

#include <QScreen>
#include <QTimer>
#include <QWidget>
#include <QWindow>

// The first one is the frame beside which the screen can be filled, and never fills it itself.
static constexpr char kKXCachedWindowSizeKey[] = "kKXCachedWindowSizeKey";
static constexpr char kKXWindowSizeBeforeCloseKey[] = "kKXWindowSizeBeforeCloseKey";

static constexpr QSize kFirstSize(1104, 720);
static constexpr int kTitleBarHeight = 40; // at most; the desktop adds it above the frame

static KXUserDefaults& defaults() { return KXUserDefaults::standardUserDefaults(); }

static QRect storedFrame(const char* key)
{
    return rectFromString(defaults().stringForKey(key)).toRect();
}

static void store(const QRect& frame, const char* key)
{
    defaults().setObject(stringFromRect(frame), key);
}

// The screen may be another one than last time.
static QRect onScreen(QRect frame)
{
    const QScreen* screen = QGuiApplication::screenAt(frame.center());
    QRect room = (screen ? screen : QGuiApplication::primaryScreen())->availableGeometry();
    if (room.contains(frame))
        return frame;
    room.setTop(room.top() + kTitleBarHeight);
    frame.setSize(frame.size().boundedTo(room.size()));
    frame.moveLeft(std::clamp(frame.left(), room.left(), room.right() + 1 - frame.width()));
    frame.moveTop(std::clamp(frame.top(), room.top(), room.bottom() + 1 - frame.height()));
    return frame;
}

static QRect defaultFrame()
{
    QRect frame({}, kFirstSize);
    frame.moveCenter(QGuiApplication::primaryScreen()->availableGeometry().center());
    return frame;
}

namespace {

// GNOME puts the corner of a window that began maximized in the middle of the screen when it gets
// its normal size back. If that is asked for before the first picture of the window, it may keep
// the normal size at once.
class MaximizedLater : public QObject {
public:
    using QObject::QObject;
    bool eventFilter(QObject*, QEvent* event) override
    {
        auto* const window = static_cast<QWidget*>(parent());
        if (event->type() == QEvent::Show)
            window->windowHandle()->installEventFilter(this);
        if (event->type() == QEvent::Expose) {
            QTimer::singleShot(0, window, [=] { window->setWindowState(Qt::WindowMaximized); });
            deleteLater();
        }
        return false;
    }
};

}

static void maximize(QWidget& window)
{
    if (QGuiApplication::platformName().startsWith("wayland"))
        window.installEventFilter(new MaximizedLater(&window));
    else
        window.setWindowState(Qt::WindowMaximized);
}

void restoreFrame(QWidget& window)
{
    const QRect cached = storedFrame(kKXCachedWindowSizeKey);
    const QRect before = storedFrame(kKXWindowSizeBeforeCloseKey);
    window.setGeometry(onScreen(cached.isEmpty() ? defaultFrame() : cached));
    if (before.isEmpty() || before != cached)
        maximize(window);
}

// The frame beside a maximized window is the one that was saved before: Qt's normalGeometry() may
// be a step on the way back from the whole screen.
void saveFrame(const QWidget& window)
{
    const QRect screen = window.screen()->availableGeometry();
    const QRect frame = window.isMaximized() ? screen : window.geometry();
    if (frame != screen)
        store(frame, kKXCachedWindowSizeKey);
    store(frame, kKXWindowSizeBeforeCloseKey);
}
