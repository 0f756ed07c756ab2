#include "PostedNotifications.h"
#include "WindowTest.h"
#include "controls/KXButton.h"
#include "document/RecentFiles.h"
#include "window/KXHistoryPopoverController.h"
#include "window/KXMainViewController.h"

#include <QListWidget>
#include <QMenuBar>
#include <QTemporaryDir>

class KXTopbarViewControllerTest : public WindowTest {
protected:
    // As before the menu opens.
    KXSuperMenuItem* item(const QString& title) const
    {
        for (const QAction* menu : window->menuBar()->actions()) {
            for (KXSuperMenuItem* each : dynamic_cast<KXSuperMenu*>(menu->menu())->itemArray()) {
                if (each->validate)
                    each->setEnabled(each->validate(each));
                if (each->text() == title)
                    return each;
            }
        }
        ADD_FAILURE() << "No item " << title.toStdString();
        return nullptr;
    }
    bool isEnabled(const QString& title) const { return item(title)->isEnabled(); }
    void choose(const QString& title) const
    {
        KXSuperMenuItem* chosen = item(title);
        chosen->parentMenu()->choose(chosen);
    }
};

TEST_F(KXTopbarViewControllerTest, FollowsTheDocument)
{
    EXPECT_FALSE(find("zoomPercentButton")->isEnabled());
    EXPECT_FALSE(find("undoButton")->isEnabled());
    EXPECT_FALSE(isShown("adjustersVisibleButton"));
    showPicture();
    EXPECT_TRUE(isShown("originalSizeButton"));
    EXPECT_FALSE(isShown("fitButton"));
    state->zoomWithPercent(200);
    EXPECT_EQ(find("zoomPercentButton")->text(), "200%");
    EXPECT_TRUE(isShown("fitButton"));

    find("toggleCompareButton")->click();
    EXPECT_TRUE(state->isCompareEnabled() && item("Compare")->isChecked());
    enter(KXModeBrush); // only the quick one there
    EXPECT_FALSE(find("toggleCompareButton")->isEnabled());
    EXPECT_TRUE(find("quickCompareButton")->isEnabled());
}

TEST_F(KXTopbarViewControllerTest, DisablesWhatTheProgramDoesNotHaveYetOrNow)
{
    for (const char* title : {"Rotate Left", "Zoom In", "Hide Histogram", "Compare"})
        EXPECT_FALSE(isEnabled(title)) << title;
    EXPECT_TRUE(isEnabled("Open Images..."));
    showPicture();
    for (const char* title : {"Rotate Left", "Zoom In", "Hide Histogram", "Compare"})
        EXPECT_TRUE(isEnabled(title)) << title;
    EXPECT_FALSE(isEnabled("Undo"));
    EXPECT_FALSE(item("Fix Lens Distortion")->isVisible()); // for camera files only
    EXPECT_TRUE(item("Defringe")->isVisible());
}

TEST_F(KXTopbarViewControllerTest, SwitchesTheLensCorrectionWhereFiltersAreEdited)
{
    showPicture();
    const auto ofTool = std::make_shared<KXHistoryManager>();
    document->setAlternateHistoryManager(ofTool);
    choose("Defringe");
    EXPECT_TRUE(item("Defringe")->isChecked());
    EXPECT_EQ(document->pictureHistory()->undoActionName(), "Defringe On");
    EXPECT_EQ(ofTool->levelsOfHistory(), 0);
    enter(KXModeCrop);
    EXPECT_FALSE(isEnabled("Defringe"));
}

TEST_F(KXTopbarViewControllerTest, TellsASetFromItsExposureInOpenRecent)
{
    const QTemporaryDir folder;
    QList<QUrl> files;
    for (const QString& name : {QString("1.dng"), QString("2.dng"), QString(120, 'w') + ".dng"}) {
        EXPECT_TRUE(QFile(folder.filePath(name)).open(QFile::WriteOnly));
        files << QUrl::fromLocalFile(folder.filePath(name));
    }
    RecentFiles().note({files[2], files});
    RecentFiles().note({files[1], files});
    RecentFiles().note({files[1]});
    const auto* recent = dynamic_cast<KXSuperMenu*>(item("Open Recent")->menu());
    recent->menuNeedsUpdate();
    const QList<KXSuperMenuItem*> items = recent->itemArray();
    EXPECT_EQ(items[0]->text(), "2.dng");
    EXPECT_EQ(items[1]->text(), "2.dng and 2 more");
    EXPECT_TRUE(items[2]->text().contains("…") && items[2]->text().endsWith(".dng and 2 more"));
    RecentFiles().clear();
}

TEST_F(KXTopbarViewControllerTest, OpensEveryMenuByALetterOfItsOwn)
{
    QString letters;
    for (const QAction* menu : window->menuBar()->actions())
        letters += menu->text().at(menu->text().indexOf('&') + 1).toUpper();
    EXPECT_EQ(letters, "FEILMRTPVH");
}

