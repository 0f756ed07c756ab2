#pragma once

// The settings of the filter that has its controls on the canvas. The document holds them as this
// base; who needs the settings of a certain filter casts them to its class and gets null while
// another filter is there.
class KXFilterSettingsProtocol {
public:
    virtual ~KXFilterSettingsProtocol() = default;
};
