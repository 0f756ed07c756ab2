#pragma once

#include "layers/StateChange.h"
#include "notifications/KXNotification.h"

#include <optional>
#include <vector>

class LayerOwner;

// One change of a picture, however many of its objects it touches. While this lives everything is
// changed; at its end the notices go out in order, and one state change follows them. A change
// within another one belongs to that.
class PictureChange {
public:
    struct Step {
        QString name; // empty: the history does not keep it
        QString joinKey{}; // successive steps of one key are one
        StateChange stateChange{};
        bool isVisible = true; // false: the picture looks the same, and no state change is posted
    };

    // Without a step nothing is recorded and no state change posted: a restore sees to both itself.
    // No owner: the changed objects stand alone.
    explicit PictureChange(LayerOwner* owner, std::optional<Step> step = {});
    ~PictureChange();
    PictureChange(const PictureChange&) = delete;
    PictureChange& operator=(const PictureChange&) = delete;

    void begin(); // before anything is modified, any number of times; without it there is no step
    void post(const KXNotification& notification);

private:
    static thread_local PictureChange* s_outermost; // a worker may fill a copy meanwhile

    LayerOwner* const m_owner;
    const std::optional<Step> m_step;
    PictureChange* const m_outermost;
    bool m_hasBegun = false;
    std::vector<KXNotification> m_notices;
};
