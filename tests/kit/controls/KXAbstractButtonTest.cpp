#include "controls/KXAbstractButton.h"

#include <QAccessible>
#include <QLineEdit>
#include <QPointer>
#include <QTest>
#include <QVBoxLayout>

#include <gtest/gtest.h>

TEST(KXAbstractButton, AToggleChangesBeforeItIsClicked)
{
    const struct {
        const char* what;
        bool isCheckable;
        std::function<void(KXAbstractButton*)> act;
        std::vector<bool> pushedWhenClicked;
    } cases[] = {
        {"mouse", true, [](auto* button) { QTest::mouseClick(button, Qt::LeftButton); }, {true}},
        {"space", true, [](auto* button) { QTest::keyClick(button, Qt::Key_Space); }, {true}},
        {"return", true, [](auto* button) { QTest::keyClick(button, Qt::Key_Return); }, {true}},
        {"code", true, [](auto* button) { button->setChecked(true); }, {}},
        {"plain", false, [](auto* button) { QTest::mouseClick(button, Qt::LeftButton); }, {false}},
    };
    for (const auto& [what, isCheckable, act, expected] : cases) {
        KXAbstractButton button;
        button.setCheckable(isCheckable);
        std::vector<bool> clicks;
        QObject::connect(
            &button, &QAbstractButton::clicked, [&] { clicks.push_back(button.isChecked()); });
        act(&button);
        EXPECT_EQ(clicks, expected) << what;
    }
}

TEST(KXAbstractButton, AClickLeavesTheFocusInTheText)
{
    QWidget window;
    auto* rows = new QVBoxLayout(&window);
    auto* text = new QLineEdit;
    auto* button = new KXAbstractButton;
    rows->addWidget(text);
    rows->addWidget(button);
    window.show();
    window.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
    text->setFocus();

    QTest::mouseClick(button, Qt::LeftButton);
    EXPECT_TRUE(text->hasFocus());
    QTest::keyClick(text, Qt::Key_Tab);
    EXPECT_TRUE(button->hasFocus());
}

TEST(KXAbstractButton, MayEndInItsCallbacks)
{
    const auto cross = [](QWidget* view, bool enters) {
        QEnterEvent enter({}, {}, {});
        QEvent leave(QEvent::Leave);
        QCoreApplication::sendEvent(view, enters ? &enter : &leave);
    };
    QPointer<KXAbstractButton> button = new KXAbstractButton;
    button->mouseEnteredBlock = [&] { delete button; };
    cross(button, true);
    EXPECT_FALSE(button);

    button = new KXAbstractButton;
    button->mouseExitedBlock = [&] { delete button; };
    cross(button, true);
    ASSERT_TRUE(button);
    cross(button, false);
    EXPECT_FALSE(button);
}

static QIcon plainImage(const QColor& color)
{
    QPixmap image(20, 20);
    image.fill(color);
    return image;
}

TEST(KXAbstractButton, AMissingImageShowsTheNormalOne)
{
    const struct {
        const char* what;
        bool hasPushedImage, isPushed;
        QColor expected;
    } cases[] = {
        {"normal", true, false, Qt::red},
        {"pushed", true, true, Qt::blue},
        {"pushed without an image", false, true, Qt::red},
    };
    for (const auto& [what, hasPushedImage, isPushed, expected] : cases) {
        KXAbstractButton button;
        button.setCheckable(true);
        button.setNormalStateImage(plainImage(Qt::red));
        if (hasPushedImage)
            button.setPushedStateImage(plainImage(Qt::blue));
        button.setChecked(isPushed);
        button.resize(20, 20);
        EXPECT_EQ(button.grab().toImage().pixelColor(10, 10), expected) << what;
    }
}

TEST(KXAbstractButton, ItsNaturalSizeShowsTheWholeText)
{
    for (const char* text : {"Done", "16 : 9", "Begrenzungsrahmen an Seitenverhältnis anpassen"}) {
        for (const int position : {KXAbstractButton::Left, KXAbstractButton::Right}) {
            KXAbstractButton button;
            button.setText(text);
            button.setPictogram("arrow_small");
            button.setPictogramPosition(position);
            button.setTextOffset({7, 0});
            button.resize(button.sizeHint());
            const QImage natural = button.grab().toImage();
            // With more space nothing but the ground between text and pictogram may change.
            button.resize(button.width() + 40, button.height());
            const QImage wide = button.grab().toImage();
            const int shift = position == KXAbstractButton::Left ? 20 : 0;
            const int textEnd = natural.width() - (shift ? 10 : 31);
            EXPECT_EQ(natural.copy(10, 0, textEnd - 10, natural.height()),
                wide.copy(10 + shift, 0, textEnd - 10, natural.height()))
                << text << position;
        }
    }
}

TEST(KXAbstractButton, AnAmpersandIsALetter)
{
    KXAbstractButton button;
    button.setText("Black&White");
    EXPECT_EQ(button.text(), "Black&White");
    EXPECT_TRUE(button.shortcut().isEmpty());
}

TEST(KXAbstractButton, AScreenReaderFindsAPictureByItsToolTip)
{
    KXAbstractButton button;
    button.setPictogram("layer_on");
    button.setToolTip("Show Layer");
    QAccessibleInterface* reader = QAccessible::queryAccessibleInterface(&button);
    ASSERT_TRUE(reader);
    EXPECT_EQ(reader->role(), QAccessible::Button);
    EXPECT_EQ(reader->text(QAccessible::Name), "Show Layer");
}
