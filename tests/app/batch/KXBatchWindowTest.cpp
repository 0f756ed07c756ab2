#include "batch/KXBatchPreviewCell.h"
#include "batch/KXBatchProcessViewController.h"
#include "batch/KXBatchProcessingWindowController.h"
#include "batch/KXBatchProgressIndicator.h"
#include "notifications/KXObservers.h"
#include "sheets/KXAbstractOverlayWindow.h"
#include "time/KXTestClock.h"

#include <QAccessible>
#include <QPushButton>
#include <QTest>

#include <gtest/gtest.h>

TEST(KXBatchPreviewCell, AClickSelectsAndTellsIt)
{
    KXBatchPreviewCell cell;
    const QUrl url("file:///a.jpg");
    cell.setImageURL(url);
    cell.show();
    QList<std::pair<QUrl, bool>> news;
    KXObservers observers;
    observers.add(KXBatchCellSelected, &cell, [&](const BatchCellClick& click) {
        news << std::pair{click.url, click.isSelected};
    });

    cell.setSelected(true);
    EXPECT_TRUE(news.isEmpty());
    QTest::mouseClick(&cell, Qt::LeftButton, {}, {20, 60});
    QTest::mouseClick(&cell, Qt::LeftButton, {}, {20, 60});
    QTest::mouseClick(&cell, Qt::RightButton, {}, {20, 60});
    QTest::mousePress(&cell, Qt::LeftButton, {}, {20, 60});
    QTest::mouseRelease(&cell, Qt::LeftButton, {}, {-20, 60}); // taken back
    EXPECT_EQ(news, (QList<std::pair<QUrl, bool>>{{url, false}, {url, true}}));
}

TEST(KXBatchPreviewCell, AScreenReaderFindsTheCurrentPicture)
{
    KXBatchPreviewCell cell;
    cell.setImageURL(QUrl("file:///a.jpg"));
    auto* spoken = QAccessible::queryAccessibleInterface(&cell);
    EXPECT_EQ(spoken->text(QAccessible::Name), "a.jpg");
    cell.prepareForReuse();
    cell.setImageURL(QUrl("file:///b.jpg"));
    spoken->actionInterface()->doAction(QAccessibleActionInterface::pressAction());
    EXPECT_EQ(spoken->text(QAccessible::Name), "b.jpg");
    EXPECT_TRUE(spoken->state().selected);
}

TEST(KXBatchPreviewCell, ItsButtonMayEndIt)
{
    auto* cell = new KXBatchPreviewCell;
    cell->setImageURL(QUrl("file:///a.jpg"));
    QUrl deleted;
    cell->deleteCallback = [&](const QUrl& url) {
        cell->deleteLater();
        cell->prepareForReuse();
        deleted = url;
    };
    cell->findChild<QAbstractButton*>()->click();
    EXPECT_EQ(deleted, QUrl("file:///a.jpg"));
}

TEST(KXBatchProcessViewController, FollowsARun)
{
    struct Run : KXBatchProcessingController {
        int cancels = 0;
        void cancelProcessing() override { ++cancels; }
    };
    const auto run = std::make_shared<Run>();
    KXBatchProcessViewController screen;
    screen.processingController = run;
    screen.view();
    screen.progressIndicator->setMaxValue(12);
    screen.progressIndicator->setCurrentValue(3);
    screen.updateStatusLabel();
    EXPECT_EQ(screen.statusLabel->text(), "3 of 12");
    screen.cancelButton->click();
    EXPECT_EQ(run->cancels, 1);
}

namespace {

struct Screen : KXBundleViewController {
    QWidget* makeView() override { return new QWidget; }
};

struct BatchWindow : KXBatchProcessingWindowController {
    std::shared_ptr<Screen> first = std::make_shared<Screen>(), second = std::make_shared<Screen>();
    void windowDidLoad() override { presentViewController(first.get(), nullptr); }
};

} // namespace

TEST(KXBatchProcessingWindowController, OneScreenFillsTheWindow)
{
    BatchWindow batch;
    batch.window()->show();
    EXPECT_EQ(batch.first->view()->size(), batch.window()->size());
    batch.presentViewController(batch.second.get(), batch.first.get());
    batch.window()->layout()->activate();
    EXPECT_FALSE(batch.first->view()->isVisible());
    EXPECT_EQ(batch.second->view()->size(), batch.window()->size());
    batch.presentViewController(batch.first.get(), batch.second.get());
    EXPECT_TRUE(batch.first->view()->isVisible());
}

TEST(KXBatchProcessingWindowController, AHiddenScreenGetsNoKeys)
{
    BatchWindow batch;
    batch.window()->show();
    batch.window()->activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(batch.window()));
    auto* start = new QPushButton(batch.first->view());
    start->show();
    start->setFocus();
    int starts = 0;
    QObject::connect(start, &QPushButton::clicked, [&] {
        ++starts;
        batch.presentViewController(batch.second.get(), batch.first.get());
    });
    for (int i = 0; i < 2; ++i)
        QTest::keyClick(batch.window()->windowHandle(), Qt::Key_Space);
    EXPECT_EQ(starts, 1);
}

TEST(KXBatchProcessingWindowController, EndsWithItsWindow)
{
    const struct {
        const char* what;
        std::function<void(QWidget* behind, KXAbstractOverlayWindow*)> close;
    } cases[] = {
        {"its button", [](QWidget*, auto* window) { window->close(); }},
        {"Escape", [](QWidget*, auto* window) { QTest::keyClick(window, Qt::Key_Escape); }},
        {"the window behind", [](QWidget* behind, auto*) { delete behind; }},
    };
    for (const auto& [what, close] : cases) {
        KXTestClock clock;
        const QPointer<QWidget> behind = new QWidget;
        QStringList reports;
        auto controller = std::make_shared<BatchWindow>();
        controller->batchProcessCloseHandler = [&] { reports << "closed"; };
        KXAbstractOverlayWindow* window = controller->window();
        window->showInWindow(behind, [&] { reports << "gone"; });
        const std::weak_ptr<BatchWindow> alive = controller;
        controller.reset();
        ASSERT_FALSE(alive.expired()) << what; // the window keeps it

        window->hide(); // while another window tells the result
        window->show();
        clock.advance(0);
        EXPECT_TRUE(reports.isEmpty()) << what;

        close(behind, window);
        clock.advance(0);
        clock.advance(0);
        EXPECT_TRUE(alive.expired()) << what;
        reports.sort();
        EXPECT_EQ(reports, QStringList({"closed", "gone"})) << what;
        delete behind;
    }
}
