#include "layers/KXLayerListViewController.h"
#include "../window/WindowTest.h"
#include "editors/KXLayerAmountViewController.h"
#include "layers/KXMask.h"
#include "sheets/KXSheet.h"
#include "sliders/KXSingleSliderPopoverController.h"
#include "wait.h"

#include <QScrollBar>

// The window with the layers of a picture: "Photograph" at the bottom, then "a", "b" and "c".
class LayerListTest : public WindowTest {
protected:
    LayerListTest()
    {
        showPicture();
        state->setLayersVisible(true);
        processor = document->imageProcessor();
        processor->initialLayer()->setName("Photograph");
        for (const char* name : {"a", "b", "c"})
            processor->createLayer()->setName(name);
        processor->setActiveLayer(layer("b"));
        find<QWidget>("layersContainer")->setVisible(true); // at once, without gliding open
        EXPECT_TRUE(
            processEventsUntil([this] { return list().height() == list().sizeHint().height(); }));
    }

    std::shared_ptr<KXLayer> layer(const QString& name) const
    {
        for (const auto& layer : processor->layers())
            if (layer->name() == name)
                return layer;
        throw std::runtime_error("no layer " + name.toStdString());
    }
    KXSOutlineView& list() const
    {
        return *dynamic_cast<KXSOutlineView*>(find<QWidget>("layersOutlineView"));
    }
    KXLayerViewController& row(const QString& name) const
    {
        for (auto* item : list().items())
            if (auto* row = static_cast<KXLayerViewController*>(item);
                row->layerNameField->text() == name)
                return *row;
        throw std::runtime_error("no layer " + name.toStdString());
    }
    QString rows() const // their names, the first one on top
    {
        QStringList names;
        for (auto* item : list().items())
            names << static_cast<KXLayerViewController*>(item)->layerNameField->text();
        return names.join(' ');
    }
    QString chosen() const // the active one comes last
    {
        QStringList names;
        for (auto* item : list().items())
            if (const auto& shown = *static_cast<KXLayerViewController*>(item)->viewModel;
                shown.isSelected() && !shown.isActive())
                names << shown.layer()->name();
        return (names << processor->activeLayer()->name()).join(' ');
    }
    void click(QWidget* view, Qt::KeyboardModifiers modifiers = {}, QPoint place = {})
    {
        const QPoint point = place.isNull() ? view->rect().center() : place;
        QTest::mouseClick(
            window->windowHandle(), Qt::LeftButton, modifiers, view->mapTo(window, point));
    }

    std::shared_ptr<KXImageProcessor> processor;
};

TEST_F(LayerListTest, ShowsEveryLayerInItsPlace)
{
    EXPECT_EQ(rows(), "c b a Photograph");
    list().dropItem(0, 2); // as by dragging
    EXPECT_EQ(rows(), "b a c Photograph");
    list().dropItem(0, 3); // not below the photograph
    list().dropItem(3, 0);
    EXPECT_EQ(rows(), "b a c Photograph");
    document->historyManager()->undo();
    EXPECT_EQ(rows(), "c b a Photograph");

    for (int more = 0; more < 25; ++more) // tools and documents may bring more than 20
        processor->createLayer();
    EXPECT_EQ(list().items().size(), 29);
    QCoreApplication::processEvents();
    EXPECT_LE(list().height(), find<QWidget>("layersContainer")->parentWidget()->height() / 3);
}

TEST_F(LayerListTest, ChoosesLayersByClicksAndKeys)
{
    click(row("a").view());
    EXPECT_EQ(chosen(), "a");
    click(row("c").view(), Qt::ShiftModifier);
    EXPECT_EQ(chosen(), "b a c");
    click(row("Photograph").view(), Qt::ControlModifier);
    EXPECT_EQ(chosen(), "b a Photograph c");
    click(row("b").view());
    press(Qt::Key_Up, Qt::ShiftModifier);
    EXPECT_EQ(chosen(), "b c");
    press(Qt::Key_Down, Qt::ShiftModifier);
    EXPECT_EQ(chosen(), "b");
    click(row("a").view(), Qt::ShiftModifier);
    processor->createLayer();
    EXPECT_EQ(chosen(), "b") << "others may stand there now";

    for (int more = 0; more < 15; ++more)
        processor->createLayer();
    processor->setActiveLayer(processor->layers().back());
    QCoreApplication::processEvents();
    for (int more = 0; more < 15; ++more)
        press(Qt::Key_Down, Qt::ShiftModifier);
    EXPECT_TRUE(processEventsUntil([&] { return list().verticalScrollBar()->value() > 0; }))
        << "the layer that was added last is out of sight";
}

