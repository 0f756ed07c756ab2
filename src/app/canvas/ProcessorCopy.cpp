#include "canvas/ProcessorCopy.h"

ProcessorCopy::ProcessorCopy(bool worksInBackground)
    : m_worksInBackground(worksInBackground)
{
}

ProcessorCopy::~ProcessorCopy() { drop(); }

void ProcessorCopy::use(const Processor& source, std::function<void(const Processor& copy)> block)
{
    if (m_copy && m_copy->isInvalid())
        drop();
    if (m_copy)
        return block(m_copy);

    if (std::exchange(m_waiting, std::move(block)))
        return;
    const auto take = [this, request = ++m_request](const Processor& copy) {
        if (request != m_request)
            return;
        m_copy = copy;
        std::exchange(m_waiting, nullptr)(copy);
    };
    source->obtainSyncronizedCopy(m_guard(take), m_worksInBackground);
}

void ProcessorCopy::cancel()
{
    if (m_copy)
        m_copy->cancelImageProcessingOperations();
}

void ProcessorCopy::drop()
{
    cancel();
    m_copy = nullptr;
    m_waiting = nullptr;
    ++m_request;
}
