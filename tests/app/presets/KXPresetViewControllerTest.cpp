#include "presets/KXPresetViewController.h"

#include "../window/WindowTest.h"
#include "KXScriptedDialogs.h"
#include "commands/notifications.h"
#include "layers/KXIPEffectsProvider.h"
#include "looks/KXPresetConstants.h"
#include "looks/KXWorkspaceService.h"
#include "presets/KXPresetCellController.h"
#include "presets/KXPresetCreationWindow.h"
#include "processor/KXPresetHelpers.h"

#include <QDir>
#include <QScrollBar>

namespace {

// The window with a small picture and the looks below it.
class LooksTest : public WindowTest {
protected:
    LooksTest()
    {
        QDir(QFileInfo(KXPresetGroup::userFolder()).path()).removeRecursively();
        for (const auto& preset : KXPresetService::allPresets())
            preset->setAmount(1); // looks keep it until the program ends
        window->resize(1400, 800); // room for five looks
        showPicture();
        list("Basic");
        EXPECT_TRUE(processEventsUntil([this] { return tiles().size() > 4; }));
    }

    std::shared_ptr<KXLayer> layer() const { return document->imageProcessor()->activeLayer(); }
    qint64 steps() const { return document->historyManager()->levelsOfHistory(); }

    KXSCollectionView& grid() const
    {
        return *dynamic_cast<KXSCollectionView*>(find<QWidget>("presetsView"));
    }
    KXPresetCellController* tile(const QString& name) const // null when it doesn't show
    {
        for (const int index : grid().visibleIndexes())
            if (auto* cell = dynamic_cast<KXPresetCellController*>(grid().cellAtIndex(index));
                cell->preset()->name() == name)
                return cell;
        return nullptr;
    }
    QStringList tiles() const
    {
        QStringList names;
        for (const int index : grid().visibleIndexes())
            names << dynamic_cast<KXPresetCellController*>(grid().cellAtIndex(index))
                         ->preset()
                         ->name();
        return names;
    }
    QString marked() const // the tiles with a frame, and their amount
    {
        QStringList names;
        for (const QString& name : tiles())
            if (const auto* cell = tile(name); cell->isSelected())
                names << name + ' '
                        + dynamic_cast<KXSSliderView*>(cell->findChild<QWidget*>("sliderView"))
                              ->valueText();
        return names.join(", ");
    }

    void list(const char* group)
    {
        postNotificationName(KXKeySelectPresetGroupByIDNotification, state, QString(group));
        QCoreApplication::processEvents();
    }
    void click(const QString& name) { QTest::mouseClick(tile(name), Qt::LeftButton, {}, {80, 60}); }
    void save(const QString& name)
    {
        EXPECT_TRUE(KXPresetHelpers::createPresetWithName(name, layer()));
        QCoreApplication::processEvents();
    }
    static KXPresetCreationWindow* sheet()
    {
        for (QWidget* shown : QApplication::topLevelWidgets())
            if (auto* sheet = dynamic_cast<KXPresetCreationWindow*>(shown);
                sheet && sheet->isVisible())
                return sheet;
        return nullptr;
    }
    void choose(const QString& look, const QString& title) // in its menu
    {
        const auto menu = tile(look)->makeContextMenu();
        for (KXSuperMenuItem* item : menu->itemArray())
            if (item->text() == title)
                menu->choose(item);
        processTurns();
    }
};

}

TEST_F(LooksTest, AClickIsOneStepAndUndoMarksWhatWasThere)
{
    const qint64 before = steps();
    click("Natural");
    EXPECT_EQ(marked(), "Natural 100");
    EXPECT_EQ(steps(), before + 1);
    click("Natural");
    EXPECT_EQ(steps(), before + 1);

    auto* slider = dynamic_cast<KXSSliderView*>(tile("Natural")->findChild<QWidget*>("sliderView"));
    slider->dragTo(40);
    EXPECT_EQ(layer()->effectsAmount(), 0.4);
    EXPECT_EQ(steps(), before + 2);
    press(Qt::Key_Right);
    EXPECT_EQ(marked(), "Bright 100");
    press(Qt::Key_Left);
    EXPECT_EQ(marked(), "Natural 40") << "each look keeps its amount";
    EXPECT_EQ(steps(), before + 4);

    const auto history = document->historyManager();
    tile("Natural")->findChild<QWidget*>("sliderView")->setFocus();
    for (const char* expected : {"Bright 100", "Natural 40", "Natural 100", ""}) {
        history->undo();
        EXPECT_EQ(marked(), expected);
        EXPECT_TRUE(grid().hasFocus()) << "its slider has gone";
    }
    history->redo();
    EXPECT_EQ(marked(), "Natural 100");
    EXPECT_EQ(layer()->effectsAmount(), 1);

    layer()->resetAdjustmentLayers();
    EXPECT_EQ(marked(), "");
    history->undo();
    EXPECT_EQ(marked(), "Natural 100");
}

