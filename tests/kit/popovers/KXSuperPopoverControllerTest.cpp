#include "popovers/KXSuperPopoverController.h"

#include "notifications/KXObservers.h"
#include "sheets/KXSheet.h"
#include "time/KXTestClock.h"

#include <QLineEdit>
#include <QPushButton>
#include <QSlider>
#include <QTest>
#include <QVBoxLayout>

#include <gtest/gtest.h>

namespace {

class Content : public KXBundleViewController {
public:
    QSlider* slider = nullptr;

protected:
    QWidget* makeView() override
    {
        auto* view = new QWidget;
        addOutlet(new QVBoxLayout(view), slider, "slider");
        slider->setFixedSize(100, 60);
        return view;
    }
};

class Window : public QWidget {
public:
    QList<int> keys;

protected:
    void keyPressEvent(QKeyEvent* event) override { keys << event->key(); }
};

struct KXSuperPopoverControllerTest : testing::Test {
    KXTestClock clock;
    Window window;
    QPushButton* button = new QPushButton("Size", &window);
    QLineEdit* text = new QLineEdit(&window);
    std::shared_ptr<Content> content = std::make_shared<Content>();
    std::unique_ptr<KXSuperPopoverController> popover;
    QStringList log;
    KXObservers observers;

    KXSuperPopoverControllerTest()
    {
        window.resize(600, 400);
        button->setGeometry(250, 100, 80, 24);
        button->setFocusPolicy(Qt::TabFocus);
        text->setGeometry(10, 10, 80, 24);
        QObject::connect(button, &QPushButton::clicked, [this] { log << "clicked"; });
        observers.add(kKXSuperPopoverDidShow, {}, [this] { log << "did show"; });
        observers.add(kKXSuperPopoverDidClose, {}, [this] { log << "did close"; });
        window.show();
        window.activateWindow();
        EXPECT_TRUE(QTest::qWaitForWindowActive(&window));
    }

    ~KXSuperPopoverControllerTest() override
    {
        if (popover)
            popover->forceClosePopover();
    }

    void open()
    {
        popover = std::make_unique<KXSuperPopoverController>(content, &window);
        popover->closeCallback = [this] {
            log << (content->view()->isVisible() ? "too early" : "closed");
            popover.reset(); // as panels do
        };
        popover->presentPopoverFromRect(button->rect(), button, 8);
        log.clear();
    }

    void click(QWidget* view, Qt::MouseButton mouseButton = Qt::LeftButton)
    {
        QTest::mouseClick(
            window.windowHandle(), mouseButton, {}, view->mapTo(&window, view->rect().center()));
    }
};

} // namespace

TEST_F(KXSuperPopoverControllerTest, TellsOfItsBeginningAndEndInOrder)
{
    open();
    popover->closePopover();
    EXPECT_EQ(log, QStringList({"closed", "did close"}));
    EXPECT_FALSE(popover);

    open();
    popover->forceClosePopover();
    EXPECT_EQ(log, QStringList("did close"));
    EXPECT_FALSE(KXSuperPopoverController::popoverControllerIfAvailable(button));
}

TEST_F(KXSuperPopoverControllerTest, ClosesOnlyWhenItShould)
{
    const QStringList closed{"closed", "did close"};
    const struct {
        const char* what;
        std::function<void()> act;
        QStringList expected;
    } cases[] = {
        {"a press beside it does nothing else", [this] { click(button); }, closed},
        {"a press inside", [this] { click(content->slider); }, {}},
        {"a press with the right button", [this] { click(button, Qt::RightButton); }, closed},
        {"Escape", [this] { QTest::keyClick(window.windowHandle(), Qt::Key_Escape); }, closed},
        {"its button hides", [this] { button->hide(); }, closed},
        {"presses don't count",
            [this] {
                popover->closesWhenPopoverResignsKey = false;
                click(button);
            },
            {"clicked"}},
        {"a question is open",
            [this] {
                popover->skipMouseAndKeyEventsHandling = true;
                click(button);
                QTest::keyClick(window.windowHandle(), Qt::Key_Escape);
            },
            {"clicked"}},
    };
    for (const auto& [what, act, expected] : cases) {
        button->show();
        open();
        act();
        EXPECT_EQ(log, expected) << what;
        EXPECT_EQ(bool(popover), !expected.contains("closed")) << what;
        if (popover)
            popover->forceClosePopover();
    }
}

TEST_F(KXSuperPopoverControllerTest, AQuickSecondClickOnItsButtonClosesIt)
{
    QObject::connect(button, &QPushButton::clicked, [this] { open(); });
    QTest::mouseDClick(window.windowHandle(), Qt::LeftButton, {}, button->geometry().center());
    EXPECT_EQ(log, QStringList({"closed", "did close"}));
}

TEST_F(KXSuperPopoverControllerTest, EndsWithWhoeverHoldsIt)
{
    open();
    popover.reset();
    EXPECT_FALSE(content->view()->isVisible());
    clock.advance(0);
    EXPECT_EQ(log, QStringList({"closed", "did close"}));
}

TEST_F(KXSuperPopoverControllerTest, BelongsToTheWindowOfItsView)
{
    KXSuperPopoverController early(content, nullptr); // made before its panel is in a window
    early.presentPopoverFromRect(button->rect(), button, 8);
    EXPECT_EQ(KXSuperPopoverController::popoverControllerIfAvailable(&window), &early);
    click(button);
    EXPECT_FALSE(early.isShown());
}

TEST_F(KXSuperPopoverControllerTest, OpensBehindASheet)
{
    auto* sheet = new KXSheet(&window, new QWidget);
    sheet->begin();
    open();
    const QPoint place = content->view()->mapTo(&window, content->view()->rect().center());
    EXPECT_TRUE(sheet->isAncestorOf(window.childAt(place)));
    sheet->end();
    EXPECT_TRUE(content->view()->isAncestorOf(window.childAt(place)));
}

TEST_F(KXSuperPopoverControllerTest, GivesKeysToItsContentButNotThoseOfAText)
{
    button->setFocus();
    open();
    QTest::keyClick(window.windowHandle(), Qt::Key_Right);
    QTest::keyClick(window.windowHandle(), Qt::Key_B);
    EXPECT_EQ(content->slider->value(), 1);
    EXPECT_EQ(window.keys, QList<int>{Qt::Key_B}) << "the content has no use for it";
    popover->closePopover();
    EXPECT_TRUE(button->hasFocus());

    text->setFocus();
    open();
    QTest::keyClick(window.windowHandle(), Qt::Key_A);
    EXPECT_EQ(text->text(), "a");
    popover->closePopover();
    EXPECT_TRUE(text->hasFocus());
}

TEST_F(KXSuperPopoverControllerTest, FollowsItsViewAndGrowsWithItsContent)
{
    open();
    const QRect before(content->view()->mapTo(&window, QPoint()), content->view()->size());
    button->move(button->pos() + QPoint(50, 20));
    EXPECT_EQ(content->view()->mapTo(&window, QPoint()), before.topLeft() + QPoint(50, 20));

    content->slider->setFixedSize(200, 60);
    QCoreApplication::processEvents();
    EXPECT_EQ(content->view()->width(), before.width() + 100);
}
