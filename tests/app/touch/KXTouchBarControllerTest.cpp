#include "touch/KXTouchBarController.h"

#include "../tools/ToolTest.h"
#include "../window/WindowTest.h"
#include "hosts/KXSPluginModeManager.h"
#include "sliders/KXSSliderView.h"
#include "tools/clone/KXCloneAndStampSettings.h"
#include "tools/erase/KXEraseSettings.h"
#include "tools/masks/KXBrushSettings.h"

#include <QAbstractButton>

namespace {

class TouchStripTest : public ToolTest {
protected:
    TouchStripTest()
    {
        show(loadedPicture({60, 40}));
        touch.setMainModel(document);
        touch.view()->resize(1024, 60);
        touch.view()->show();
    }

    QStringList titles()
    {
        QStringList shown;
        for (const auto* button : touch.view()->findChildren<QAbstractButton*>()) {
            if (!button->isHidden())
                shown << button->text();
        }
        return shown;
    }
    template <class W> W& find(const char* title)
    {
        for (auto* found : touch.view()->findChildren<QWidget*>(title)) {
            if (found->isVisible())
                return dynamic_cast<W&>(*found);
        }
        throw std::runtime_error(title);
    }
    QAbstractButton& button(const char* title) { return find<QAbstractButton>(title); }
    KXSSliderView& size() { return find<KXSSliderView>("Size"); }
    template <class Settings> Settings& settings() { return *state->settings<Settings>(); }

    KXTouchBarController touch;
};

} // namespace

TEST_F(TouchStripTest, HasWhatTheToolInUseNeeds)
{
    const struct {
        KXMode mode;
        QStringList titles;
    } cases[] = {
        {KXModeCrop, {"Reset", "Done"}},
        {KXModeHand, {"Original", "Compare", "Looks", "Filters", "Undo", "Crop"}},
        {KXModeClone, {"Clone", "Erase", "Done"}},
        {KXModeErase, {"Mark", "Unmark", "Erase", "Done"}},
        {KXModeDenoise, {"Light", "Medium", "Strong", "Very Strong", "Done"}},
        {KXModeVingette, {}},
        {KXModeRadial, {"Mask", "Invert", "Reset", "Done"}},
    };
    for (const auto& [mode, expected] : cases) {
        enter(mode);
        EXPECT_EQ(titles(), expected) << mode;
        EXPECT_LT(touch.view()->minimumSizeHint().width(), 1024) << mode;
    }
    auto& host = KXSPluginModeManager::sharedManager();
    host.configureWithArguments({"a.tif", "-KXPluginMode"});
    enter(KXModeHand);
    EXPECT_EQ(titles().back(), "Undo") << "a host wants its picture as large as it was";
    host.configureWithArguments({});
}

TEST_F(TouchStripTest, KeepsTheSizeBesideItsTitleInAWideWindow)
{
    touch.view()->resize(2560, 60);
    for (const KXMode mode : {KXModeBrush, KXModeClone, KXModeErase}) {
        enter(mode);
        touch.view()->layout()->activate();
        EXPECT_LT(size().mapTo(touch.view(), QPoint()).x(), 100) << mode;
    }
}

TEST_F(TouchStripTest, FollowsTheToolAndLeadsIt)
{
    enter(KXModeClone);
    auto& clone = settings<KXCloneAndStampSettings>();
    button("Erase").click();
    EXPECT_TRUE(clone.isEraseMode());
    EXPECT_FALSE(button("Clone").isChecked());
    clone.setEraseMode(false);
    EXPECT_TRUE(button("Clone").isChecked());
    button("Clone").click();
    EXPECT_TRUE(button("Clone").isChecked()) << "a second press";
    clone.setBrushRadius(25);
    EXPECT_EQ(size().value(), 50);
    size().dragTo(81);
    EXPECT_EQ(clone.brushRadius(), 41);

    enter(KXModeErase);
    auto& eraser = settings<KXEraseSettings>();
    EXPECT_EQ(size().minimumValue(), 20);
    EXPECT_EQ(size().maximumValue(), 200);
    eraser.setDrawMode(KXEraseSettings::EraseBrush);
    EXPECT_TRUE(button("Unmark").isChecked());
    eraser.setDrawMode(KXEraseSettings::Polygon);
    EXPECT_FALSE(button("Unmark").isChecked() || button("Mark").isChecked());
    button("Mark").click();
    EXPECT_EQ(eraser.drawMode(), KXEraseSettings::Brush);
    eraser.setHandMode(true);
    EXPECT_FALSE(button("Mark").isChecked()) << "the picture is moved";
    eraser.setHandMode(false);
    EXPECT_TRUE(button("Mark").isChecked());

    enter(KXModeBrush);
    auto& brush = settings<KXBrushSettings>();
    brush.setDrawState(KXBrushSettings::Erase);
    EXPECT_TRUE(button("Erase").isChecked());
    brush.setBrushRadius(30);
    EXPECT_EQ(size().value(), 60);
    brush.setShowMask(true);
    EXPECT_TRUE(button("Mask").isChecked());

    button("Done").click();
    wait(KXModeHand);
    state->setPresetsVisible(false);
    EXPECT_FALSE(button("Looks").isChecked());
    button("Looks").click();
    EXPECT_TRUE(state->isPresetsVisible());
}

TEST_F(TouchStripTest, ShowsTheOriginalOnlyWhileItIsPressed)
{
    state->setCompareEnabled(true);
    const auto press = [&](QEvent::Type type, Qt::MouseButtons buttons) {
        QMouseEvent event(type, QPointF(9, 9), QPointF(9, 9), Qt::LeftButton, buttons, {});
        QCoreApplication::sendEvent(&button("Original"), &event);
    };
    press(QEvent::MouseButtonPress, Qt::LeftButton);
    EXPECT_TRUE(state->isQuickCompareEnabled());
    EXPECT_FALSE(button("Compare").isChecked()) << "one or the other";
    press(QEvent::MouseButtonRelease, {});
    EXPECT_FALSE(state->isQuickCompareEnabled());
    EXPECT_TRUE(button("Compare").isChecked());

    press(QEvent::MouseButtonPress, Qt::LeftButton);
    enter(KXModeCrop); // by a key, so that the button goes
    EXPECT_FALSE(state->isQuickCompareEnabled());
}

TEST_F(WindowTest, TheOriginalGoesWithTheTouchStrip)
{
    showPicture();
    state->setTouchStripVisible(true);
    QCoreApplication::processEvents();
    const auto* original = find("Original");
    const QPoint place = original->mapTo(window, original->rect().center());
    QTest::mousePress(window->windowHandle(), Qt::LeftButton, {}, place);
    EXPECT_TRUE(state->isQuickCompareEnabled());
    press(Qt::Key_F); // the picture alone
    EXPECT_TRUE(state->isImageFullScreen());
    QTest::mouseRelease(window->windowHandle(), Qt::LeftButton, {}, place);
    EXPECT_FALSE(state->isQuickCompareEnabled());
    state->setTouchStripVisible(false);
}