TEST_F(LayerListTest, RenamesALayer)
{
    const auto type = [&](const QString& name) {
        QTest::keyClicks(window->focusWidget(), name);
        QTest::keyClick(window->focusWidget(), Qt::Key_Return);
    };
    const auto doubleClick = [&](const QString& name) {
        QTest::mouseDClick(window->windowHandle(), Qt::LeftButton, {},
            row(name).layerNameField->mapTo(window, QPoint(5, 5)));
    };
    doubleClick("Photograph");
    EXPECT_FALSE(row("Photograph").layerNameField->isEditing()) << "it stays what it is";
    doubleClick("a");
    type("Sky");
    EXPECT_EQ(rows(), "c b Sky Photograph");
    document->historyManager()->undo();
    EXPECT_EQ(rows(), "c b a Photograph");

    state->setLayersVisible(false);
    postNotificationName(KXLayerShouldBeRenamedNotification, layer("b")); // by a menu
    EXPECT_TRUE(state->isLayersVisible());
    type("Rock");
    EXPECT_EQ(rows(), "c Rock a Photograph");

    const auto empty = [&] {
        doubleClick("Rock");
        QTest::keyClick(window->focusWidget(), Qt::Key_Delete);
    };
    for (const char* blank : {"", " "}) {
        empty();
        type(blank);
        EXPECT_EQ(rows(), "c Rock a Photograph") << "it needs a name";
    }
    empty();
    click(row("c").view());
    EXPECT_EQ(rows(), "c Rock a Photograph");
    EXPECT_EQ(chosen(), "c") << "the click has its own work";
}

TEST_F(LayerListTest, MixesTheActiveLayer)
{
    const auto history = document->historyManager();
    const auto start = history->currentLevelOfHistory();
    click(find("opacityButton"));
    auto* slider
        = dynamic_cast<KXSSliderView*>(window->findChildren<QWidget*>("sliderView").last());
    ASSERT_TRUE(slider);
    EXPECT_EQ(slider->value(), 100);
    slider->dragTo(70);
    slider->dragTo(25);
    EXPECT_EQ(layer("b")->amount(), 0.25);
    EXPECT_EQ(find("opacityButton")->text(), "25%");
    EXPECT_EQ(history->currentLevelOfHistory(), start + 2) << "a step for each drag";
    history->undo();
    EXPECT_EQ(find("opacityButton")->text(), "70%");
    EXPECT_EQ(slider->value(), 70);

    processor->setActiveLayer(processor->initialLayer());
    EXPECT_FALSE(find("opacityButton")->isChecked()) << "the slider is about another layer";
    for (const char* name : {"opacityButton", "blendModeButton", "deleteLayerButton"})
        EXPECT_FALSE(find(name)->isEnabled()) << name << " works on the photograph";

    click(find("addLayerButton"), Qt::ControlModifier); // without the menu
    EXPECT_EQ(processor->layers()[1], processor->activeLayer());
    EXPECT_FALSE(find("addLayerButton")->isChecked());
}

