#include "layers/LayerSelection.h"

#include <gtest/gtest.h>

// Of five layers the middle one is active. A step is a click on a layer, alone or with a key, or a
// press of an arrow key.
TEST(LayerSelection, FollowsClicksAndArrows)
{
    using Step = std::function<int(LayerSelection&, int active)>;
    const auto click = [](int layer, Qt::KeyboardModifiers with = Qt::NoModifier) -> Step {
        return [=](auto& selection, int active) { return selection.click(layer, active, with); };
    };
    const auto shift = [&](int layer) { return click(layer, Qt::ShiftModifier); };
    const auto control = [&](int layer) { return click(layer, Qt::ControlModifier); };
    const Step up = [](auto& selection, int active) { return selection.moveUp(active, 5); };
    const Step down = [](auto& selection, int active) { return selection.moveDown(active); };
    const struct {
        const char* what;
        std::vector<Step> steps;
        int active;
        std::set<int> selected;
    } cases[] = {
        {"a click takes one", {shift(4), click(1)}, 1, {}},
        {"to a higher one", {shift(4)}, 4, {2, 3, 4}},
        {"to a lower one", {shift(0)}, 2, {0, 1, 2}},
        {"one more and one less", {control(4), control(0), control(4)}, 2, {0, 2}},
        {"not without the active one", {control(2)}, 2, {2}},
        {"up to the top", {up, up, up}, 4, {2, 3, 4}},
        {"down to the bottom", {down, down, down}, 2, {0, 1, 2}},
        {"up and back", {up, up, down, down, down}, 2, {1, 2}},
        {"down and back", {down, up, up}, 3, {2, 3}},
        {"on from a click", {shift(0), up, up}, 2, {2}},
    };
    for (const auto& [what, steps, active, selected] : cases) {
        LayerSelection selection;
        int now = 2;
        for (const Step& step : steps)
            now = step(selection, now);
        EXPECT_EQ(now, active) << what;
        EXPECT_EQ(selection.selectedLayerIdxs(), selected) << what;
    }
}
