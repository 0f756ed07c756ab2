#include "theme/compositing.h"

#include <QGuiApplication>

#include <xcb/xcb.h>

static bool hasCompositor(xcb_connection_t* display)
{
    constexpr std::string_view kName = "_NET_WM_CM_S0";
    const auto atomRequest = xcb_intern_atom(display, true, kName.size(), kName.data());
    const std::unique_ptr<xcb_intern_atom_reply_t, decltype(&std::free)> atom(
        xcb_intern_atom_reply(display, atomRequest, nullptr), std::free);
    if (!atom || atom->atom == XCB_ATOM_NONE)
        return false;
    const auto ownerRequest = xcb_get_selection_owner(display, atom->atom);
    const std::unique_ptr<xcb_get_selection_owner_reply_t, decltype(&std::free)> owner(
        xcb_get_selection_owner_reply(display, ownerRequest, nullptr), std::free);
    return owner && owner->owner != XCB_WINDOW_NONE;
}

bool isCompositing()
{
    if (QGuiApplication::platformName() != "xcb")
        return QGuiApplication::platformName().startsWith("wayland");
    const auto* x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    return x11 && hasCompositor(x11->connection());
}
