#pragma once

#include "processor/KXImageProcessor.h"

// A copy of the processor that the canvas shows. It follows each change and renders on its own;
// it is made when it is first needed.
class ProcessorCopy {
public:
    using Processor = std::shared_ptr<KXImageProcessor>;

    explicit ProcessorCopy(bool worksInBackground);
    ~ProcessorCopy();

    // Hands over the copy, at once or soon. Of the calls that come before there is one, only the
    // last is answered.
    void use(const Processor& source, std::function<void(const Processor& copy)> block);
    void cancel(); // its renders
    void drop(); // and the copy, too

private:
    const bool m_worksInBackground;
    Processor m_copy;
    std::function<void(const Processor&)> m_waiting; // until the copy is there
    quint64 m_request = 0;
    KXGuard m_guard;
};
