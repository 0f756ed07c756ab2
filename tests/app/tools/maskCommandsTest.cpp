#include "tools/masks/maskCommands.h"

#include "../window/WindowTest.h"
#include "KXScriptedDialogs.h"
#include "children.h"
#include "commands/KXKeyEventService.h"
#include "commands/KXUIReaction.h"
#include "commands/KXUIValidator.h"
#include "document/RWCommon.h"
#include "layers/KXMask.h"
#include "looks/KXWorkspaceService.h"
#include "sheets/KXProgress.h"
#include "sliders/KXSSliderView.h"
#include "tools/masks/KXBrushSettings.h"
#include "tools/masks/KXBrushToolSelectionController.h"
#include "tools/masks/maskMenus.h"

#include <QClipboard>

namespace {

// The photograph with its filters, and above it the layers "low" and "high", which is active.
class MaskCommandsTest : public WindowTest {
protected:
    MaskCommandsTest()
    {
        showPicture();
        QGuiApplication::clipboard()->clear();
        processor = document->imageProcessor();
        KXWorkspaceService::resetToDefaultWorkspace(*processor->activeLayer());
        for (KXLayer::Ref* layer : {&low, &high}) {
            KXUIReaction(*document).reactionMark(KXUIIdAddAdjustmentLayer);
            *layer = processor->activeLayer();
        }
        processTurns(); // steps last for a turn of the event loop
    }

    static QVariant on(const KXLayer::Ref& layer) { return QVariant::fromValue(layer); }
    void react(KXUIMark mark, const QVariant& object = {})
    {
        KXUIReaction(*document).reactionMark(mark, object);
        processTurns();
    }
    bool isEnabled(KXUIMark mark, const QVariant& object = {}) const
    {
        return KXUIValidator(*document).enabledMark(mark, object);
    }
    qint64 level() const { return document->historyManager()->currentLevelOfHistory(); }
    QString step() const { return document->historyManager()->undoActionName(); }
    bool isWaiting() const { return KXProgress::isProgressActive(window); }

    // Its mean, from 0 to 100; -1 without a mask.
    static int light(const KXLayer& layer)
    {
        return layer.hasMask()
            ? int(std::lround(cv::mean(layer.mask()->state()->pixels.plane())[0] / 655.35))
            : -1;
    }
    static void setExposure(const KXLayer::Ref& layer, double value)
    {
        RWCommon::effectParameterWithIdentifier("Exposure", "VQRLToneEffect", layer)
            ->setValue(value);
    }

    std::shared_ptr<KXImageProcessor> processor;
    KXLayer::Ref low, high;
};

const QList<KXUIMark> changes{KXUIIdMaskFill, KXUIIdMaskInvert, KXUIIdMaskClear, KXUIIdMaskPaste,
    KXUIIdMaskDelete, KXUIIdMaskCreateLuminosity};

}

TEST_F(MaskCommandsTest, ChangeAMaskInOneStepOrNotAtAll)
{
    constexpr int none = -1;
    const struct {
        KXUIMark mark;
        int before, after; // the same: not offered
        QString step{};
    } cases[] = {
        {KXUIIdMaskFill, none, 100, "Mask: Fill"},
        {KXUIIdMaskFill, 30, 100, "Mask: Fill"},
        {KXUIIdMaskFill, 100, 100},
        {KXUIIdMaskInvert, none, 0, "Mask: Invert"},
        {KXUIIdMaskInvert, 30, 70, "Mask: Invert"},
        {KXUIIdMaskClear, 30, none, "Mask: Clear"},
        {KXUIIdMaskClear, none, none},
        {KXUIIdMaskDelete, 30, none, "Mask: Delete"},
        {KXUIIdMaskDelete, none, none},
        {KXUIIdMaskPaste, 30, 60, "Mask: Paste"},
    };
    low->createMaskAndFillWith(0.6, true);
    react(KXUIIdMaskCopy, on(low));
    for (const auto& [mark, before, after, name] : cases) {
        high->applyMask(nullptr);
        if (before != none)
            high->createMaskAndFillWith(before / 100., true);
        processTurns();
        const qint64 start = level();
        EXPECT_EQ(isEnabled(mark), before != after) << mark << ' ' << before;
        react(mark);
        EXPECT_EQ(light(*high), after) << mark << ' ' << before;
        EXPECT_EQ(level(), start + (before != after)) << mark << ' ' << before;
        if (before == after)
            continue;
        EXPECT_EQ(step(), name);
        document->historyManager()->undo();
        EXPECT_EQ(light(*high), before) << mark;
    }
}

