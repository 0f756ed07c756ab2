#pragma once

#include <QByteArray>

#include <xcb/xcb.h>

#include <memory>

// Leaves a profile with the display server as programs that calibrate screens do; without data it
// goes.
inline void setScreenProperty(const QByteArray& icc, const QByteArray& name = "_ICC_PROFILE")
{
    xcb_connection_t* const display = xcb_connect(nullptr, nullptr);
    const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(display)).data->root;
    const std::unique_ptr<xcb_intern_atom_reply_t, decltype(&std::free)> atom(
        xcb_intern_atom_reply(
            display, xcb_intern_atom(display, false, name.size(), name.data()), nullptr),
        std::free);
    if (icc.isEmpty())
        xcb_delete_property(display, root, atom->atom);
    else
        xcb_change_property(display, XCB_PROP_MODE_REPLACE, root, atom->atom, XCB_ATOM_CARDINAL, 8,
            icc.size(), icc.data());
    free(xcb_get_input_focus_reply(display, xcb_get_input_focus(display), nullptr)); // it is done
    xcb_disconnect(display);
}
