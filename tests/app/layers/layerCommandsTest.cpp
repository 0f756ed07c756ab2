#include "../opening/OpeningTest.h"
#include "commands/KXUIReaction.h"
#include "commands/KXUIValidator.h"
#include "defaults/KXUserDefaults.h"
#include "document/RWCommon.h"
#include "layers/KXLayerMenuController.h"
#include "layers/KXMask.h"
#include "layers/LayerSelection.h"
#include "looks/KXWorkspaceService.h"

#include <QTest>

namespace {

// A picture merged from three exposures.
class LayersTest : public OpeningTest {
protected:
    LayersTest()
    {
        open({photograph("dark.jpg", -2), photograph("middle.jpg"), photograph("light.jpg", 2)});
        processor = document()->imageProcessor();
        history = document()->pictureHistory();
        photo = processor->initialLayer();
    }

    void react(KXUIMark mark, const QVariant& object = {})
    {
        KXUIReaction(*document()).reactionMark(mark, object);
        EXPECT_TRUE(processEventsUntil([this] { return isUsable(); }));
        processTurns(); // steps last for a turn of the event loop
    }
    bool isEnabled(KXUIMark mark) const { return KXUIValidator(*document()).enabledMark(mark); }

    // Adjustments above the photograph, the topmost is active.
    void addLayers(int count)
    {
        for (int index = 0; index < count; ++index)
            react(KXUIIdAddAdjustmentLayer);
    }
    void select(const std::set<int>& places) // the last is active
    {
        auto& selection = *document()->appState()->settings<LayerSelection>();
        selection.clear();
        for (const int place : places)
            if (place != *places.rbegin())
                selection.click(place, *places.rbegin(), Qt::ControlModifier);
    }

    cv::Mat picture()
    {
        cv::Mat pixels;
        processor->render({}, [&](const RenderAnswer& answer) { pixels = answer.image->pixels(); });
        EXPECT_TRUE(processEventsUntil([&] { return !pixels.empty(); }));
        return pixels.clone();
    }

    static QStringList enabledTitles(const KXLayerMenuController::Menu& menu)
    {
        QStringList titles;
        for (KXSuperMenuItem* item : menu->itemArray())
            if (!item->isSeparator() && item->validate(item))
                titles << item->text();
        return titles;
    }
    static KXSuperMenuItem* item(const KXLayerMenuController::Menu& menu, const QString& title)
    {
        for (KXSuperMenuItem* found : menu->itemArray())
            if (found->text() == title)
                return found;
        throw std::runtime_error("no item " + title.toStdString());
    }

    std::shared_ptr<KXImageProcessor> processor;
    std::shared_ptr<KXHistoryManager> history;
    KXLayer::Ref photo;
};

}

TEST_F(LayersTest, ANewLayerIsOneStepAboveTheActiveOne)
{
    addLayers(2);
    const cv::Mat before = picture();
    const KXLayer::Ref below = processor->layers()[1];
    const QVariantMap exposure{{"name", "Dark"}, {"url", document()->bracketURLs().front()}};
    const struct {
        KXUIMark mark;
        QVariant object{};
        QString name, step;
    } cases[] = {
        {KXUIIdAddAdjustmentLayer, {}, "Layer 3", "New Adjustment Layer"},
        {KXUIIdAddImageLayer, {}, "clouds.tif", "New Image Layer: clouds.tif"},
        {KXUIIdAddOriginalImageLayer, {}, document()->originalImageName(),
            "New Original Image Layer"},
        {KXUIIdAddBracketItemImageLayer, exposure, "Dark", "New Image Layer: Dark"},
    };
    for (const auto& [mark, object, name, step] : cases) {
        processor->setActiveLayer(below);
        processor->setEditedLayer(below);
        const qint64 level = history->currentLevelOfHistory();
        if (mark == KXUIIdAddImageLayer)
            dialogs.panelAnswers = {{photograph("clouds.tif", 0, {80, 90})}};
        react(mark, object);
        ASSERT_TRUE(processEventsUntil([&] { return processor->layers().size() == 4; })) << mark;
        EXPECT_TRUE(processEventsUntil([&] { return isUsable(); }));
        const KXLayer::Ref added = processor->activeLayer();
        EXPECT_EQ(added, processor->layers()[2]) << mark;
        EXPECT_EQ(processor->editedLayer(), added) << "a mask tool draws where filters change";
        EXPECT_EQ(added->name(), name);
        EXPECT_EQ(added->workspaceIdentifier(), photo->workspaceIdentifier()) << mark;
        EXPECT_EQ(history->currentLevelOfHistory(), level + 1) << mark;
        EXPECT_EQ(history->undoActionName(), step);
        if (mark == KXUIIdAddAdjustmentLayer) {
            EXPECT_LT(cv::norm(picture(), before, cv::NORM_INF), 1e-6) << "its filters rest";
        }
        history->undo();
        EXPECT_EQ(processor->layers().size(), 3) << mark;
    }
}

