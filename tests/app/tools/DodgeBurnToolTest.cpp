#include "../opening/OpeningTest.h"

#include "canvas/KXImageView.h"
#include "commands/KXUIReaction.h"
#include "dragging.h"
#include "filters/KXFiltersExpansionService.h"
#include "layers/KXIPEffectsProvider.h"
#include "layers/KXMask.h"
#include "looks/KXWorkspaceService.h"
#include "processor/KXPresetHelpers.h"
#include "tools/dodgeburn/KXDodgeBurnSettings.h"

#include <QKeyEvent>

namespace {

// A photograph in the window, with the filter open in the list.
class DodgeBurnToolTest : public OpeningTest {
protected:
    DodgeBurnToolTest()
    {
        KXFiltersExpansionService::setExpanded(true, "DodgeBurnAdjustmentLayer");
        open({photograph("photograph.jpg")});
        EXPECT_TRUE(processEventsUntil([&] { return operationButton() != nullptr; }));
        photographBefore = picture();
        operationButton()->click();
        EXPECT_TRUE(processEventsUntil([&] { return mode() == KXModeDodgeBurn; }));
    }

    QAbstractButton* button(const char* name) const
    {
        return window()->findChild<QAbstractButton*>(name);
    }
    QAbstractButton* operationButton() const // other filters have one, too
    {
        const auto buttons = window()->findChildren<QAbstractButton*>("operationButton");
        const auto found
            = std::ranges::find(buttons, QString("Paint Light and Shade"), &QAbstractButton::text);
        return found == buttons.end() ? nullptr : *found;
    }
    KXDodgeBurnSettings& brushes() const
    {
        return *document()->appState()->effectSettings<KXDodgeBurnSettings>();
    }
    void paint()
    {
        auto& canvas = *window()->findChild<QWidget*>("imageView");
        const QPoint middle = canvas.rect().center();
        dragMouse(canvas, middle, middle + QPoint(20, 0));
        QCoreApplication::processEvents(); // what was registered owns the changes of one turn
    }
    void react(KXUIMark mark) { KXUIReaction(*document()).reactionMark(mark); }
    QString lastStep() const { return document()->historyManager()->undoActionName(); }

    double lightOfMiddle() const { return cv::mean(picture()(middleOfPicture())).val[1]; }
    double changeOfPicture() const // in steps of 16 bits
    {
        return cv::norm(picture(), photographBefore, cv::NORM_INF);
    }
    static cv::Rect middleOfPicture(int side = 4)
    {
        return {150 - side / 2, 100 - side / 2, side, side};
    }

    cv::Mat photographBefore;
};

} // namespace

TEST_F(DodgeBurnToolTest, PaintsLightAndShadeInSteps)
{
    const KXLayer::Ref layer = document()->imageProcessor()->activeLayer();
    const auto before = layer->snapshot();
    const double light = lightOfMiddle();
    const qint64 steps = document()->historyManager()->currentLevelOfHistory();
    paint();
    EXPECT_EQ(lastStep(), "Dodge & Burn: Brush Lighten");
    EXPECT_EQ(document()->historyManager()->currentLevelOfHistory(), steps + 1);
    EXPECT_GT(lightOfMiddle(), light + 1000);

    react(KXUIIdUndo);
    EXPECT_EQ(*layer->snapshot(), *before);
    react(KXUIIdDodgeBurnLightenDarken);
    brushes().layer->parent()->setEnabled(false);
    paint();
    EXPECT_EQ(lastStep(), "Dodge & Burn: Brush Darken");
    EXPECT_LT(lightOfMiddle(), light - 1000);
    EXPECT_EQ(mode(), KXModeDodgeBurn) << "undo leaves it open";
}

