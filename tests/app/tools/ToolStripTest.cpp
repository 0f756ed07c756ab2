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

    static constexpr int hair = 3; // a group that lacks less stays a little
    static bool isGone(const QWidget* control)
    {
        for (; control; control = control->parentWidget())
            if (const auto* group = dynamic_cast<const KXAutohideView*>(control);
                group && group->width() + hair <= group->widthToHide())
                return true;
        return false;
    }
};

} // namespace

TEST_F(ToolStripTest, ShowsControlsWholeOrNotAtAll)
{
    const QSize usual = window->size(); // which the next window takes over
    window->setMinimumSize(1, 1); // as on a small screen
    for (const int width : {1440, 1024, 920, 800}) {
        window->resize(width, 700);
        for (const KXMode mode : {KXModeBrush, KXModeClone, KXModeTransform, KXModeErase,
                 KXModeDenoise, KXModeCrop, KXModeGradient, KXModeRadial}) {
            enter(mode);
            auto* strip = find<QWidget>("options");
            processTurns();
            for (auto* control : strip->findChildren<QWidget*>()) {
                if (control->layout() || !control->isVisible() || isGone(control))
                    continue;
                const QRect place(control->mapTo(strip, QPoint()), control->size());
                const int least = control->minimumWidth() ? control->minimumWidth()
                                                          : control->sizeHint().width();
                const std::string what = control->objectName().toStdString() + " of "
                    + std::to_string(mode) + " in " + std::to_string(width);
                EXPECT_GE(place.width() + hair, least) << what;
                EXPECT_TRUE(strip->rect().adjusted(0, 0, hair, 0).contains(place)) << what;
            }
        }
    }
    window->resize(usual);
}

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
