#include "theme/theme.h"
#include "wait.h"

#include <QApplication>
#include <QComboBox>
#include <QLineEdit>
#include <QListWidget>
#include <QMainWindow>
#include <QMenuBar>
#include <QPushButton>
#include <QScrollArea>
#include <QScrollBar>
#include <QSlider>
#include <QSpinBox>
#include <QStyle>
#include <QTest>
#include <QVBoxLayout>
#include <QWheelEvent>

#include <gtest/gtest.h>

class DarkStyleTest : public testing::Test {
protected:
    static void SetUpTestSuite() { useDarkTheme(); }

    template <class View> View* add(View* view)
    {
        rows->addWidget(view);
        return view;
    }

    void show()
    {
        window.show();
        window.activateWindow();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
    }

    QMainWindow window;
    QWidget* content = new QWidget;
    QVBoxLayout* rows = new QVBoxLayout(content);

    DarkStyleTest() { window.setCentralWidget(content); }
};

static bool hasRing(QWidget* view)
{
    const QImage picture = view->grab().toImage();
    return picture.pixelColor(picture.width() / 2, 0) == theme().accent;
}

TEST_F(DarkStyleTest, ShowsTheFocusOnlyAfterTheKeyboardHasLedThere)
{
    auto* field = add(new QLineEdit);
    auto* button = add(new QPushButton("Apply"));
    auto* box = add(new QComboBox);
    show();

    for (QWidget* view : QList<QWidget*>{button, box, field}) {
        window.setAttribute(Qt::WA_KeyboardFocusChange, false);
        QTest::mouseClick(view, Qt::LeftButton);
        box->hidePopup();
        EXPECT_TRUE(view->hasFocus());
        EXPECT_FALSE(hasRing(view)) << view->metaObject()->className();
    }
    for (QWidget* view : QList<QWidget*>{button, box, field}) {
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Tab);
        EXPECT_TRUE(view->hasFocus());
        EXPECT_TRUE(hasRing(view)) << view->metaObject()->className();
    }
}

TEST_F(DarkStyleTest, AReleasedAltLeavesTheFocusInTheText)
{
    window.menuBar()->addMenu("File")->addAction("Open");
    auto* field = add(new QLineEdit);
    show();
    field->setFocus();
    QTest::keyPress(field, Qt::Key_Alt);
    QTest::keyRelease(field, Qt::Key_Alt);
    EXPECT_TRUE(field->hasFocus());
}

TEST_F(DarkStyleTest, AClickOnTheTrackSetsTheSlider)
{
    for (const auto orientation : {Qt::Horizontal, Qt::Vertical}) {
        auto* slider = add(new QSlider(orientation));
        slider->setRange(0, 100);
        slider->setFixedSize(218, 218);
        show();
        QTest::mouseClick(slider, Qt::LeftButton, {}, {58, 58});
        EXPECT_EQ(slider->value(), orientation == Qt::Horizontal ? 25 : 75);
        delete slider;
    }
}

TEST_F(DarkStyleTest, TheKnobOfAScrollBarCanBeDraggedAndPassed)
{
    auto* bar = add(new QScrollBar(Qt::Vertical));
    bar->setRange(0, 300);
    bar->setPageStep(100);
    bar->setFixedHeight(400); // so the knob is 100 high
    show();

    const QPoint knob(5, 50);
    QTest::mousePress(bar, Qt::LeftButton, {}, knob);
    QTest::mouseMove(bar, knob + QPoint(0, 200));
    QTest::mouseRelease(bar, Qt::LeftButton, {}, knob + QPoint(0, 200));
    EXPECT_EQ(bar->value(), 200);
    QTest::mouseClick(bar, Qt::LeftButton, {}, {5, 390});
    EXPECT_EQ(bar->value(), 300);
    QTest::mouseClick(bar, Qt::LeftButton, {}, {5, 10});
    EXPECT_EQ(bar->value(), 200);
}

TEST_F(DarkStyleTest, AComboBoxOpensBelowItself)
{
    auto* box = add(new QComboBox);
    box->addItems({"Natural", "Deep", "Soft"});
    box->setCurrentIndex(2);
    show();
    box->showPopup();
    const QWidget* list = box->view()->window();
    EXPECT_GE(list->mapToGlobal(QPoint()).y(), box->mapToGlobal(QPoint(0, box->height())).y());
    box->hidePopup();
}

TEST_F(DarkStyleTest, TheWheelScrollsThePanelAndLeavesValuesAndFocusAlone)
{
    auto* text = add(new QLineEdit("Harbor"));
    auto* box = add(new QComboBox);
    box->addItems({"JPEG", "TIFF", "PDF"});
    auto* slider = add(new QSlider(Qt::Horizontal));
    auto* number = add(new QSpinBox);
    number->setValue(50);
    slider->setValue(50);
    box->setCurrentIndex(1);
    rows->addSpacing(2000);
    window.takeCentralWidget();
    auto* panel = new QScrollArea;
    panel->setWidgetResizable(true);
    panel->setWidget(content);
    window.setCentralWidget(panel);
    show();
    text->setFocus();

    const auto turnWheel = [&](QWidget* view) {
        const QPoint place = view->mapTo(&window, view->rect().center());
        QWheelEvent event(
            place, window.mapToGlobal(place), {}, {0, -120}, {}, {}, Qt::NoScrollPhase, false);
        QSpontaneKeyEvent::setSpontaneous(&event); // a real wheel, which moves on
        qApp->notify(window.windowHandle(), &event); // sendEvent would take the mark off
        EXPECT_GT(panel->verticalScrollBar()->value(), 0);
        panel->verticalScrollBar()->setValue(0);
    };
    for (QWidget* view : QList<QWidget*>{box, slider, number})
        turnWheel(view);
    EXPECT_EQ(box->currentIndex(), 1);
    EXPECT_EQ(slider->value(), 50);
    EXPECT_EQ(number->value(), 50);
    EXPECT_TRUE(text->hasFocus());
}
