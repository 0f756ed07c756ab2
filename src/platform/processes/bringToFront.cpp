#include "processes/bringToFront.h"

#include <QGuiApplication>
#include <QWindow>

#include <xcb/xcb.h>

static xcb_atom_t atom(xcb_connection_t* display, std::string_view name)
{
    const std::unique_ptr<xcb_intern_atom_reply_t, decltype(&std::free)> reply(
        xcb_intern_atom_reply(
            display, xcb_intern_atom(display, false, name.size(), name.data()), nullptr),
        std::free);
    return reply ? reply->atom : xcb_atom_t(XCB_ATOM_NONE);
}

static void tellDesktop(xcb_connection_t* display, const xcb_client_message_event_t& message)
{
    const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(display)).data->root;
    const uint32_t mask = message.format == 8
        ? XCB_EVENT_MASK_PROPERTY_CHANGE
        : XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY | XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT;
    xcb_send_event(display, false, root, mask, reinterpret_cast<const char*>(&message));
}

// The token's last part is the time of the click that started the program.
static void activate(xcb_connection_t* display, xcb_window_t window, const QByteArray& token)
{
    constexpr uint32_t kAskedByUser = 2;
    const qsizetype time = token.lastIndexOf("_TIME");
    xcb_client_message_event_t message = {};
    message.response_type = XCB_CLIENT_MESSAGE;
    message.format = 32;
    message.window = window;
    message.type = atom(display, "_NET_ACTIVE_WINDOW");
    message.data.data32[0] = kAskedByUser;
    message.data.data32[1] = time < 0 ? XCB_CURRENT_TIME : token.mid(time + 5).toUInt();
    tellDesktop(display, message);
}

// Ends the launcher's busy pointer. The message goes in pieces of 20 bytes and ends with a zero.
static void endLaunch(xcb_connection_t* display, xcb_window_t window, const QByteArray& token)
{
    const QByteArray quoted = QByteArray(token).replace('\\', "\\\\").replace('"', "\\\"");
    const QByteArray text = "remove: ID=\"" + quoted + '"' + '\0';
    xcb_client_message_event_t message = {};
    message.response_type = XCB_CLIENT_MESSAGE;
    message.format = 8;
    message.window = window;
    message.type = atom(display, "_NET_STARTUP_INFO_BEGIN");
    for (qsizetype at = 0; at < text.size(); at += 20) {
        const QByteArray piece = text.mid(at, 20).leftJustified(20, '\0');
        std::copy(piece.begin(), piece.end(), message.data.data8);
        tellDesktop(display, message);
        message.type = atom(display, "_NET_STARTUP_INFO");
    }
}

void bringToFront(QWindow* window, const QByteArray& token)
{
    window->raise();
    const auto* x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    if (!x11 && !token.isEmpty())
        qputenv("XDG_ACTIVATION_TOKEN", token); // Wayland's part of Qt looks there
    window->requestActivate();
    if (!x11)
        return;
    activate(x11->connection(), xcb_window_t(window->winId()), token);
    if (!token.isEmpty())
        endLaunch(x11->connection(), xcb_window_t(window->winId()), token);
    xcb_flush(x11->connection());
}
