#include "tools/ToolStrip.h"

#include "../window/WindowTest.h"
#include "commands/KXUIReaction.h"

namespace {

class ToolStripTest : public WindowTest {
protected:
    ToolStripTest()
    {
        showPicture();
        KXUIReaction(*document).reactionMark(KXUIIdAddAdjustmentLayer); // for masks
    }
};

} // namespace

TEST_F(ToolStripTest, TellsTheKeysThatEndATool)
{
    for (const auto& [mode, toolTip] :
        {std::pair(KXModeCrop, "Done (Return, Esc)"), {KXModeDenoise, "Done (Return)"}}) {
        enter(mode);
        EXPECT_EQ(find("applyButton")->toolTip(), toolTip);
        press(Qt::Key_Escape);
        EXPECT_EQ(state->isCurrentMode({mode}), mode == KXModeDenoise);
    }
}
