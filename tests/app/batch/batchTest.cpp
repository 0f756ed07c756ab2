#include "BatchTest.h"

#include "batch/KXBatchProgressIndicator.h"
#include "batch/KXVeltrixBatchOptionsViewController.h"
#include "batch/KXVeltrixBatchProcessViewController.h"
#include "batch/KXVeltrixBatchProcessing.h"
#include "batch/KXVeltrixBatchProcessingWindowController.h"
#include "children.h"
#include "commands/KXUIReaction.h"
#include "controls/KXSSegmentedControl.h"
#include "sheets/KXAbstractOverlayWindow.h"
#include "tables/KXUIMark.h"

#include <QTest>

namespace {

// From the command to the end, as a photographer goes.
struct BatchWindowTest : BatchTest {
    BatchWindowTest() // with no options of another test
    {
        QDir(KXBatchOptionsViewController().presetsFolderPath()).removeRecursively();
    }
    ~BatchWindowTest() override { closeWindow(); }

    QDialog* batchWindow() const { return childOf<KXAbstractOverlayWindow>(window()); }
    template <class W> W* control(const char* name) const
    {
        W* found = batchWindow() ? childOf<W>(batchWindow(), name) : nullptr;
        EXPECT_TRUE(found) << name;
        return found;
    }
    void click(const char* name) const { control<QAbstractButton>(name)->click(); }
    bool isEnabled(const char* name) const { return control<QWidget>(name)->isEnabled(); }

    void closeWindow() const
    {
        if (batchWindow())
            batchWindow()->reject();
        EXPECT_TRUE(processEventsUntil([&] { return !batchWindow(); }));
    }
    void showOptions(const QStringList& paths)
    {
        KXUIReaction(*document()).reactionMark(KXUIIdBatch);
        dialogs.panelAnswers = {paths};
        click("loadButton");
        ASSERT_TRUE(processEventsUntil([&] { return isEnabled("processButton"); }));
        click("processButton");
    }
};

}

TEST_F(BatchWindowTest, MakesAFolderOfSetsAndTellsWhatFailed)
{
    bracket("a", 0);
    bracket("b", 100);
    damaged("c.jpg");
    showOptions({folder.path()});
    const auto* example = control<QLabel>("fileNameSampleLabel");
    EXPECT_TRUE(processEventsUntil([&] { return example->text() == "Example: a2 2.jpg"; }));
    dialogs.alertAnswers = {{.button = 0}};
    click("startButton");
    const auto* failures = control<QListWidget>("failedPathsTableView");
    ASSERT_TRUE(processEventsUntil([&] { return failures->isVisible(); }));
    EXPECT_EQ(dialogs.alerts.size(), 1);
    EXPECT_EQ(failures->count(), 1);
    EXPECT_TRUE(QFile::exists(folder.filePath("a2 2.jpg")));
    EXPECT_TRUE(QFile::exists(folder.filePath("b2 2.jpg")));
}

TEST_F(BatchWindowTest, SingleImagesAreNotPutTogether)
{
    KXUIReaction(*document()).reactionMark(KXUIIdBatch);
    const auto* promise = control<QLabel>("groupingLabel");
    EXPECT_TRUE(promise->isVisible());
    QTest::keyClick(control<KXSSegmentedControl>("singleBracketControl"), Qt::Key_Right);
    EXPECT_TRUE(control<QWidget>("loadButton")->isVisible());
    EXPECT_FALSE(promise->isVisible());
}

TEST_F(BatchWindowTest, EscapeGoesOneStepBack)
{
    const auto escape = [this] { QTest::keyClick(batchWindow(), Qt::Key_Escape); };
    QStringList paths;
    for (int i = 0; i < 10; ++i)
        paths << exposure(QString("%1.jpg").arg(i), 0, 10 * i, {900, 600}).toLocalFile();
    showOptions(paths);
    escape();
    EXPECT_EQ(control<QLabel>("countLabel")->text(), "10 sets, 10 pictures");
    click("processButton");
    click("startButton");
    escape();
    const auto* missing = control<QListWidget>("failedPathsTableView");
    EXPECT_TRUE(missing->isVisible());
    EXPECT_EQ(missing->count(), 10);
    escape();
    EXPECT_TRUE(processEventsUntil([&] { return !batchWindow(); }));
}

TEST_F(BatchWindowTest, AHastyHandOnNextStartsNothing)
{
    showOptions({exposure("a.jpg", 0, 0, {900, 600}).toLocalFile()});
    auto* start = control<QPushButton>("startButton");
    const QPointF middle = QRectF(start->rect()).center();
    const auto click = [&](QEvent::Type press, quint64 time) {
        for (const QEvent::Type type : {press, QEvent::MouseButtonRelease}) {
            QMouseEvent event(type, middle, start->mapToGlobal(middle), Qt::LeftButton,
                type == press ? Qt::LeftButton : Qt::NoButton, {});
            event.setTimestamp(time);
            QApplication::sendEvent(start, &event);
        }
    };
    click(QEvent::MouseButtonDblClick, 1000); // the first one was on "Next"
    click(QEvent::MouseButtonPress, 1200);
    for (const int key : {Qt::Key_Return, Qt::Key_Escape}) { // held since the screen before
        QKeyEvent held(QEvent::KeyPress, key, {}, {}, true);
        QApplication::sendEvent(batchWindow(), &held);
    }
    EXPECT_TRUE(start->isVisible());
    click(QEvent::MouseButtonPress, 3000);
    EXPECT_FALSE(start->isVisible());
}

TEST_F(BatchWindowTest, AWindowThatClosesDuringARunStaysClosed)
{
    QStringList paths;
    for (int i = 0; i < 10; ++i)
        paths << exposure(QString("%1.jpg").arg(i), 0, 10 * i, {900, 600}).toLocalFile();
    showOptions(paths);
    click("startButton");
    const auto* progress = control<KXBatchProgressIndicator>("progressIndicator");
    ASSERT_TRUE(processEventsUntil([&] { return progress->currentValue() > 0; }));
    closeWindow();
    waitForBackgroundBlocks();
    QCoreApplication::processEvents();
    EXPECT_FALSE(batchWindow());
}
