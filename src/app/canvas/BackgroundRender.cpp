#include "canvas/BackgroundRender.h"

BackgroundRender::BackgroundRender(double secondsOfQuiet)
    : m_secondsOfQuiet(secondsOfQuiet)
{
}

void BackgroundRender::update(const Processor& source)
{
    m_isUpToDate = false;
    m_start.start(m_secondsOfQuiet, [this, source] { updateAtOnce(source); });
}

void BackgroundRender::updateAtOnce(const Processor& source)
{
    cancel();
    RenderRequest request = makeRequest();
    request.lane = RenderLane::Background;
    request.stop = m_stop.get_token();
    source->render(request, m_guard([this, stop = request.stop](const RenderAnswer& answer) {
        if (!stop.stop_requested()) // else a newer one brings what whoever waits wants
            finish(answer.image, answer.original);
    }));
}

void BackgroundRender::finish(const Image& image, const Image& original)
{
    m_isUpToDate = image && !m_start.isPending();
    show(image, original);
    if (const Handler handler = std::exchange(m_waitHandler, nullptr))
        handler(image, original);
}

void BackgroundRender::cancel()
{
    m_isUpToDate = false;
    m_start.cancel();
    m_stop.request_stop();
    m_stop = {};
}

void BackgroundRender::drop()
{
    cancel();
    if (const Handler handler = std::exchange(m_waitHandler, nullptr))
        handler(nullptr, nullptr);
}
