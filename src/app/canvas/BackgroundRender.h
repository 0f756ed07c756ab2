#pragma once

#include "canvas/ProcessorCopy.h"
#include "time/KXDelayedCall.h"

// Renders all of the picture, small, once nothing has changed for a while.
class BackgroundRender {
public:
    using Image = KXImageProcessor::Image;
    using Processor = ProcessorCopy::Processor;
    using Handler = std::function<void(const Image& image, const Image& original)>;
    using Render = void (KXImageProcessor::*)(KXImageProcessor::Done);

    BackgroundRender(Render render, double secondsOfQuiet);

    std::function<void(KXImageProcessor& copy)> prepare; // before each render
    Handler show; // the newest; null when it could not be rendered

    void update(const Processor& source); // the quiet begins anew with each call
    void updateAtOnce(const Processor& source);
    void cancel();
    void drop(); // for another processor: whoever waits gets nothing

    // Called once, with the next result after that of `show`.
    void setWaitHandler(Handler handler) { m_waitHandler = std::move(handler); }

private:
    void finish(const Image& image, const Image& original);

    const Render m_render;
    const double m_secondsOfQuiet;
    ProcessorCopy m_copy{true};
    KXDelayedCall m_start;
    quint64 m_request = 0;
    Handler m_waitHandler;
    KXGuard m_guard;
};
