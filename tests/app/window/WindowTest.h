#pragma once

#include "children.h"
#include "loadedPicture.h"
#include "opening/KXLyrDocumentController.h"
#include "tables/KXMode.h"
#include "window/KXWindow.h"
#include "window/KXWindowController.h"

#include <QAbstractButton>
#include <QTest>

#include <gtest/gtest.h>

// The window of the program, active, with a small picture in it.
class WindowTest : public testing::Test {
protected:
    WindowTest()
    {
        document = controller.openUntitledDocumentAndDisplay();
        state = document->appState();
        window = dynamic_cast<KXWindow*>(KXWindowController::sharedWindowController().window());
        window->setWindowState(Qt::WindowNoState);
        window->activateWindow();
        EXPECT_TRUE(QTest::qWaitForWindowActive(window));
    }
    ~WindowTest() override
    {
        controller.closeAllDocuments();
        KXWindowController::endSharedWindowController();
    }

    void showPicture()
    {
        const auto processor = loadedPicture({60, 40});
        processor->setHistoryManager(document->historyManager());
        document->setImageProcessor(processor);
        state->setWorkingProcessor(processor);
        enter(KXModeHand);
    }
    void enter(KXMode mode)
    {
        EXPECT_TRUE(state->transitStartWithRelease(mode));
        EXPECT_TRUE(processEventsUntil([&] { return state->isCurrentMode({mode}); }));
    }

    void press(int key, Qt::KeyboardModifiers modifiers = {})
    {
        QTest::keyClick(window->windowHandle(), Qt::Key(key), modifiers);
    }
    template <class W = QAbstractButton> W* find(const char* name) const
    {
        return childOf<W>(window, name);
    }
    bool isShown(const char* name) const { return find<QWidget>(name)->isVisible(); }

    KXLyrDocumentController controller;
    std::shared_ptr<KXDocument> document;
    std::shared_ptr<KXAppStateService> state;
    KXWindow* window = nullptr;
};
