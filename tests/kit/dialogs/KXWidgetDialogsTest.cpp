#include "dialogs/KXWidgetDialogs.h"

#include "KXScriptedDialogs.h"
#include "time/KXTestClock.h"

#include <QCheckBox>
#include <QColorDialog>
#include <QFileDialog>
#include <QKeyEvent>
#include <QLabel>
#include <QMessageBox>
#include <QPushButton>

#include <gtest/gtest.h>

namespace {

struct KXWidgetDialogsTest : testing::Test {
    KXTestClock clock;
    KXWidgetDialogs dialogs;
    std::unique_ptr<QWidget> window = std::make_unique<QWidget>();
    std::vector<KXAlertAnswer> answers;

    KXWidgetDialogsTest() { window->show(); }

    ~KXWidgetDialogsTest() override
    {
        window.reset(); // closes what is open
        clock.advance(0);
    }

    QMessageBox* ask(const KXAlert& alert)
    {
        dialogs.alert(
            alert, window.get(), [this](KXAlertAnswer answer) { answers.push_back(answer); });
        return window->findChild<QMessageBox*>();
    }
};

void press(QWidget* widget, Qt::Key key)
{
    QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier);
    QCoreApplication::sendEvent(widget, &event);
}

void escape(QMessageBox* box) { press(box, Qt::Key_Escape); }
void enter(QMessageBox* box) { press(box, Qt::Key_Return); }
void close(QMessageBox* box) { box->close(); }
void clickFirst(QMessageBox* box) { box->buttons().first()->click(); }
void clickMiddle(QMessageBox* box) { box->buttons()[1]->click(); }
void clickLast(QMessageBox* box) { box->buttons().last()->click(); }

} // namespace

TEST_F(KXWidgetDialogsTest, AnAlertAnswersThePositionOfTheButton)
{
    const QStringList save{"Save", "Cancel", "Don't Save"}, replace{"Replace", "Stop", "Keep both"};
    const struct {
        const char* what;
        QStringList buttons;
        void (*act)(QMessageBox*);
        int expected;
    } cases[] = {
        {"the first is the default", save, enter, 0},
        {"what it is for stands last", save, clickLast, 0},
        {"Cancel before it", save, clickMiddle, 1},
        {"everything else at the left", save, clickFirst, 2},
        {"Escape cancels", save, escape, 1},
        {"closing cancels", save, close, 1},
        {"Escape presses the only button", {}, escape, 0},
        {"Escape answers nothing else", replace, escape, -1},
        {"closing answers nothing else", replace, close, -1},
    };
    for (const auto& [what, buttons, act, expected] : cases) {
        answers.clear();
        act(ask({"Really?", "", buttons}));
        EXPECT_TRUE(answers.empty()) << what;
        clock.advance(0);
        ASSERT_EQ(answers.size(), 1) << what;
        EXPECT_EQ(answers[0].button, expected) << what;
    }
}

TEST_F(KXWidgetDialogsTest, AnAlertAnswersItsCheckBoxOnlyWithAButton)
{
    for (const auto act : {enter, escape}) {
        QMessageBox* box = ask({"Replace?", "", {"Replace", "Stop"}, "Apply to all"});
        box->checkBox()->click();
        act(box);
        clock.advance(0);
    }
    ASSERT_EQ(answers.size(), 2);
    EXPECT_TRUE(answers[0].suppressed);
    EXPECT_FALSE(answers[1].suppressed);
}

TEST_F(KXWidgetDialogsTest, TextsAreNoMarkupAndNoShortcuts)
{
    const QMessageBox* box = ask({"<b>.jpg", "<i>.jpg", {"Crop & Save"}});
    for (const QLabel* label : box->findChildren<QLabel*>())
        EXPECT_EQ(label->textFormat(), Qt::PlainText);
    EXPECT_EQ(box->buttons().first()->text(), "Crop && Save");
}

TEST_F(KXWidgetDialogsTest, AnswersOnceWhenTheWindowGoesAway)
{
    const struct {
        const char* what;
        std::function<void()> leave;
    } cases[] = {
        {"hidden", [this] { window->hide(); }},
        {"deleted", [this] { window.reset(); }},
    };
    for (const auto& [what, leave] : cases) {
        window = std::make_unique<QWidget>();
        window->show();
        answers.clear();
        std::vector<bool> panelAnswers;
        ask({"Really?"});
        dialogs.filePanel(std::make_shared<KXFilePanel>(), window.get(),
            [&](bool ok) { panelAnswers.push_back(ok); });
        leave();
        clock.advance(0);
        ASSERT_EQ(answers.size(), 1) << what;
        EXPECT_EQ(answers[0].button, -1) << what;
        EXPECT_EQ(panelAnswers, std::vector{false}) << what;
    }
}

TEST_F(KXWidgetDialogsTest, TheColorPanelServesWhoOpenedItLast)
{
    QList<QColor> first, second;
    auto held = dialogs.colorPanel(Qt::red, window.get(), [&](QColor color) { first << color; });
    auto* panel = window->findChild<QColorDialog*>();
    panel->setCurrentColor(Qt::green);
    auto heldBySecond = dialogs.colorPanel(Qt::blue, window.get(), [&](QColor color) { second << color; });
    panel->setCurrentColor(Qt::white);
    EXPECT_EQ(first, QList<QColor>{Qt::green});
    EXPECT_EQ(second, QList<QColor>{Qt::white});
    held = nullptr;
    EXPECT_TRUE(panel->isVisible()) << "it is the second one's";
    heldBySecond = nullptr;
    EXPECT_FALSE(panel->isVisible());
}

TEST_F(KXWidgetDialogsTest, AnAlertShowsTheWholeMessage)
{
    const QString size = "First image is 12000x8000 but image #12 is 8000x12000.";
    for (const QString& message : {QString("Error"), size}) {
        QMessageBox* box = ask({message, "They differ."});
        const auto* label = box->findChild<QLabel*>("qt_msgbox_label");
        EXPECT_GE(label->width(), label->sizeHint().width()) << qPrintable(message);
        box->close();
        clock.advance(0);
    }
}
