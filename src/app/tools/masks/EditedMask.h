#pragma once

#include "notifications/KXObservers.h"
#include "time/KXDelayedCall.h"
#include "tools/masks/RedMask.h"

class KXMask;

// What all tools have in common that draw a mask: whose mask it is, the red that shows it, and the
// way back. Without an edited layer the active one becomes it; when none is edited any more, the
// tool ends.
class EditedMask {
public:
    explicit EditedMask(const Canvas& canvas, const char* resetName = "Mask: Reset");
    ~EditedMask(); // what was drawn becomes part of the mask

    std::shared_ptr<KXMask> mask() const { return m_mask; } // null once its layer has gone
    QString layerName() const { return m_layer ? m_layer->name() : QString(); }

    std::function<void()> didChange; // another mask, or another state of the same

    void pictureDidMove() { m_red.update(); }

private:
    void takeLayer();
    void applyGradient();
    void changed();
    void reset(); // to the mask as it was when the tool or the layer was chosen

    const Canvas m_canvas;
    const KXImageProcessor::Processor m_picture;
    const char* const m_resetName; // a step of the history; %1 is the layer
    std::shared_ptr<KXLayer> m_layer;
    std::shared_ptr<KXMask> m_mask, m_initialMask;
    RedMask m_red;
    KXDelayedCall m_end;
    KXObservers m_observers, m_maskObservers;
};

void resetMask(KXDocument& document); // by the command
