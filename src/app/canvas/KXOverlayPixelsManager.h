#pragma once

#include "notifications/KXObservers.h"
#include "rendering/Renderer.h"

inline constexpr Notice<OverlayPixelsType> KXOverlayPixelsTypeDidChangeNotification{
    "KXOverlayPixelsTypeDidChangeNotification"};

// Decides which pixels the canvas marks: those that the dragged slider clips to black or to white,
// as long as Alt or Ctrl is down.
class KXOverlayPixelsManager {
public:
    KXOverlayPixelsManager();

    OverlayPixelsType overlayPixelsType() const;

    // By a slider that moves the dark or the bright end of the picture, for the time of a drag.
    void setBlackOverlaySliderIsDragging(bool isDragging);
    void setWhiteOverlaySliderIsDragging(bool isDragging);

private:
    void change(bool& flag, bool value);

    bool m_optionKeyPressed = false;
    bool m_blackOverlaySliderIsDragging = false;
    bool m_whiteOverlaySliderIsDragging = false;
    KXObservers m_observers;
};
