#pragma once

#include "processor/KXImageProcessor.h"
#include "time/KXDelayedCall.h"

// Renders all of the picture, small, once nothing has changed for a while.
class BackgroundRender {
public:
    using Image = KXImageProcessor::Image;
    using Processor = KXImageProcessor::Processor;
    using Handler = std::function<void(const Image& image, const Image& original)>;

    explicit BackgroundRender(double secondsOfQuiet);

    std::function<RenderRequest()> makeRequest; // for each render
    Handler show; // the newest; null when it could not be rendered

    bool isUpToDate() const { return m_isUpToDate; } // what was shown last has every change
    void update(const Processor& source); // the quiet begins anew with each call
    void updateAtOnce(const Processor& source);
    void cancel();
    void drop(); // for another processor: whoever waits gets nothing

    // Called once, with the next result after that of `show`.
    void setWaitHandler(Handler handler) { m_waitHandler = std::move(handler); }

private:
    void finish(const Image& image, const Image& original);

    const double m_secondsOfQuiet;
    bool m_isUpToDate = false;
    KXDelayedCall m_start;
    std::stop_source m_stop;
    Handler m_waitHandler;
    KXGuard m_guard;
};
