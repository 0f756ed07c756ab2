#include "text/KXEditableTextField.h"

#include "children.h"
#include "popovers/KXSuperPopoverController.h"

#include <QHBoxLayout>
#include <QPushButton>
#include <QTest>
#include <QValidator>

#include <gtest/gtest.h>

namespace {

// Two fields beside an empty place, in a window that counts the clicks that reach it.
class KXEditableTextFieldTest : public testing::Test, public QWidget {
protected:
    void SetUp() override
    {
        resize(300, 100);
        field.setGeometry(0, 0, 100, 30);
        other.setGeometry(0, 50, 100, 30);
        field.setText("Sky");
        other.setText("Sea");
        field.shouldEndEditing = [](const QString& text) { return !text.isEmpty(); };
        field.didEndEditing = [this](const QString& text) { ends << text; };
        show();
        activateWindow();
        ASSERT_TRUE(QTest::qWaitForWindowActive(this));
        setFocus(); // the first field had got it
        ends.clear();
    }
    void mousePressEvent(QMouseEvent*) override { ++presses; }

    void click(QPoint place) { QTest::mouseClick(windowHandle(), Qt::LeftButton, {}, place); }
    void edit(const QString& text)
    {
        click(field.geometry().center());
        type(text);
    }
    void type(const QString& text)
    {
        QTest::keyClick(windowHandle(), Qt::Key_Backspace);
        for (const QChar character : text)
            QTest::keyClick(windowHandle(), character.toLatin1());
    }

    KXEditableTextField field{this}, other{this};
    QStringList ends;
    int presses = 0;
};

} // namespace

TEST_F(KXEditableTextFieldTest, EndsWithTheTextThatIsWanted)
{
    const struct {
        const char* what;
        const char* typed;
        std::function<void()> action;
        QStringList ends;
        const char* text;
        bool isEditing;
    } cases[] = {
        {"Return takes it", "Sun", [&] { QTest::keyClick(windowHandle(), Qt::Key_Return); },
            {"Sun"}, "Sun", false},
        {"a press elsewhere takes it", "Sun",
            [&] {
                click({200, 50});
            },
            {"Sun"}, "Sun", false},
        {"another field takes the focus", "Sun", [&] { other.setFocus(); }, {"Sun"}, "Sun", false},
        {"Escape leaves it", "Sun", [&] { QTest::keyClick(windowHandle(), Qt::Key_Escape); },
            {"Sky"}, "Sky", false},
        {"a refused text stays", "", [&] { QTest::keyClick(windowHandle(), Qt::Key_Return); }, {},
            "", true},
        {"Tab doesn't leave a refused text", "",
            [&] { QTest::keyClick(windowHandle(), Qt::Key_Tab); }, {}, "", true},
        {"Escape leaves a refused text", "",
            [&] { QTest::keyClick(windowHandle(), Qt::Key_Escape); }, {"Sky"}, "Sky", false},
        {"a refused text doesn't outlast the focus", "", [&] { other.setFocus(); }, {"Sky"}, "Sky",
            false},
        {"a hidden field ends", "Sun", [&] { field.hide(); }, {"Sun"}, "Sun", false},
    };
    for (const auto& [what, typed, action, expectedEnds, text, isEditing] : cases) {
        field.setText("Sky");
        ends.clear();
        edit(typed);
        action();
        EXPECT_EQ(ends, expectedEnds) << what;
        EXPECT_EQ(field.text(), text) << what;
        EXPECT_EQ(field.isEditing(), isEditing) << what;
        EXPECT_EQ(field.hasFocus(), isEditing) << what;
        field.setEditingEnabled(false);
        field.show();
        setFocus();
    }
}

TEST_F(KXEditableTextFieldTest, ARefusedPressGoesNowhere)
{
    edit("");
    click({200, 50});
    EXPECT_EQ(presses, 0);
    EXPECT_TRUE(field.hasFocus());
    type("Sun");
    click({200, 50});
    EXPECT_EQ(presses, 1);
}

TEST_F(KXEditableTextFieldTest, TabReportsBeforeTheNextFieldBegins)
{
    QPushButton between(this);
    between.move(200, 0); // beside the field that is clicked
    between.show();
    field.nextKeyView = &other;
    field.didEndEditing = [&](const QString& text) { other.setText(text + "!"); };
    edit("Sun");
    QTest::keyClick(windowHandle(), Qt::Key_Tab);
    EXPECT_TRUE(other.isEditing());
    EXPECT_EQ(other.selectedText(), "Sun!");
    QTest::keyClick(windowHandle(), Qt::Key_Escape);
    EXPECT_EQ(other.text(), "Sun!");
}

TEST_F(KXEditableTextFieldTest, ALabelIsEditedByADoubleClick)
{
    field.setDoubleClickToEdit(true);
    const QPoint place = field.geometry().center();
    click(place);
    EXPECT_EQ(presses, 1);
    EXPECT_FALSE(field.isEditing());

    QTest::mouseDClick(windowHandle(), Qt::LeftButton, {}, place);
    EXPECT_EQ(field.selectedText(), "Sky");
    type("Sun");
    QTest::keyClick(windowHandle(), Qt::Key_Return);
    EXPECT_EQ(ends, QStringList({"Sun"}));

    field.setEnabled(false);
    QTest::mouseDClick(windowHandle(), Qt::LeftButton, {}, place);
    EXPECT_FALSE(field.isEditing());
}

TEST_F(KXEditableTextFieldTest, ADoubleClickTakesANumberWithItsSign)
{
    field.setText("-1.25");
    QTest::mouseDClick(windowHandle(), Qt::LeftButton, {}, field.geometry().center());
    EXPECT_EQ(field.selectedText(), "-1.25");
}

TEST_F(KXEditableTextFieldTest, EscapeLeavesTheTextBeforeItsPopover)
{
    class Panel : public KXBundleViewController {
        QWidget* makeView() override { return new KXEditableTextField; }
    };
    const auto panel = std::make_shared<Panel>();
    KXSuperPopoverController popover(panel, this);
    popover.presentPopoverFromRect({0, 0, 10, 10}, this, 8);
    auto* inside = static_cast<KXEditableTextField*>(panel->view());
    inside->setText("Sky");
    inside->setEditingEnabled(true);
    type("Sun");
    QTest::keyClick(windowHandle(), Qt::Key_Escape);
    EXPECT_EQ(inside->text(), "Sky");
    EXPECT_TRUE(popover.isShown());
    QTest::keyClick(windowHandle(), Qt::Key_Escape);
    EXPECT_FALSE(popover.isShown());
}

TEST_F(KXEditableTextFieldTest, MayEndWhileItReports)
{
    auto* shortLived = new KXEditableTextField(this);
    shortLived->show();
    shortLived->didEndEditing = [&](const QString&) { delete shortLived; };
    shortLived->setEditingEnabled(true);
    QTest::keyClick(windowHandle(), Qt::Key_Return);
    EXPECT_EQ(childrenOf<KXEditableTextField>(this).size(), 2);
}
