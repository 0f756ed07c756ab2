#include "processes/bringToFront.h"

#include "wait.h"

#include <QGuiApplication>
#include <QWindow>

#include <gtest/gtest.h>

#include <xcb/xcb.h>

namespace {

// Hears what a window manager would hear.
class Desktop {
public:
    Desktop()
    {
        const uint32_t mask = XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY | XCB_EVENT_MASK_PROPERTY_CHANGE;
        const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(m_display)).data->root;
        xcb_change_window_attributes(m_display, root, XCB_CW_EVENT_MASK, &mask);
        free(xcb_get_input_focus_reply(m_display, xcb_get_input_focus(m_display), nullptr));
    }
    ~Desktop() { xcb_disconnect(m_display); }

    void listen()
    {
        while (xcb_generic_event_t* event = xcb_poll_for_event(m_display)) {
            const auto* message = reinterpret_cast<xcb_client_message_event_t*>(event);
            if ((event->response_type & 0x7f) == XCB_CLIENT_MESSAGE && message->format == 8)
                launch.append(reinterpret_cast<const char*>(message->data.data8), 20);
            else if ((event->response_type & 0x7f) == XCB_CLIENT_MESSAGE
                && message->data.data32[0] == 2)
                activated = {message->window, message->data.data32[1]};
            free(event);
        }
    }

    std::pair<WId, uint32_t> activated;
    QByteArray launch;

private:
    xcb_connection_t* m_display = xcb_connect(nullptr, nullptr);
};

}

TEST(BringToFront, ShowsTheDesktopTheTokenOfTheLaunch)
{
    if (QGuiApplication::platformName() != "xcb")
        GTEST_SKIP() << "needs an X display";
    QWindow window;
    window.show();
    Desktop desktop;
    bringToFront(&window, "files/lyrafen/77-0-host_TIME4711");
    EXPECT_TRUE(processEventsUntil([&] {
        desktop.listen();
        return desktop.launch.endsWith('\0');
    }));
    EXPECT_EQ(desktop.activated, std::pair(window.winId(), 4711u));
    EXPECT_STREQ(desktop.launch.constData(), "remove: ID=\"files/lyrafen/77-0-host_TIME4711\"");
}