TEST_F(KXTopbarViewControllerTest, ShowsAndHidesPanels)
{
    showPicture();
    choose("Hide Histogram");
    EXPECT_FALSE(state->isHistogramVisible());
    choose("Show Histogram");
    PostedNotifications posted(document, {KXAdjustPanelDidChangeVisibilityNotification});
    find("adjustersVisibleButton")->click();
    EXPECT_FALSE(isShown("toolContainer"));
    EXPECT_EQ(posted.take().size(), 1);
    choose("Show Side Panel");
    EXPECT_TRUE(isShown("toolContainer"));
    EXPECT_TRUE(find("adjustersVisibleButton")->isChecked());
}

TEST_F(KXTopbarViewControllerTest, FitsTheWindowToTheScreenByADoubleClickBesideItsButtons)
{
    showPicture();
    const bool isFitted = window->isMaximized();
    QTest::mouseDClick(find("undoButton"), Qt::LeftButton); // the first click undid the last step
    EXPECT_EQ(window->isMaximized(), isFitted);
    QTest::mouseDClick(find<QWidget>("fileNameField"), Qt::LeftButton);
    EXPECT_EQ(window->isMaximized(), !isFitted);
    QTest::mouseDClick(find<QWidget>("fileNameField"), Qt::LeftButton);
    EXPECT_EQ(window->isMaximized(), isFitted);
}

TEST_F(KXTopbarViewControllerTest, GivesTheCropUpByItsOwnButtonOnly)
{
    bool isKept = false;
    KXObservers observers;
    observers.add(kKXTransitChangeCheckNotification, state,
        [&](bool appliesChanges) { isKept = appliesChanges; });
    showPicture();
    enter(KXModeCrop);
    find("cropButton")->setEnabled(true);
    find("cropButton")->click();
    EXPECT_EQ(state->currentMode(), KXModeHand);
    EXPECT_FALSE(isKept);
    enter(KXModeCrop);
    enter(KXModeBrush);
    EXPECT_TRUE(isKept);
}

TEST_F(KXTopbarViewControllerTest, JumpsToAnyStepOfTheHistory)
{
    showPicture();
    EXPECT_FALSE(find("historyButton")->isEnabled());
    choose("Rotate Right");
    QCoreApplication::processEvents(); // a step is what changes in one turn
    choose("Flip Horizontal");
    const auto orientation = [&] { return document->imageProcessor()->orientation(); };
    const int turned = 6, mirrored = orientation();

    find("historyButton")->click();
    auto* steps = find<QListWidget>("tableView");
    ASSERT_EQ(steps->count(), 3); // the newest first
    const auto jump = [&](int row) {
        Q_EMIT steps->itemClicked(steps->item(row));
        return orientation();
    };
    EXPECT_EQ(jump(2), 1);
    EXPECT_EQ(jump(0), mirrored);
    EXPECT_EQ(jump(1), turned);
    QTest::keyClick(steps, Qt::Key_Up); // the keys start at the present step
    QTest::keyClick(steps, Qt::Key_Return);
    EXPECT_EQ(orientation(), mirrored);
    EXPECT_EQ(jump(1), turned);
    EXPECT_EQ(item("Undo Rotate Right")->isEnabled(), true);
    press(Qt::Key_Z, Qt::ControlModifier); // also under the open list
    EXPECT_EQ(orientation(), 1);
    find("redoButton")->click();
    EXPECT_EQ(orientation(), turned);
    find("refreshButton")->click();
    EXPECT_EQ(orientation(), 1);

    document->setAlternateHistoryManager(std::make_shared<KXHistoryManager>()); // of a tool
    EXPECT_EQ(steps->count(), 0);
    document->setAlternateHistoryManager(nullptr);
    EXPECT_EQ(steps->count(), 3);
}

// At the start, while files are looked at, and after the document's end.
TEST_F(KXTopbarViewControllerTest, DoesNothingWithoutADocument)
{
    showPicture();
    const auto history = document->historyManager();
    controller.closeAllDocuments();
    document = nullptr;
    state = nullptr;
    postNotificationName(KXHistoryCurrentLevelDidChangeNotification, history);
    for (QAbstractButton* button :
        find<QWidget>("openButton")->parentWidget()->findChildren<QAbstractButton*>())
        button->click();
    EXPECT_FALSE(isEnabled("Zoom In"));
    EXPECT_EQ(QApplication::activePopupWidget(), nullptr);
}

TEST(KXHistoryPopoverController, ShowsAnEmptyHistory)
{
    KXHistoryPopoverController popover;
    popover.setMainModel(std::make_shared<KXDocument>());
    popover.contentView();
    EXPECT_EQ(popover.tableView->count(), 0);
}
