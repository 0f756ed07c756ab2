#pragma once

#include "canvas/CanvasTool.h"
#include "tools/ToolWork.h"

class KXDenoiseSettings;

// Takes the noise out of a copy of the finished picture. It begins with the strength that fits the
// photograph, seen from near beside the picture as it was.
class DenoiseTool : public CanvasTool {
public:
    explicit DenoiseTool(const Canvas& canvas);
    ~DenoiseTool() override;

    void finish(bool apply) override;
    Renders renders() const override { return OnlySharp; } // noise shows in no other

private:
    void begin();
    void usePicture(const KXImageProcessor::Processor& picture);

    const Canvas m_canvas;
    KXDenoiseSettings& m_settings;
    KXImageProcessor::Processor m_picture; // null until it has been made
    std::optional<ToolHistory> m_steps;

    ToolWork m_work;
    KXObservers m_observers;
};