TEST_F(MaskCommandsTest, CopyToAnotherLayerOrFilter)
{
    EXPECT_FALSE(isEnabled(KXUIIdMaskCopy) || isEnabled(KXUIIdMaskPaste));
    high->createMaskAndFillWith(0.3, true);
    react(KXUIIdMaskCopy);
    const KXLayer::Ref filter = processor->initialLayer()->visibleLayers().back();
    for (const KXLayer::Ref& other : {low, filter}) {
        react(KXUIIdMaskPaste, on(other));
        EXPECT_EQ(light(*other), 30);
    }
}

TEST_F(MaskCommandsTest, UndoLeadsBackToAnOpenGradient)
{
    for (const KXUIMark mark : {KXUIIdMaskClear, KXUIIdMaskFill, KXUIIdMaskDelete}) {
        high->mask()->generateGradientWithBlend(0.1, {0.5, 0.5}, 0, false);
        react(mark);
        EXPECT_NE(light(*high), 50) << mark;
        document->historyManager()->undo();
        EXPECT_EQ(light(*high), 50) << mark;
        document->historyManager()->undo();
        EXPECT_EQ(light(*high), -1) << mark;
    }
}

TEST_F(MaskCommandsTest, AFilterComesBackWithTheGradientThatWasDrawn)
{
    for (const KXUIMark mark : {KXUIIdFilterReset, KXUIIdAllFiltersReset, KXUIIdAllFiltersRemove}) {
        const KXLayer::Ref filter = high->visibleLayers().back();
        processor->setEditedLayer(filter);
        filter->mask()->generateGradientWithBlend(0.1, {0.5, 0.5}, 0, false);
        react(mark, on(filter));
        document->historyManager()->undo();
        const KXLayer::Ref restored = high->visibleLayers().back();
        EXPECT_EQ(light(*restored), 50) << mark;
        EXPECT_FALSE(restored->mask()->hasOpenGradient()) << mark;
        document->historyManager()->undo();
    }
}

TEST_F(MaskCommandsTest, RestWhereNoMaskCanBe)
{
    react(KXUIIdMaskFill);
    react(KXUIIdMaskCopy);
    const KXLayer::Ref photograph = processor->initialLayer();
    const KXLayer::Ref gone = low;
    processor->removeLayer(low);
    for (const KXLayer::Ref& layer : {photograph, photograph->developLayer(), gone})
        for (const KXUIMark mark : changes)
            EXPECT_FALSE(isEnabled(mark, on(layer))) << mark << ' ' << layer->name().toStdString();

    EXPECT_TRUE(find("Gradient Mask")->isEnabled());
    processor->setActiveLayer(photograph);
    EXPECT_FALSE(find("Gradient Mask")->isEnabled());
    QStringList news;
    KXObservers observers;
    observers.add(KXDocumentNotification::hasNews, document,
        {KXDocumentNotification::hasNews, [&](const QString& text) { news << text; }});
    for (const int key : {Qt::Key_B, Qt::Key_G, Qt::Key_R})
        press(key);
    EXPECT_EQ(state->currentMode(), KXModeHand);
    EXPECT_EQ(news, QStringList(3, addLayerFirst));
    EXPECT_TRUE(isEnabled(KXUIIdSelectBrush, on(photograph->visibleLayers().back())));
}

