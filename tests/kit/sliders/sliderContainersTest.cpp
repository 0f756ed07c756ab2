#include "children.h"
#include "menus/KXSuperMenu.h"
#include "popovers/KXSuperPopoverController.h"
#include "sliders/KXMenuItemSlider.h"
#include "sliders/KXSingleSliderPopoverController.h"
#include "sliders/KXVeltrixSliderView.h"

#include <QTest>

#include <gtest/gtest.h>

namespace {

class ShownText : public KXVeltrixSliderView {
public:
    using KXVeltrixSliderView::validateStringValue;
};

class SliderContainers : public testing::Test {
protected:
    SliderContainers()
    {
        window.resize(400, 300);
        window.show();
        window.activateWindow();
        EXPECT_TRUE(QTest::qWaitForWindowActive(&window));
    }
    QWidget window;
};

QPoint onTrack(const QWidget* slider, int x) { return {x, slider->height() - 9}; }

} // namespace

TEST(KXVeltrixSliderView, HidesAZeroUntilTheUserHasChangedIt)
{
    ShownText slider;
    for (const char* zero : {"0", "-0", "0.0", "+0.00"})
        EXPECT_EQ(slider.validateStringValue(zero), "");
    EXPECT_EQ(slider.validateStringValue("0.01"), "0.01");
    slider.setValue(20);
    EXPECT_EQ(slider.validateStringValue("0"), "");
    slider.dragTo(0);
    EXPECT_EQ(slider.validateStringValue("0"), "0");
}

TEST_F(SliderContainers, AMenuShowsAndChangesTheModel)
{
    double density = 40;
    auto menu = KXSuperMenu::menu();
    auto* item = new KXMenuItemSlider("Density");
    menu->addItem(item);
    item->updateValueBlock = [&] { item->sliderValue = density; };
    item->didChangeBlock = [&](double value) {
        density = value;
        return QCursor(Qt::CrossCursor);
    };
    auto* slider = childOf<KXSSliderView>(menu.get(), "slider");

    menu->show(&window);
    EXPECT_EQ(slider->value(), 40);
    QWindow* shown = menu->windowHandle();
    ASSERT_TRUE(QTest::qWaitForWindowExposed(shown));
    int x = 80;
    EXPECT_TRUE(QTest::qWaitFor([&] { // a new menu may miss the first move
        QTest::mouseMove(shown, slider->mapTo(menu.get(), onTrack(slider, ++x)));
        return menu->activeAction() == item;
    }));
    QTest::mousePress(shown, Qt::LeftButton, {}, slider->mapTo(menu.get(), onTrack(slider, 90)));
    EXPECT_GT(density, 40);
    EXPECT_EQ(slider->cursor().shape(), Qt::CrossCursor);
    for (const int outside : {-20, -30}) // Qt gives the first move outside to the menu
        QTest::mouseMove(shown, {outside, 5});
    QTest::mouseRelease(shown, Qt::LeftButton, {}, {-30, 5});
    EXPECT_EQ(density, 0);
    EXPECT_TRUE(menu->isVisible());

    QTest::mouseClick(slider, Qt::LeftButton, {}, {slider->width() - 5, 5});
    QTest::keyClick(shown, Qt::Key_7);
    QTest::mouseClick(slider, Qt::LeftButton, {}, {5, 5});
    EXPECT_EQ(density, 7) << "a press elsewhere takes what was typed";
    menu->setActiveAction(item);
    QTest::keyClick(shown, Qt::Key_Right);
    EXPECT_EQ(density, 8);
    EXPECT_TRUE(menu->isVisible());

    menu->hide();
    density = 10;
    item->setEnabled(false);
    menu->show(&window);
    EXPECT_EQ(slider->value(), 10);
    EXPECT_FALSE(slider->isEnabled());
}

TEST_F(SliderContainers, APopoverShowsOneSlider)
{
    QStringList log;
    const auto content = std::make_shared<KXSingleSliderPopoverController>();
    EXPECT_TRUE(content->selectedItemRectForSuperPopover().isEmpty());
    content->minValue = 10;
    content->updateSliderValue(30);
    content->valueDidChangeBlock = [&](double value) { log << QString::number(value); };
    content->valueDidEndChangingBlock = [&] { log << "end"; };
    content->cursorUpdateBlock = [&] {
        log << "cursor";
        return QCursor(Qt::CrossCursor);
    };
    KXSuperPopoverController popover(content, &window);
    popover.presentPopoverFromRect({100, 100, 10, 10}, &window, 8);

    EXPECT_EQ(content->view()->width(), 127);
    EXPECT_EQ(content->sliderView->maximumValue(), 100);
    EXPECT_EQ(content->sliderView->value(), 30);
    EXPECT_TRUE(content->view()->rect().contains(content->selectedItemRectForSuperPopover()));
    content->updateSliderValue(50);
    content->sliderView->dragTo(60);
    EXPECT_EQ(log.join(' ').toStdString(), "60 cursor 60 cursor end");

    EXPECT_EQ(content->superPopoverController(), &popover);
    content->closePopover();
    EXPECT_FALSE(popover.isShown());
}
