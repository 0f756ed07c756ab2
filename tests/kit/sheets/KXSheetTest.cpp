#include "sheets/KXSheet.h"

#include "time/KXTestClock.h"

#include <QLineEdit>
#include <QMimeData>
#include <QPushButton>
#include <QShortcut>
#include <QTest>
#include <QVBoxLayout>

#include <gtest/gtest.h>

namespace {

class DropWindow : public QWidget {
public:
    int drags = 0;

protected:
    void dragEnterEvent(QDragEnterEvent*) override { ++drags; }
};

struct KXSheetTest : testing::Test {
    KXTestClock clock;
    DropWindow window;
    QPushButton* behind = new QPushButton("Behind", &window);
    QWidget* content = new QWidget;
    QLineEdit* name = new QLineEdit;
    QPushButton* ok = new QPushButton("OK");
    KXSheet* sheet = new KXSheet(&window, content);
    int clicks = 0;

    KXSheetTest()
    {
        auto* rows = new QVBoxLayout(content);
        rows->addWidget(name);
        rows->addWidget(ok);
        window.setAcceptDrops(true);
        window.resize(600, 400);
        behind->setGeometry(10, 10, 80, 24);
        QObject::connect(behind, &QPushButton::clicked, [this] { ++clicks; });
        window.show();
        window.activateWindow();
        EXPECT_TRUE(QTest::qWaitForWindowActive(&window));
        behind->setFocus();
    }

    void press(Qt::Key key, Qt::KeyboardModifiers modifiers = {})
    {
        QTest::keyClick(window.windowHandle(), key, modifiers);
    }
};

} // namespace

TEST_F(KXSheetTest, HoldsOffEverythingBehindIt)
{
    int shortcuts = 0, quits = 0;
    QObject::connect(
        new QShortcut(Qt::CTRL | Qt::Key_Z, &window), &QShortcut::activated, [&] { ++shortcuts; });
    QObject::connect(
        new QShortcut(QKeySequence::Quit, &window), &QShortcut::activated, [&] { ++quits; });
    sheet->begin();
    EXPECT_EQ(KXSheet::attachedSheet(behind), sheet);

    QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, behind->geometry().center());
    press(Qt::Key_Space);
    press(Qt::Key_Z, Qt::ControlModifier);
    press(Qt::Key_Q, Qt::ControlModifier);
    QMimeData data;
    QDragEnterEvent drag({300, 390}, Qt::CopyAction, &data, Qt::LeftButton, {});
    QCoreApplication::sendEvent(sheet, &drag);
    EXPECT_EQ(clicks, 0);
    EXPECT_EQ(shortcuts, 0);
    EXPECT_EQ(quits, 1);
    EXPECT_EQ(window.drags, 0);

    window.resize(900, 700);
    EXPECT_EQ(sheet->geometry(), window.rect());
}

TEST_F(KXSheetTest, KeepsTheFocusInsideAndGivesItBack)
{
    sheet->begin();
    EXPECT_FALSE(behind->hasFocus());
    for (const QWidget* next : std::initializer_list<QWidget*>{name, ok, name}) {
        press(Qt::Key_Tab);
        EXPECT_TRUE(next->hasFocus());
    }
    behind->setFocus(); // a panel that is made anew
    EXPECT_TRUE(name->hasFocus());

    sheet->end();
    EXPECT_TRUE(behind->hasFocus());
    EXPECT_FALSE(KXSheet::attachedSheet(&window));
    press(Qt::Key_Space);
    EXPECT_EQ(clicks, 1);
}
