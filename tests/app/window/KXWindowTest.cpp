#include "WindowTest.h"
#include "defaults/KXUserDefaults.h"
#include "document/KXLyrDocument.h"
#include "sheets/KXProgress.h"
#include "time/KXTestClock.h"
#include "window/windowFrame.h"

#include <QLineEdit>
#include <QMenuBar>
#include <QScreen>

using KXWindowTest = WindowTest;

TEST_F(KXWindowTest, TakesKeysOnlyWhileAPictureIsShown)
{
    press(';');
    EXPECT_FALSE(state->isCompareEnabled());
    showPicture();
    press(';');
    EXPECT_TRUE(state->isCompareEnabled());

    KXProgress::beginProgressForWindow(window);
    press(';');
    EXPECT_TRUE(state->isCompareEnabled());
    KXProgress::endProgressForWindow(window, false);

    QLineEdit field(window);
    field.show();
    field.setFocus();
    press(';');
    EXPECT_TRUE(state->isCompareEnabled());
}

TEST_F(KXWindowTest, HidesPanelsByTabAndBringsBackThoseThatWereOpen)
{
    showPicture();
    EXPECT_TRUE(isShown("toolContainer"));
    press(Qt::Key_Tab);
    EXPECT_FALSE(isShown("toolContainer"));
    press(Qt::Key_Tab);
    EXPECT_TRUE(isShown("toolContainer"));

    enter(KXModeLoad); // where Tab leads to the next button
    press(Qt::Key_Tab);
    EXPECT_EQ(window->focusWidget()->objectName(), "openButton");
}

TEST_F(KXWindowTest, TakesTheFocusOfWhatIsHidden)
{
    showPicture();
    find("histogramButton")->setFocus(Qt::TabFocusReason);
    press(Qt::Key_Tab);
    EXPECT_EQ(window->focusWidget(), window) << "else Return would press a button";
    press(Qt::Key_Tab);

    find("histogramButton")->setFocus(Qt::TabFocusReason);
    QWidget other;
    other.show();
    other.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&other));
    state->setAdjustersVisible(false);
    window->activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(window));
    EXPECT_EQ(window->focusWidget(), window) << "hidden behind another window";
}

TEST_F(KXWindowTest, ComparesWhileTheKeyIsHeld)
{
    showPicture();
    QTest::keyPress(window->windowHandle(), '\\');
    EXPECT_TRUE(state->isQuickCompareEnabled());
    QTest::keyRelease(window->windowHandle(), '|', Qt::ShiftModifier);
    EXPECT_FALSE(state->isQuickCompareEnabled());
    QTest::keyPress(window->windowHandle(), '\\');
    QTest::keyPress(window->windowHandle(), 'a');
    QTest::keyRelease(window->windowHandle(), '\\');
    EXPECT_FALSE(state->isQuickCompareEnabled()) << "another key was pressed meanwhile";
    QTest::keyRelease(window->windowHandle(), 'a');
    press(Qt::Key_A);
    state->setQuickCompareEnabled(true); // by its button
    press(Qt::Key_A);
    EXPECT_TRUE(state->isQuickCompareEnabled());
}

TEST_F(KXWindowTest, RepeatsOnlyWhatGoesStepByStep)
{
    showPicture();
    const auto hold = [&](int key, Qt::KeyboardModifiers modifiers) {
        for (const bool isRepeated : {false, true, true}) {
            QKeyEvent press(QEvent::KeyPress, key, modifiers, {}, isRepeated);
            QApplication::sendEvent(window->windowHandle(), &press);
        }
    };
    hold(';', {});
    EXPECT_TRUE(state->isCompareEnabled());

    state->zoomWithPercent(25);
    hold('+', Qt::ControlModifier | Qt::ShiftModifier); // as on an English keyboard
    EXPECT_EQ(state->imageScale, 2);
}

struct GermanKeyboard {
    GermanKeyboard() { QLocale::setDefault(QLocale::German); }
    ~GermanKeyboard() { QLocale::setDefault(QLocale::c()); }
};
class KXWindowOnGermanKeyboard : GermanKeyboard, public WindowTest { };

TEST_F(KXWindowOnGermanKeyboard, TakesTheKeysAtTheSamePlaces)
{
    showPicture();
    press(0xd6); // ö
    EXPECT_TRUE(state->isCompareEnabled());
    press('.', Qt::ControlModifier);
    EXPECT_EQ(document->imageProcessor()->orientation(), 6);
    press(',', Qt::ControlModifier);
    EXPECT_EQ(document->imageProcessor()->orientation(), 1);
}