TEST_F(MaskCommandsTest, ShowTheMaskThatIsDrawn)
{
    const auto& brush = *state->settings<KXBrushSettings>();
    press(Qt::Key_Slash);
    EXPECT_FALSE(brush.showMask()) << "nobody would see it";
    press(Qt::Key_B);
    ASSERT_TRUE(processEventsUntil([&] { return state->currentMode() == KXModeBrush; }));
    EXPECT_FALSE(isEnabled(KXUIIdMaskShow, on(low)));
    EXPECT_TRUE(isEnabled(KXUIIdMaskShow, on(high)));
    press(Qt::Key_Slash);
    EXPECT_TRUE(brush.showMask());
    EXPECT_EQ(KXUIValidator(*document).titleMark(KXUIIdMaskShow), "Hide Mask");
}

// ---- menus

TEST_F(MaskCommandsTest, AMenuChangesTheValuesOfTheMaskThatIsPainted)
{
    high->createMaskAndFillWith(0.3, true);
    const auto titles = [](const auto& menu) {
        QStringList shown;
        for (KXSuperMenuItem* item : menu->itemArray())
            if (!item->isSeparator())
                shown << item->text();
        return shown;
    };
    QStringList expected{"Fill", "Invert", "Clear", "Copy", "Paste"};
    const KXLayer::Ref filter = high->visibleLayers().back();
    EXPECT_EQ(titles(maskMenuForLayer(document, filter)), expected);
    EXPECT_EQ(titles(maskMenuForLayer(document, high)), expected << "Show Mask");
    enter(KXModeBrush);

    KXAbstractButton button(window);
    button.setCheckable(true);
    button.setChecked(true);
    button.show();
    react(KXUIIdMaskSubbarMenu, QVariant::fromValue<QWidget*>(&button));
    auto* menu = dynamic_cast<KXSuperMenu*>(QApplication::activePopupWidget());
    ASSERT_TRUE(menu);
    EXPECT_EQ(titles(menu),
        expected << "Density"
                 << "Feather");
    const qint64 start = level();
    const auto slider
        = [&](int place) { return childOf<KXSSliderView>(menu->itemArray()[place]->rowView()); };
    const int feather = int(menu->itemArray().size()) - 1;
    slider(feather)->dragTo(20);
    slider(feather)->dragTo(50);
    EXPECT_EQ(high->mask()->feather(), 500);
    EXPECT_EQ(slider(feather)->valueText(), "500");
    EXPECT_EQ(level(), start + 2) << "a step for each drag";
    slider(feather - 1)->dragTo(40);
    EXPECT_EQ(high->mask()->density(), 40);
    EXPECT_EQ(step(), "Mask: Density");
    EXPECT_TRUE(button.isChecked());
    menu->hide();
    processTurns();
    EXPECT_FALSE(button.isChecked());
}

TEST_F(MaskCommandsTest, AMenuChangesTheBrushInUse)
{
    enter(KXModeBrush);
    auto& brush = *state->settings<KXBrushSettings>();
    react(KXUIIdBrushContextMenu, QVariant::fromValue<QWidget*>(window));
    auto* menu = dynamic_cast<KXSuperMenu*>(QApplication::activePopupWidget());
    ASSERT_TRUE(menu);
    const auto items = menu->itemArray();
    childOf<KXSSliderView>(items[1]->rowView())->dragTo(300);
    EXPECT_EQ(brush.brushRadius(), 150);
    KXSuperMenuItem* radius = items[items.size() - 2];
    for (const bool isOn : {true, false, true}) {
        menu->choose(radius);
        EXPECT_EQ(radius->isChecked(), isOn);
        EXPECT_EQ(brush.penAdjustRadius(), isOn);
    }
    EXPECT_TRUE(menu->isVisible());
    menu->hide();
}