TEST_F(LayerListTest, ShowsMasks)
{
    const auto view
        = [&](const char* name) { return row(name).view()->findChild<QWidget*>("maskImageView"); };
    const auto picture
        = [&](const char* name) { return static_cast<KXMaskImageView*>(view(name))->picture(); };
    EXPECT_FALSE(view("a")->isVisible());
    layer("a")->createMaskAndFillWith(1, true);
    EXPECT_TRUE(view("a")->isVisible());
    EXPECT_TRUE(processEventsUntil([&] { return !picture("a").isNull(); }));
    EXPECT_EQ(picture("a").pixelColor(5, 5), QColor(Qt::white));
    const QSize lying = picture("a").size();
    processor->rotateFlip(Turn::Left);
    EXPECT_TRUE(processEventsUntil([&] { return picture("a").size() == lying.transposed(); }));
    HWNCropDescription square;
    square.setCropRect({0, 0, 40, 40});
    processor->setCropDescription(square);
    EXPECT_TRUE(processEventsUntil(
        [&] { return !picture("a").isNull() && picture("a").width() == picture("a").height(); }));

    processor->moveLayer(layer("a"), 3); // rows show other layers now
    EXPECT_TRUE(view("a")->isVisible());
    EXPECT_FALSE(picture("a").isNull()) << "it must not flicker";
    EXPECT_FALSE(view("b")->isVisible());

    EXPECT_TRUE(processEventsUntil([&] { return !KXSheet::attachedSheet(window); })) << "cropped";
    click(view("a"), Qt::ShiftModifier);
    EXPECT_FALSE(layer("a")->maskEnabled());
    EXPECT_TRUE(static_cast<KXMaskImageView*>(view("a"))->isSignShown());
    click(view("a"), Qt::ShiftModifier);
    EXPECT_TRUE(layer("a")->maskEnabled());
    EXPECT_EQ(processor->activeLayer(), layer("b"));
}

TEST_F(LayerListTest, TheBrushButtonDrawsTheMaskOfItsLayer)
{
    const auto button = [&](const char* name) { return row(name).brushButton; };
    EXPECT_TRUE(button("b")->isVisible());
    EXPECT_FALSE(button("a")->isVisible()) << "only under the mouse";
    row("a").viewModel->setMouseOver(true);
    click(button("a"));
    auto* menu = dynamic_cast<KXSuperMenu*>(QApplication::activePopupWidget());
    ASSERT_TRUE(menu);
    menu->choose(menu->itemArray().front());
    const auto edited = [&] {
        QCoreApplication::processEvents();
        return processor->editedLayer() ? processor->editedLayer()->name() : QString();
    };
    ASSERT_TRUE(processEventsUntil([&] { return state->currentMode() == KXModeBrush; }));
    EXPECT_EQ(edited(), "a");
    EXPECT_TRUE(button("a")->isChecked());

    row("c").viewModel->setMouseOver(true);
    QCoreApplication::processEvents();
    click(button("c"));
    EXPECT_EQ(edited(), "c");
    EXPECT_EQ(chosen(), "c");
    EXPECT_FALSE(button("a")->isChecked());
    click(button("c"));
    EXPECT_TRUE(processEventsUntil([&] { return state->currentMode() == KXModeHand; }));

    enter(KXModeBrush);
    EXPECT_EQ(edited(), "c");
    click(row("Photograph").view());
    EXPECT_TRUE(processEventsUntil([&] { return state->currentMode() == KXModeHand; }))
        << "it has no mask";
    EXPECT_EQ(chosen(), "Photograph");
    EXPECT_FALSE(button("Photograph")->isVisible());
}

TEST_F(LayerListTest, ASliderFollowsItsLayer)
{
    layer("a")->setAmount(0.37);
    KXLayerAmountViewController slider(layer("a"));
    slider.view();
    EXPECT_DOUBLE_EQ(slider.sliderView->value(), 37);
    layer("a")->setAmount(0.5);
    EXPECT_DOUBLE_EQ(slider.sliderView->value(), 50);
    EXPECT_DOUBLE_EQ(slider.sliderView->defaultValue(), 37) << "a reset brings it back";
    slider.setLayer(layer("b"));
    slider.sliderView->dragTo(20);
    EXPECT_EQ(layer("b")->amount(), 0.2);
    EXPECT_EQ(layer("a")->amount(), 0.5);
    slider.setLayer(nullptr);
    EXPECT_EQ(slider.sliderView->value(), 0);
}
