#include "sheets/KXProgress.h"

#include "PostedNotifications.h"
#include "animation/alpha.h"
#include "sheets/KXLineProgressView.h"
#include "sheets/KXSheet.h"
#include "time/KXTestClock.h"

#include <QAccessible>
#include <QLabel>
#include <QPushButton>
#include <QTest>

#include <gtest/gtest.h>

namespace {

const QString start = KXProgressStartProgressForWindow, end = KXProgressEndProgressForWindow;

struct KXProgressTest : testing::Test {
    KXTestClock clock;
    std::unique_ptr<QWidget> window = std::make_unique<QWidget>();
    PostedNotifications posted{window.get(), {start, end}};

    KXProgressTest() { window->show(); }

    QString shown(const char* label)
    {
        for (const auto* found : window->findChildren<QLabel*>(label)) {
            if (found->isVisible())
                return found->text();
        }
        return {};
    }
};

} // namespace

TEST_F(KXProgressTest, BlocksAWindowUntilAllItsWorkHasEnded)
{
    KXObservers observers;
    std::vector<bool> wasActive;
    observers.add(end, window.get(),
        [&] { wasActive.push_back(KXProgress::isProgressActive(window.get())); });

    KXProgress::beginProgressForWindow(window.get(), "Saving...");
    KXProgress::beginProgressForWindow(window.get(), "Merging...");
    EXPECT_EQ(shown("titleTextField"), "Merging...");
    EXPECT_EQ(posted.take(), QStringList(start));

    KXProgress::endProgressForWindow(window.get());
    EXPECT_TRUE(KXProgress::isProgressActive(window.get()));
    EXPECT_EQ(shown("titleTextField"), "Saving...");
    EXPECT_EQ(posted.take(), QStringList());

    KXProgress::endProgressForWindow(window.get());
    EXPECT_FALSE(KXSheet::attachedSheet(window.get()));
    KXProgress::endProgressForWindow(window.get());
    EXPECT_EQ(posted.take(), QStringList({end, end}))
        << "whoever waits goes on without a sheet too";
    EXPECT_EQ(wasActive, std::vector({false, false}));
}

TEST_F(KXProgressTest, ShowsOnlyWorkThatTakesAMoment)
{
    KXProgress::beginProgressForWindow(window.get());
    QWidget* sheet = KXSheet::attachedSheet(window.get());
    ASSERT_TRUE(sheet);
    clock.advance(0.15);
    EXPECT_EQ(alphaOf(sheet), 0);
    clock.advance(0.3);
    EXPECT_EQ(alphaOf(sheet), 1);
}

TEST_F(KXProgressTest, EndsOnceWhenItsWindowGoes)
{
    KXProgress::beginProgressForWindow(window.get());
    KXProgress::beginProgressForWindow(window.get());
    posted.take();
    window.reset();
    clock.advance(0);
    KXProgress::endProgressForWindow(nullptr);
    EXPECT_EQ(posted.take(), QStringList(end));
}

TEST_F(KXProgressTest, CountsItems)
{
    int cancelled = 0;
    KXProgress::beginProgressWithItemsCount(3, window.get(), "Exporting...", [&] { ++cancelled; });
    KXProgress::setProgress(0.9, window.get()); // there is no sheet with percents
    KXProgress::incrementCounterForWindow(window.get());
    EXPECT_EQ(shown("percentTextField"), "1 of 3");
    window->findChild<QPushButton*>("cancelButton")->click();
    QTest::keyClick(window->focusWidget(), Qt::Key_Escape);
    EXPECT_EQ(cancelled, 2);
    EXPECT_TRUE(KXProgress::isProgressActive(window.get())) << "who cancels ends it, too";

    KXProgress::incrementCounterForWindow(window.get());
    KXProgress::incrementCounterForWindow(window.get());
    EXPECT_EQ(posted.take(), QStringList({start, end}));
}

TEST_F(KXProgressTest, ShowsPercentsAndTitles)
{
    KXProgress::beginProgressWithPercentsForWindow(window.get());
    KXProgress::incrementCounterForWindow(window.get());
    KXProgress::setProgress(0.426, window.get());
    EXPECT_EQ(shown("titleTextField"), "Loading...");
    EXPECT_EQ(shown("percentTextField"), "43%");
    QAccessibleInterface* line
        = QAccessible::queryAccessibleInterface(window->findChild<QWidget*>("lineProgressView"));
    EXPECT_EQ(line->text(QAccessible::Name), "Loading...");
    EXPECT_EQ(line->valueInterface()->currentValue(), 43);
    KXProgress::setTitle("Merging...", window.get());
    KXProgress::setPercentsHidden(true, window.get());
    EXPECT_EQ(shown("titleTextField"), "Merging...");
    EXPECT_EQ(shown("percentTextField"), "");
    KXProgress::endProgressForWindow(window.get());
}

TEST_F(KXProgressTest, DrivesBackgroundBarsWhileNoSheetIsUp)
{
    KXLineProgressView bar;
    KXProgress::registerBackgroundProgressBar(&bar);
    KXProgress::beginBackgroundProgress();
    KXProgress::setSimulativeEndlessBackgroundProgress(0.5, 1);
    clock.advance(2);
    EXPECT_NEAR(bar.progress(), 0.05 + 0.045 + 0.0405, 1e-9);
    KXProgress::stopSimulativeBackgroundProgress();
    clock.advance(5);
    EXPECT_NEAR(bar.progress(), 0.1355, 1e-9);

    KXProgressSetMax(200);
    KXProgressUpdate(1);
    EXPECT_NEAR(bar.progress(), 0.1355, 1e-9) << "less than a percent is not worth it";
    KXProgressUpdate(2);
    EXPECT_NEAR(bar.progress(), 0.015, 1e-9);
    KXProgressReset();

    KXProgress::beginProgressForWindow(window.get());
    EXPECT_FALSE(KXProgress::isBackgroundProgressActive());
    EXPECT_EQ(bar.progress(), 0);
    KXProgress::beginBackgroundProgress();
    EXPECT_FALSE(KXProgress::isBackgroundProgressActive());
    KXProgress::endProgressForWindow(window.get());
}