TEST_F(KXWindowTest, ShowsThePictureAlone)
{
    showPicture();
    press(Qt::Key_F);
    EXPECT_TRUE(state->isImageFullScreen());
    EXPECT_TRUE(window->isFullScreen());
    for (const char* part : {"toolContainer", "navigationContainer", "openButton"})
        EXPECT_FALSE(isShown(part)) << part;
    press('+', Qt::ControlModifier);
    EXPECT_TRUE(state->isImageFullScreen());
    press(';');
    EXPECT_FALSE(state->isImageFullScreen() || state->isCompareEnabled() || window->isFullScreen());
    EXPECT_TRUE(isShown("toolContainer") && isShown("openButton"));
}

TEST_F(KXWindowTest, LeavesThePreviewWhenTheDesktopTakesTheScreen)
{
    showPicture();
    KXTestClock clock;
    press(Qt::Key_F);
    window->setWindowState(Qt::WindowMaximized); // on the way to the whole screen
    window->setWindowState(Qt::WindowFullScreen);
    clock.advance(1);
    EXPECT_TRUE(state->isImageFullScreen());
    window->setWindowState(Qt::WindowNoState);
    clock.advance(1);
    EXPECT_FALSE(state->isImageFullScreen());
}

TEST_F(KXWindowTest, ClosesMenusAndPreviewForTheNextDocument)
{
    showPicture();
    press(Qt::Key_F);
    EXPECT_TRUE(window->isFullScreen());
    const auto next = std::make_shared<KXLyrDocument>();
    KXWindowController::sharedWindowController().setDocument(next);
    EXPECT_FALSE(window->isFullScreen());
    EXPECT_TRUE(isShown("openButton"));

    QMenu* menu = window->menuBar()->actions().front()->menu();
    menu->popup(window->pos());
    EXPECT_TRUE(menu->isVisible());
    KXWindowController::sharedWindowController().setDocument(document);
    EXPECT_FALSE(menu->isVisible());
}

TEST_F(KXWindowTest, ComesBackAsItWasBeforeItHadTheWholeScreen)
{
    showPicture();
    KXTestClock clock;
    const QRect frame(QPoint(50, 40), window->minimumSize());
    const auto expectFrame = [&](Qt::WindowStates state) {
        clock.advance(1);
        QWidget opened;
        restoreFrame(opened);
        EXPECT_EQ(opened.geometry(), frame);
        EXPECT_EQ(opened.windowState(), state);
    };
    for (const Qt::WindowStates before : {Qt::WindowNoState, Qt::WindowMaximized}) {
        window->setWindowState(Qt::WindowNoState);
        window->setGeometry(frame);
        clock.advance(1);
        window->setWindowState(before);
        expectFrame(before);
        press(Qt::Key_F11);
        expectFrame(before);

        press(Qt::Key_F11);
        // What desktops tell on the way back.
        window->setWindowState(Qt::WindowNoState);
        window->setGeometry(window->screen()->geometry().adjusted(0, 19, 0, 0));
        window->setWindowState(before);
        if (before == Qt::WindowNoState)
            window->setGeometry(frame);
        expectFrame(before);
    }
}

TEST(WindowFrame, IsRememberedAndStaysOnTheScreen)
{
    const QRect screen = QGuiApplication::primaryScreen()->availableGeometry();
    const QRect frame(QPoint(50, 40), screen.size() / 2);
    const struct {
        const char* what;
        QRect frame;
        Qt::WindowStates state;
        QRect restored;
    } cases[] = {
        {"beside others", frame, {}, frame},
        {"as large as the screen, with the frame before", frame, Qt::WindowMaximized, frame},
        {"on a screen that has gone", frame.translated(9000, 0), {},
            QRect(QPoint(screen.right() + 1 - frame.width(), frame.y()), frame.size())},
        {"on a larger screen, now with its title in reach", QRect(QPoint(0, 20), screen.size() * 2),
            {}, screen.adjusted(0, 40, 0, 0)},
    };
    for (const auto& [what, before, state, restored] : cases) {
        QWidget closed, opened;
        closed.setGeometry(before);
        saveFrame(closed);
        closed.setWindowState(state);
        saveFrame(closed);
        restoreFrame(opened);
        EXPECT_EQ(opened.geometry(), restored) << what;
        EXPECT_EQ(opened.windowState(), state) << what;
    }
}