TEST_F(LooksTest, FollowsTheLayerAndTheNextPicture)
{
    click("Bright");
    find<>("createOverlayPresetButton")->click();
    EXPECT_EQ(document->imageProcessor()->layers().size(), 2);
    EXPECT_EQ(marked(), "");
    EXPECT_FALSE(find<>("createOverlayPresetButton")->isEnabled()) << "it has no first look yet";
    list("Landscape");
    click("Autumn");
    document->imageProcessor()->setActiveLayer(document->imageProcessor()->initialLayer());
    EXPECT_EQ(marked(), "Bright 100") << "with its group";

    const auto next = loadedPicture({60, 40});
    next->setHistoryManager(document->historyManager());
    document->setImageProcessor(next);
    EXPECT_EQ(marked(), "");
    click("Bright");
    EXPECT_EQ(marked(), "Bright 100");
}

TEST_F(LooksTest, TakesASecondLookOnceTheToolHasEnded)
{
    click("Bright");
    enter(KXModeCrop);
    list("Landscape"); // shown anew while no layer can be added
    EXPECT_FALSE(find<>("createOverlayPresetButton")->isEnabled());
    enter(KXModeHand);
    EXPECT_TRUE(find<>("createOverlayPresetButton")->isEnabled());
}

TEST_F(LooksTest, OnlyFiltersMakeALook)
{
    const auto picture = document->imageProcessor();
    const auto canSave = [&] { return find<>("saveButton")->isEnabled(); };
    const auto photograph = layer();
    ASSERT_TRUE(photograph->developLayer());
    photograph->setWorkspace(KXWorkspaceService::loadEmptyWorkspace());
    EXPECT_FALSE(canSave());
    picture->setActiveLayer(picture->createLayer());
    EXPECT_FALSE(canSave());
    layer()->addLayer(picture->effectsProvider()->makeAdjustmentLayerWithIdentifier(
        "GlowAdjustmentLayer", layer()));
    EXPECT_TRUE(canSave());
    picture->setActiveLayer(photograph); // with as many rows
    EXPECT_FALSE(canSave());
}

TEST_F(LooksTest, KeepsSettingsAsALook)
{
    click("Bright");
    layer()->setEffectsAmount(0.7);
    const qint64 before = steps();
    state->createNewPreset();
    ASSERT_TRUE(sheet());
    const struct {
        const char *name, *reason;
    } refused[] = {
        {"B/W", "A name can't contain “/”, begin with a point or be too long"},
        {"  Mine ", ""},
    };
    for (const auto& [name, reason] : refused) {
        sheet()->nameTextField->setText(name);
        sheet()->okButton->click();
        EXPECT_EQ(sheet() ? sheet()->errorLabel->text() : QString(), reason) << name;
    }
    QCoreApplication::processEvents();
    EXPECT_EQ(tiles(), QStringList("Mine"));
    EXPECT_EQ(marked(), "Mine 70");
    EXPECT_EQ(steps(), before);

    state->createNewPreset();
    sheet()->nameTextField->setText("   ");
    EXPECT_FALSE(sheet()->okButton->isEnabled());
    sheet()->nameTextField->setText("Mine");
    sheet()->okButton->click();
    EXPECT_EQ(sheet()->errorLabel->text(), "This name is already taken");
    sheet()->reject();
    EXPECT_TRUE(KXPresetHelpers::createPresetWithName("Other", layer()));
    QCoreApplication::processEvents();
    EXPECT_EQ(tiles(), QStringList({"Mine", "Other"}));
}