TEST_F(LayersTest, LooksForPicturesBesideThePhotographThenWhereTheLastOneWas)
{
    KXUserDefaults::standardUserDefaults().setObject({}, "KXCustomTextureDirURL");
    ASSERT_TRUE(QDir(folder.path()).mkdir("skies"));
    const QString sky = photograph("skies/sky.tif", 0, {80, 90});
    for (const QString& expected : {folder.path(), folder.filePath("skies")}) {
        const size_t layers = processor->layers().size();
        dialogs.panelAnswers = {{sky}};
        KXUIReaction(*document()).reactionMark(KXUIIdAddImageLayer);
        EXPECT_EQ(dialogs.panels.back()->directory, expected);
        ASSERT_TRUE(processEventsUntil([&] { return processor->layers().size() > layers; }));
        EXPECT_TRUE(processEventsUntil([&] { return isUsable(); }));
    }
}

TEST_F(LayersTest, ABadFileLeavesNoTrace)
{
    QFile broken(folder.filePath("broken.jpg"));
    ASSERT_TRUE(broken.open(QFile::WriteOnly));
    broken.write("no picture");
    broken.close();
    const std::pair<QString, QString> cases[] = {
        {broken.fileName(), "The file \"broken.jpg\" could not be opened."},
        {photograph("small.tif", 0, {80, 49}), "Incorrect image size"},
    };
    const qint64 levels = history->levelsOfHistory();
    for (const auto& [path, message] : cases) {
        dialogs.panelAnswers = {{path}};
        dialogs.alertAnswers = {{}};
        dialogs.alerts.clear();
        react(KXUIIdAddImageLayer);
        ASSERT_TRUE(processEventsUntil([&] { return !dialogs.alerts.empty() && isUsable(); }));
        EXPECT_EQ(dialogs.alerts.front().messageText, message);
        EXPECT_EQ(processor->layers().size(), 1);
        EXPECT_EQ(history->levelsOfHistory(), levels) << "nor can Redo bring it";
    }
}

TEST_F(LayersTest, DeletesWhatIsChosenButForThePhotograph)
{
    const struct {
        std::set<int> selected;
        size_t left;
        QString step;
    } cases[] = {
        {{}, 3, "Remove Layer"},
        {{1, 3}, 2, "Layers Deleted"},
        {{0, 1, 2, 3}, 1, "Layers Deleted"},
        {{0, 3}, 3, "Remove Layer"},
    };
    addLayers(3);
    for (const auto& [selected, left, step] : cases) {
        select(selected);
        const qint64 level = history->currentLevelOfHistory();
        react(KXUIIdLayerDelete);
        EXPECT_EQ(processor->layers().size(), left);
        EXPECT_EQ(processor->initialLayer(), photo);
        EXPECT_EQ(history->currentLevelOfHistory(), level + 1);
        EXPECT_EQ(history->undoActionName(), step);
        history->undo();
        processor->setActiveLayer(processor->layers().back());
    }
    select({});
    processor->setActiveLayer(photo);
    for (const KXUIMark mark : {KXUIIdLayerDelete, KXUIIdLayerDisable, KXUIIdLayerRasterize,
             KXUIIdLayerDuplicate, KXUIIdLayerRename})
        EXPECT_FALSE(isEnabled(mark)) << mark;
}

