#include "canvas/BackgroundRender.h"

BackgroundRender::BackgroundRender(Render render, double secondsOfQuiet)
    : m_render(render)
    , m_secondsOfQuiet(secondsOfQuiet)
{
}

void BackgroundRender::update(const Processor& source)
{
    m_start.start(m_secondsOfQuiet, [this, source] { updateAtOnce(source); });
}

void BackgroundRender::updateAtOnce(const Processor& source)
{
    cancel();
    m_copy.use(source, [this, request = m_request](const Processor& copy) {
        prepare(*copy);
        (copy.get()->*m_render)(m_guard([this, request](const Image& image, const Image&,
                                            const Image& original, QRectF, QSizeF, const QString&) {
            if (request == m_request) // else a newer one brings what whoever waits wants
                finish(image, original);
        }));
    });
}

void BackgroundRender::finish(const Image& image, const Image& original)
{
    show(image, original);
    if (const Handler handler = std::exchange(m_waitHandler, nullptr))
        handler(image, original);
}

void BackgroundRender::cancel()
{
    m_start.cancel();
    ++m_request;
    m_copy.cancel();
}

void BackgroundRender::drop()
{
    cancel();
    m_copy.drop();
    if (const Handler handler = std::exchange(m_waitHandler, nullptr))
        handler(nullptr, nullptr);
}