TEST_F(LooksTest, ChangesALookOfTheUserOrSaysWhyNot)
{
    auto& dialogs = KXScriptedDialogs::install();
    click("Bright");
    save("Mine");
    choose("Mine", "Rename...");
    sheet()->nameTextField->setText("Sunny");
    sheet()->okButton->click();
    QCoreApplication::processEvents();
    EXPECT_EQ(marked(), "Sunny 100");

    const auto look = tile("Sunny")->preset();
    const QTemporaryDir folder;
    const QString copy = folder.filePath("copy.lyrpreset");
    EXPECT_TRUE(QFile(copy).open(QIODevice::WriteOnly));
    dialogs.panelAnswers = {{copy}, {"/no/folder/copy.lyrpreset"}};
    choose("Sunny", "Export...");
    EXPECT_EQ(QFileInfo(copy).size(), QFileInfo(look->path()).size()) << "replaced";
    dialogs.alertAnswers = {{}};
    choose("Sunny", "Export...");
    EXPECT_EQ(dialogs.alerts.back().messageText, "The look could not be exported.");

    const QVariantMap settings = look->layersInfo();
    layer()->resetAdjustmentLayers();
    dialogs.alertAnswers = {{.button = 0}};
    choose("Sunny", "Update with Current Settings");
    EXPECT_NE(look->layersInfo(), settings);

    const QVariantMap updated = look->layersInfo();
    QFile::remove(look->path()); // by another program
    click("Sunny");
    layer()->setWorkspace(nullptr);
    dialogs.alertAnswers = {{.button = 0}, {}};
    choose("Sunny", "Update with Current Settings");
    EXPECT_EQ(dialogs.alerts.back().messageText, "The look could not be saved.");
    EXPECT_EQ(look->layersInfo(), updated);

    save("Mine");
    dialogs.alertAnswers = {{.button = 1}, {.button = 0}};
    choose("Mine", "Delete");
    EXPECT_EQ(tiles(), QStringList("Mine"));
    choose("Mine", "Delete");
    EXPECT_EQ(tiles(), QStringList());
    EXPECT_TRUE(isShown("alertTextField"));
}

TEST_F(LooksTest, KeepsTheChosenGroupWhileOthersComeAndGo)
{
    const QString store = QFileInfo(KXPresetGroup::userFolder()).path();
    const auto tellOfPack = [&](const char* name, bool comes) {
        comes ? QDir(store).mkpath(name) : QDir(store + '/' + name).removeRecursively();
        KXPresetService::loadGroups().back()->notifyAboutContents();
        QCoreApplication::processEvents();
        return find<KXButton>("groupButton")->text();
    };
    list("Landscape");
    EXPECT_EQ(tellOfPack("Summer", true), "LANDSCAPE");
    list("Summer");
    EXPECT_EQ(tellOfPack("Winter", true), "SUMMER");
    EXPECT_EQ(tellOfPack("Winter", false), "SUMMER");
    EXPECT_EQ(tellOfPack("Summer", false), "ALL LOOKS");
    EXPECT_EQ(tiles().first(), "Autumn") << "by name";

    QCoreApplication::processEvents(); // the grid gets its place back
    grid().scrollToPoint({10000, 0});
    const QStringList last = tiles();
    EXPECT_EQ(tellOfPack("Summer", true), "ALL LOOKS");
    EXPECT_EQ(tiles(), last) << "where the user had scrolled";
    list("Landscape");
    EXPECT_EQ(grid().horizontalScrollBar()->value(), 0) << "another list begins with its first";

    find<>("groupButton")->click();
    auto* groups = QApplication::activeWindow()->findChild<QWidget*>("groupsView");
    ASSERT_TRUE(groups);
    QTest::keyClick(groups, Qt::Key_Right);
    QTest::keyClick(groups, Qt::Key_Right);
    EXPECT_EQ(find<KXButton>("groupButton")->text(), "LANDSCAPE") << "arrows only lead there";
    QTest::keyClick(groups, Qt::Key_Return);
    EXPECT_EQ(find<KXButton>("groupButton")->text(), "BLACK AND WHITE");

    list("Landscape");
    tile("Autumn")->favoriteButton->click();
    list("Favorite");
    EXPECT_EQ(tiles(), QStringList("Autumn"));
    tile("Autumn")->favoriteButton->click();
    QCoreApplication::processEvents();
    EXPECT_EQ(tiles(), QStringList());
}
