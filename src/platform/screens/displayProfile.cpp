#include "screens/displayProfile.h"

#include "screens/profileFile.h"

#include <QGuiApplication>
#include <QScreen>
#include <QWindow>

#include <xcb/xcb.h>
#include <xcb/xinerama.h>

#include <memory>
#include <span>

template <class Reply> static std::unique_ptr<Reply, decltype(&std::free)> owned(Reply* reply)
{
    return {reply, std::free};
}

// The primary screen is the first, whatever order Qt has. Only the corner tells which is which.
static int numberOfScreen(xcb_connection_t* display, QPoint corner)
{
    const auto* extension = xcb_get_extension_data(display, &xcb_xinerama_id);
    if (!extension || !extension->present) // asking all the same would end the connection
        return 0;
    const auto reply = owned(
        xcb_xinerama_query_screens_reply(display, xcb_xinerama_query_screens(display), nullptr));
    if (!reply)
        return 0;
    const std::span screens(xcb_xinerama_query_screens_screen_info(reply.get()),
        size_t(xcb_xinerama_query_screens_screen_info_length(reply.get())));
    const auto found = std::ranges::find_if(
        screens, [=](const auto& screen) { return QPoint(screen.x_org, screen.y_org) == corner; });
    return found == screens.end() ? 0 : int(found - screens.begin());
}

static QByteArray valueOfProperty(xcb_connection_t* display, uint32_t root, uint32_t property)
{
    const auto reply = owned(xcb_get_property_reply(display,
        xcb_get_property(display, false, root, property, XCB_GET_PROPERTY_TYPE_ANY, 0,
            uint32_t(largestProfile / 4)),
        nullptr));
    if (!reply || reply->format != 8 || reply->bytes_after > 0)
        return {};
    return {static_cast<const char*>(xcb_get_property_value(reply.get())),
        xcb_get_property_value_length(reply.get())};
}

DisplayProfile readDisplayProfile(const QWindow& window)
{
    const auto* x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    if (!x11 || !x11->connection() || !window.handle()) // none where nothing is shown
        return {};
    xcb_connection_t* const display = x11->connection();
    const auto place = owned(xcb_get_geometry_reply(
        display, xcb_get_geometry(display, xcb_window_t(window.winId())), nullptr));
    if (!place)
        return {};

    const int number = numberOfScreen(display, window.screen()->geometry().topLeft());
    const QByteArray name
        = number > 0 ? "_ICC_PROFILE_" + QByteArray::number(number) : QByteArray("_ICC_PROFILE");
    const auto atom = owned(xcb_intern_atom_reply(
        display, xcb_intern_atom(display, false, name.size(), name.data()), nullptr));
    if (!atom)
        return {};
    return {place->root, atom->atom, valueOfProperty(display, place->root, atom->atom)};
}
