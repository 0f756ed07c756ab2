/*
 * Keeps the screen's colors as a dynamic property of the top-level window, so that all widgets in
 * it read the same value.
 */
#include "canvas/screenColors.h"

#include "notifications/KXNotification.h"

#include <QVariant>
#include <QWidget>

static constexpr char property[] = "screenColors";

ScreenColors::Ref screenColorsOf(const QWidget& widget)
{
    return widget.window()->property(property).value<ScreenColors::Ref>();
}

void setScreenColorsOf(const QWidget& widget, const ScreenColors::Ref& screen)
{
    // Stored before the post, so that whoever is notified reads the new value.
    widget.window()->setProperty(property, QVariant::fromValue(screen));
    postNotificationName(kKXScreenColorsDidChange);
}
