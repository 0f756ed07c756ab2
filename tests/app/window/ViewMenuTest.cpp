#include "document/KXLyrDocumentController.h"
#include "document/KXMode.h"
#include "window/CanvasBar.h"
#include "window/KXWindowController.h"

#include <QMenu>
#include <QTest>

#include <gtest/gtest.h>

namespace {

class ViewMenuTest : public testing::Test {
protected:
    ViewMenuTest()
    {
        controller.openUntitledDocumentAndDisplay();
        state = controller.currentMainModel()->appState();
        bar.setDocument(controller.currentMainModel());
        window = KXWindowController::sharedWindowController().window();
        window->activateWindow();
        EXPECT_TRUE(QTest::qWaitForWindowActive(window));
    }
    ~ViewMenuTest() override
    {
        controller.closeAllDocuments();
        KXWindowController::endSharedWindowController();
    }

    QAction* item(const QString& title) const
    {
        for (QAction* action : window->findChildren<QAction*>()) {
            if (action->text().section('\t', 0, 0) == title)
                return action;
        }
        return nullptr;
    }

    KXLyrDocumentController controller;
    std::shared_ptr<KXAppStateService> state;
    QWidget* window = nullptr;
    CanvasBar bar;
};

} // namespace

TEST_F(ViewMenuTest, WorksWhileAPictureIsShown)
{
    EXPECT_FALSE(item("Fit to Screen")->isEnabled());
    EXPECT_FALSE(bar.zoomButton->isEnabled());
    EXPECT_TRUE(state->transitStartWithRelease(KXModeHand));
    EXPECT_TRUE(bar.zoomButton->isEnabled());

    QTest::keyClick(window, ';');
    EXPECT_TRUE(state->isCompareEnabled());
    EXPECT_TRUE(item("Compare")->isChecked());
    EXPECT_TRUE(bar.compareButton->isChecked());
    bar.compareButton->click();
    EXPECT_FALSE(state->isCompareEnabled());

    state->imageScale = 0.5;
    state->isZoomInAvailable = true;
    postNotificationName(KXZoomChangeNotification, controller.currentMainModel());
    EXPECT_EQ(bar.zoomButton->text(), "50%");
    EXPECT_TRUE(item("Zoom In")->isEnabled());
    EXPECT_FALSE(item("Zoom Out")->isEnabled());

    item("Show Clipped Shadows")->trigger();
    EXPECT_TRUE(state->isColdPixelsShown());
    EXPECT_FALSE(state->isHotPixelsShown());
}

TEST_F(ViewMenuTest, ComparesWhileTheKeyOrTheButtonIsHeld)
{
    EXPECT_TRUE(state->transitStartWithRelease(KXModeHand));
    QTest::keyPress(window, '\\');
    EXPECT_TRUE(state->isQuickCompareEnabled());
    QTest::keyRelease(window, '\\');
    EXPECT_FALSE(state->isQuickCompareEnabled());

    QTest::mousePress(bar.quickCompareButton, Qt::LeftButton);
    EXPECT_TRUE(state->isQuickCompareEnabled());
    QTest::mouseRelease(bar.quickCompareButton, Qt::LeftButton);
    EXPECT_FALSE(state->isQuickCompareEnabled());

    QTest::keyPress(window, '\\');
    QWidget other; // the release is told to it
    other.show();
    other.activateWindow();
    EXPECT_TRUE(QTest::qWaitForWindowActive(&other));
    EXPECT_FALSE(state->isQuickCompareEnabled());
}
