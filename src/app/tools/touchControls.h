#pragma once

#include "document/KXDocument.h"
#include "editors/KXFilterSettings.h"
#include "tables/ToolKind.h"

#include <QWidget>

#include <functional>

// A control of the touch strip, and how it follows the document.
struct TouchControl {
    QWidget* view = nullptr; // none: room between groups
    std::function<void(KXDocument& document)> update{};
};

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

// One of several, as the settings of a tool tell it and are told. A filter takes its settings
// along.
template <class Settings, class Value>
TouchItem option(const char* title, const char* picture, Value (Settings::*get)() const,
    void (Settings::*set)(Value), Value value)
{
    const auto settingsOf = [](KXDocument& document) {
        if constexpr (std::is_base_of_v<KXFilterSettings, Settings>)
            return document.appState()->effectSettings<Settings>();
        else
            return document.appState()->settings<Settings>();
    };
    return button(
        title, picture,
        [=](KXDocument& document) {
            if (const auto settings = settingsOf(document))
                ((*settings).*set)(value);
        },
        [=](KXDocument& document) {
            const auto settings = settingsOf(document);
            return settings && ((*settings).*get)() == value;
        });
}

TouchItem sizeOfBrush(); // of the tool in use

}