TEST_F(DodgeBurnToolTest, GoesOnAfterAKeyInTheMiddleOfAStroke)
{
    const KXLayer::Ref layer = document()->imageProcessor()->activeLayer();
    const auto before = layer->snapshot();
    const double light = lightOfMiddle();
    auto& canvas = dynamic_cast<KXImageView&>(*window()->findChild<QWidget*>("imageView"));
    const QPoint middle = canvas.rect().center();
    const QPoint beside(int(canvas.frameForImageVisiblePart().left()) - 30, middle.y());
    const auto strokeWith = [&](KXUIMark key) {
        QTest::mousePress(&canvas, Qt::LeftButton, {}, beside);
        QCoreApplication::processEvents();
        react(key);
        moveMouse(canvas, middle);
        QTest::mouseRelease(&canvas, Qt::LeftButton, {}, middle);
        QCoreApplication::processEvents();
    };

    strokeWith(KXUIIdUndo);
    EXPECT_EQ(*layer->snapshot(), *before) << "what was taken back stays away";
    EXPECT_TRUE(operationButton()->isChecked());
    strokeWith(KXUIIdDodgeBurnLightenDarken);
    EXPECT_EQ(lastStep(), "Dodge & Burn: Brush Darken");
    EXPECT_LT(lightOfMiddle(), light - 1000) << "as the pointer says";
    strokeWith(KXUIIdResetReaction);
    EXPECT_EQ(lastStep(), "Dodge & Burn: Reset");
    EXPECT_EQ(changeOfPicture(), 0);
}

TEST_F(DodgeBurnToolTest, GivesThePhotographBack)
{
    brushes().setState(KXDodgeBurnSettings::Erase);
    paint();
    EXPECT_FALSE(document()->historyManager()->canUndo()) << "there is nothing to erase";

    brushes().setState(KXDodgeBurnSettings::Dodge);
    paint();
    const KXLayer::Ref light = brushes().layer.lock();
    light->setAmount(0);
    EXPECT_EQ(changeOfPicture(), 0);
    light->setAmount(1);

    brushes().setState(KXDodgeBurnSettings::Erase);
    brushes().setSoftness(0);
    brushes().setBrushRadius(100);
    paint();
    EXPECT_LE(changeOfPicture(), 1);

    const qint64 steps = document()->historyManager()->currentLevelOfHistory();
    button("resetButton")->click();
    EXPECT_EQ(changeOfPicture(), 0);
    EXPECT_EQ(document()->historyManager()->currentLevelOfHistory(), steps + 1);
    EXPECT_EQ(mode(), KXModeDodgeBurn);
    brushes().setState(KXDodgeBurnSettings::Dodge);
    paint();
    EXPECT_GT(changeOfPicture(), 1000) << "the next stroke begins anew";

    const KXLayer::Ref filter = light->parent();
    filter->resetAll();
    light->setAmount(0.2);
    EXPECT_TRUE(filter->canReset());
    filter->resetAll();
    EXPECT_EQ(light->amount(), 1) << "else the next strokes would hardly show";
}

TEST_F(DodgeBurnToolTest, EndsWithItsFilter)
{
    const auto picture = document()->imageProcessor();
    const auto layer = picture->activeLayer();
    const auto filterInUse = [this] { return brushes().layer->parent(); };
    const struct {
        const char* what;
        std::function<void()> change;
    } cases[] = {
        {"another workspace",
            [&] { layer->setWorkspace(KXWorkspaceService::loadWorkspaceWithIdentifier("empty")); }},
        {"removed", [&] { layer->removeLayer(filterInUse()); }},
        {"another layer", [&] { picture->setActiveLayer(picture->createLayer()); }},
    };
    for (const auto& [what, change] : cases) {
        SCOPED_TRACE(what);
        paint();
        change();
        EXPECT_TRUE(processEventsUntil([&] { return mode() == KXModeHand; }));
        react(KXUIIdUndo);
        picture->setActiveLayer(layer);
        EXPECT_TRUE(processEventsUntil(
            [&] { return operationButton() && operationButton()->isVisible(); }));
        operationButton()->click();
        ASSERT_TRUE(processEventsUntil([&] { return mode() == KXModeDodgeBurn; }));
    }
}

TEST_F(DodgeBurnToolTest, EndsWithItsPhotograph)
{
    auto& canvas = *window()->findChild<QWidget*>("imageView");
    const QPoint middle = canvas.rect().center();
    QTest::mousePress(&canvas, Qt::LeftButton, {}, middle);
    document()->resetChanges();
    open({photograph("next.jpg")});
    QTest::mouseRelease(&canvas, Qt::LeftButton, {}, middle);
    EXPECT_FALSE(document()->historyManager()->canUndo());

    EXPECT_TRUE(processEventsUntil([&] { return operationButton()->isVisible(); }));
    EXPECT_FALSE(operationButton()->isChecked());
    operationButton()->click();
    EXPECT_TRUE(processEventsUntil([&] { return mode() == KXModeDodgeBurn; }));
    paint();
    EXPECT_EQ(lastStep(), "Dodge & Burn: Brush Lighten");
}
