#pragma once

#include "commands/KXUIMark.h"

#include <QWidget>

#include <functional>

class KXDocument;

// A control of the touch strip, and how it follows the document.
struct TouchControl {
    QWidget* view = nullptr; // none: room between groups
    std::function<void(KXDocument& document)> update{};
};
using TouchItem = std::function<TouchControl(KXDocument& document)>; // makes one

namespace touch {

TouchItem gap();
// On while the command says so, or this.
TouchItem command(const QString& title, const char* picture, KXUIMark mark,
    std::function<bool(KXDocument&)> isOn = {});
TouchItem reset();
TouchItem done(); // the way out that keeps what the tool did
// One command at the press, the other one at the release.
TouchItem held(const QString& title, const char* picture, KXUIMark pressed, KXUIMark released);

// What no command does. Without a state the button can't be on.
TouchItem button(const QString& title, const char* picture, std::function<void(KXDocument&)> press,
    std::function<bool(KXDocument&)> isOn = {});

TouchItem sizeOfBrush(); // of the tool in use

}
