#include "sheets/KXFileOpenResultsWindow.h"

#include "time/KXTestClock.h"

#include <QListWidget>
#include <QPointer>

#include <gtest/gtest.h>

TEST(KXAbstractOverlayWindow, CompletesOnceItHasClosed)
{
    using Windows = std::pair<std::unique_ptr<QWidget>, QPointer<KXAbstractOverlayWindow>>;
    const struct {
        const char* what;
        std::function<void(Windows&)> act;
        int completions;
    } cases[] = {
        {"closed", [](Windows& windows) { windows.second->close(); }, 1},
        {"accepted", [](Windows& windows) { windows.second->accept(); }, 1},
        {"the window behind goes", [](Windows& windows) { windows.first.reset(); }, 1},
        {"only hidden", [](Windows& windows) { windows.second->hide(); }, 0},
        {"closed while hidden",
            [](Windows& windows) {
                windows.second->hide();
                windows.second->close();
            },
            1},
    };
    for (const auto& [what, act, expected] : cases) {
        KXTestClock clock;
        Windows windows(std::make_unique<QWidget>(), new KXAbstractOverlayWindow);
        windows.first->show();
        int completions = 0;
        windows.second->showInWindow(windows.first.get(), [&] { ++completions; });
        act(windows);
        EXPECT_EQ(completions, 0) << what;
        clock.advance(0);
        EXPECT_EQ(completions, expected) << what;
        EXPECT_EQ(windows.second.isNull(), expected == 1) << what;
        windows.first.reset();
        clock.advance(0);
    }
}

TEST(KXFileOpenResultsWindow, NamesTheFiles)
{
    KXFileOpenResultsWindow window({"a.jpg", "b.tif"});
    const auto* list = window.findChild<QListWidget*>("outlineView");
    ASSERT_EQ(list->count(), 2);
    EXPECT_EQ(list->item(1)->text(), "b.tif");
}