TEST_F(LayersTest, MergesWhatIsOffered)
{
    const struct {
        const char* what;
        KXUIMark mark;
        std::set<int> selected;
        int active;
        int hidden; // 0: none
        size_t left; // 0: not offered
    } cases[] = {
        {"all", KXUIIdLayersMergeAll, {}, 1, 0, 1},
        {"all chosen ones", KXUIIdLayersMergeAll, {1, 2}, 2, 0, 3},
        {"up to the active one", KXUIIdLayersMergeVisible, {}, 2, 0, 2},
        {"the photograph alone", KXUIIdLayersMergeVisible, {}, 0, 0, 0},
        {"only one is shown", KXUIIdLayersMergeVisible, {}, 1, 1, 0},
        {"one of those chosen is hidden", KXUIIdLayersMergeVisible, {1, 2, 3}, 3, 2, 3},
        {"a new one", KXUIIdLayersCreateStampedLayer, {}, 0, 0, 5},
        {"one into pixels", KXUIIdLayerRasterize, {1, 2}, 2, 0, 4},
    };
    addLayers(3);
    for (int place : {1, 2, 3})
        RWCommon::effectParameterWithIdentifier(
            "Exposure", "VQRLToneEffect", processor->layers()[place])
            ->setValue(place * 5);
    for (const auto& [what, mark, selected, active, hidden, left] : cases) {
        const qint64 level = history->currentLevelOfHistory();
        if (hidden)
            react(KXUIIdLayerDisable, QVariant::fromValue(processor->layers()[hidden]));
        processor->setActiveLayer(processor->layers()[active]);
        processor->setEditedLayer(processor->layers()[1]);
        select(selected);
        EXPECT_EQ(isEnabled(mark), left > 0) << what;
        const cv::Mat before = picture();
        const qint64 steps = history->currentLevelOfHistory();
        react(mark);
        EXPECT_EQ(processor->layers().size(), left ? left : 4) << what;
        EXPECT_EQ(history->currentLevelOfHistory(), steps + (left > 0)) << what;
        const KXLayer::Ref merged = processor->activeLayer();
        EXPECT_NE(merged->workspaceIdentifier(), "") << what;
        if (left) {
            const bool hasMask = merged != processor->initialLayer();
            EXPECT_EQ(processor->editedLayer(), hasMask ? merged : nullptr) << what;
        }
        EXPECT_LT(cv::norm(picture(), before, cv::NORM_INF), 1 / 255.) << what;
        history->setCurrentLevelOfHistory(level);
    }
}

TEST_F(LayersTest, AFailedMergeSaysWhyAndFreesTheWindow)
{
    addLayers(1);
    dialogs.alertAnswers = {{}};
    KXUIReaction(*document()).reactionMark(KXUIIdLayersMergeAll);
    EXPECT_FALSE(isUsable());
    processor->activeLayer()->setAmount(0.5); // by another program, say
    EXPECT_TRUE(processEventsUntil([&] { return isUsable(); }));
    ASSERT_EQ(dialogs.alerts.size(), 1);
    EXPECT_FALSE(dialogs.alerts.front().informativeText.isEmpty());
    EXPECT_EQ(processor->layers().size(), 2);
}

TEST_F(LayersTest, AGradientThatIsStillDrawnStaysWithItsLayer)
{
    for (const KXUIMark mark : {KXUIIdLayerDuplicate, KXUIIdLayerDelete, KXUIIdLayersMergeAll}) {
        addLayers(1);
        const auto place = processor->layers().size() - 1;
        processor->setEditedLayer(processor->activeLayer());
        processor->editedLayer()->mask()->generateGradientWithBlend(0.1, {0.5, 0.5}, 0, false);
        react(mark);
        EXPECT_FALSE(processor->activeLayer()->mask()->hasOpenGradient()) << mark;
        history->undo();
        EXPECT_TRUE(processor->layers()[place]->hasMask()) << mark;
        EXPECT_FALSE(processor->layers()[place]->mask()->hasOpenGradient()) << mark;
        history->undo();
        EXPECT_FALSE(processor->layers()[place]->hasMask()) << mark;
    }
}