TEST_F(MaskCommandsTest, AMenuChoosesHowAMaskIsDrawn)
{
    const auto choose = [&](const KXLayer::Ref& layer, const char* title) {
        const auto menu
            = KXBrushToolSelectionController::selectionControllerWithMainModel(document, layer);
        QStringList checked;
        KXSuperMenuItem* chosen = nullptr;
        for (KXSuperMenuItem* item : menu->itemArray()) {
            const bool isPossible = !item->isSeparator() && item->validate(item);
            if (item->isChecked())
                checked << item->text();
            if (isPossible && item->text() == title)
                chosen = item;
        }
        menu->choose(chosen);
        processTurns();
        return checked.join(' ');
    };
    EXPECT_EQ(choose(low, "Radial Mask"), "");
    EXPECT_EQ(state->currentMode(), KXModeRadial);
    EXPECT_EQ(processor->activeLayer(), low);
    EXPECT_EQ(processor->editedLayer(), low);
    EXPECT_EQ(choose({}, "Brush"), "Radial Mask");
    EXPECT_EQ(state->currentMode(), KXModeBrush);
    EXPECT_EQ(processor->editedLayer(), low);

    const KXLayer::Ref filter = high->visibleLayers().back();
    choose(filter, "Gradient Mask");
    EXPECT_EQ(processor->editedLayer(), filter);
}

// ---- the light of the picture

TEST_F(MaskCommandsTest, TakeTheLightOfWhatLiesUpToALayer)
{
    const auto lightFor = [&](const KXLayer::Ref& layer) {
        const qint64 start = level();
        react(KXUIIdMaskCreateLuminosity, on(layer));
        EXPECT_TRUE(processEventsUntil([&] { return layer->hasMask() && !isWaiting(); }));
        EXPECT_EQ(level(), start + 1);
        EXPECT_EQ(step(), "Luminosity Mask: Created");
        EXPECT_EQ(layer->mask()->state()->pixels.size(), QSize(60, 40)) << "all of the photograph";
        const int result = light(*layer);
        document->historyManager()->undo();
        return result;
    };
    auto crop = HWNCropDescription::descriptionForImageSize({60, 40});
    crop.setCropRect({10, 10, 20, 20});
    processor->setCropDescription(crop);
    const int photograph = lightFor(low);
    setExposure(low, -50);
    const KXLayer::Ref first = low->visibleLayers().front(), last = low->visibleLayers().back();
    EXPECT_NE(first, last);
    const int darkened = lightFor(low);
    EXPECT_LT(darkened, photograph - 5);
    EXPECT_EQ(lightFor(high), darkened);
    setExposure(high, 50);
    EXPECT_EQ(lightFor(low), darkened) << "what lies above doesn't count";
    EXPECT_GT(lightFor(high), darkened + 5);
    EXPECT_EQ(lightFor(last), darkened);
}

namespace {

class FailingPicture : public KXImageProcessor {
public:
    bool fails = false;

    void render(RenderRequest request, RenderQueue::Receiver receiver) override
    {
        if (fails)
            callLater(0, [receiver] { receiver({.reason = "There is no memory left."}); });
        else
            KXImageProcessor::render(std::move(request), std::move(receiver));
    }
};

}

TEST_F(MaskCommandsTest, FreeTheWindowWhateverHappensToTheLight)
{
    KXScriptedDialogs& dialogs = KXScriptedDialogs::install();
    const auto begin = [&] {
        KXUIReaction(*document).reactionMark(KXUIIdMaskCreateLuminosity);
        EXPECT_TRUE(isWaiting());
    };
    const auto end = [&] { return processEventsUntil([&] { return !isWaiting(); }); };
    begin();
    processor->removeLayer(high);
    EXPECT_TRUE(end()) << "its layer has gone";
    EXPECT_TRUE(dialogs.alerts.empty());

    const QTemporaryDir folder;
    QImage(60, 40, QImage::Format_RGB32).save(folder.filePath("photograph.png"));
    const auto failing = loadedPicture<FailingPicture>(
        QList<QUrl>{QUrl::fromLocalFile(folder.filePath("photograph.png"))});
    document->setImageProcessor(failing);
    failing->setActiveLayer(failing->createLayer());
    failing->fails = true;
    dialogs.alertAnswers = {{}};
    begin();
    EXPECT_TRUE(end()) << "it can't be rendered";
    ASSERT_EQ(dialogs.alerts.size(), 1);
    EXPECT_EQ(dialogs.alerts.front().informativeText, "There is no memory left.");

    document->setImageProcessor(processor);
    processor->setActiveLayer(low);
    begin();
    controller.closeAllDocuments();
    processor.reset();
    document.reset();
    EXPECT_TRUE(end()) << "its document was closed";
}