TEST_F(LayersTest, AMenuWorksOnTheLayerThatItWasMadeFor)
{
    addLayers(2);
    const KXLayer::Ref layer = processor->layers()[1];
    layer->setBlendMode(*KXBlendMode::blendModeInstances()[2]);
    processTurns();
    const auto menu = KXLayerMenuController::contextMenuForLayers(document(), {layer});
    EXPECT_EQ(enabledTitles(menu),
        QStringList(
            {"Hide Layer", "Delete Layer", "Duplicate Layer", "Rename Layer…", "Blend", "Mask"}))
        << "it has no pixels to make and no picture to map";

    const qint64 level = history->currentLevelOfHistory();
    auto* blend = dynamic_cast<KXSuperMenu*>(item(menu, "Blend")->menu());
    blend->show(window());
    QStringList checked;
    for (KXSuperMenuItem* mode : blend->itemArray())
        if (mode->isChecked())
            checked << mode->text();
    EXPECT_EQ(checked, QStringList("Multiply"));
    blend->choose(blend->itemArray()[0]);
    processTurns();
    EXPECT_EQ(layer->blendMode(), KXBlendMode());
    EXPECT_EQ(history->currentLevelOfHistory(), level + 1);

    menu->choose(item(menu, "Hide Layer"));
    EXPECT_FALSE(layer->isEnabled());
    EXPECT_EQ(enabledTitles(menu).front(), "Show Layer");
    menu->choose(item(menu, "Delete Layer"));
    EXPECT_EQ(processor->layers().size(), 2);
    EXPECT_FALSE(layer->owner());
    EXPECT_EQ(enabledTitles(menu), QStringList()) << "the layer has gone";

    EXPECT_EQ(enabledTitles(KXLayerMenuController::contextMenuForLayers(document(), {photo})),
        QStringList());
    EXPECT_EQ(enabledTitles(KXLayerMenuController::contextMenuForLayers(
                  document(), {photo, processor->layers()[1]})),
        QStringList({"Merge All Layers", "Merge All Visible Layers", "Delete Layers"}));
}

TEST_F(LayersTest, TheMenuOfTheActiveLayerHasItsFiltersToo)
{
    RWCommon::effectParameterWithIdentifier("Exposure", "VQRLToneEffect", photo)->setValue(20);
    const auto menu = KXLayerMenuController::layersMenu(document());
    KXSuperMenuItem* current = item(menu, "Current Layer");
    EXPECT_TRUE(current->validate(current));
    const auto commands = std::static_pointer_cast<KXSuperMenu>(
        dynamic_cast<KXSuperMenu*>(current->menu())->shared_from_this());
    EXPECT_EQ(enabledTitles(commands),
        QStringList({"Reset All Filters", "Delete All Filters", "Save Filters as Look..."}))
        << "the photograph itself stays as it is";
}

TEST_F(LayersTest, OffersTheExposuresByTheirLight)
{
    const auto menu = KXLayerMenuController::addLayerContextMenu(document());
    KXSuperMenuItem* exposures = item(menu, "Add New HDR Bracket Layer");
    EXPECT_TRUE(exposures->validate(exposures));
    const auto frames = exposures->menu()->actions();
    ASSERT_EQ(frames.size(), 3);
    EXPECT_TRUE(frames[0]->text().startsWith("HDR Frame 0 (EV -"));
    EXPECT_EQ(frames[1]->text(), "HDR Frame 1 (EV 0.0)");
    EXPECT_TRUE(frames[2]->text().startsWith("HDR Frame 2 (EV +"));
}
