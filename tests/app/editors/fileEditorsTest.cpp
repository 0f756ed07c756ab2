#include "EffectEditorTest.h"
#include "KXScriptedDialogs.h"
#include "editors/KXLUTMappingEffectViewController.h"
#include "editors/KXLUTModelCollection.h"
#include "editors/KXTextureEffectViewController.h"
#include "files/KXFileManager.h"
#include "history/KXHistoryManager.h"
#include "menuItems.h"
#include "time/threads.h"
#include "views/KXSSpinner.h"

#include <QTemporaryDir>

namespace {

class FileEditorsTest : public EffectEditorTest {
protected:
    FileEditorsTest() { QFile::remove(KXFileManager::containerDirectory() + "/recentLuts.plist"); }

    template <class Editor> std::shared_ptr<Editor> editorAs(const char* filterName)
    {
        return std::dynamic_pointer_cast<Editor>(editorOf(filterName));
    }
    QString path() const { return parameter("Texture")->path(); }
    bool becomes(const QString& wanted)
    {
        return processEventsUntil([&] { return path() == wanted; });
    }
    QString write(const char* name, const QByteArray& content) const
    {
        QFile file(folder.filePath(name));
        EXPECT_TRUE(file.open(QFile::WriteOnly));
        file.write(content);
        return file.fileName();
    }

    const QTemporaryDir folder;
    KXScriptedDialogs& dialogs = KXScriptedDialogs::install();
    const std::shared_ptr<KXHistoryManager> history = document->historyManager();
};

} // namespace

// ---- lookup tables

TEST_F(FileEditorsTest, ShowsTheWayFromGreyToStrongColors)
{
    const auto editor = editorOf("LUTMapping");
    const QImage saturation = slider(*editor, "Saturation").grab().toImage();
    const auto colorAt = [&](int x) { return saturation.pixelColor(x, saturation.height() - 8); };
    EXPECT_LT(colorAt(6).hsvSaturation(), 30);
    EXPECT_GT(colorAt(saturation.width() - 6).hsvSaturation(), 200);
}

TEST_F(FileEditorsTest, ShowsLookupTablesOnTrial)
{
    const auto editor = editorAs<KXLUTMappingEffectViewController>("LUTMapping");
    const QStringList own = KXLUTModelCollection::bundleLutPaths();
    ASSERT_GT(own.size(), 1);
    const qint64 level = history->currentLevelOfHistory();
    const auto open = [&]() -> KXSuperMenu& {
        editor->chooseLutButton->click();
        return *editor->chooseLutButton->menu();
    };
    const auto nameOf = [](const QString& file) { return QFileInfo(file).completeBaseName(); };
    const auto preview = [&](KXSuperMenu& menu, const QString& file) {
        KXSuperMenuItem* item = itemOf(menu, nameOf(file));
        item->highlightAction(item);
    };

    KXSuperMenu& cancelled = open();
    preview(cancelled, own[0]);
    EXPECT_TRUE(becomes(own[0]));
    preview(cancelled, own[1]); // comes too late
    cancelled.hideAll();
    waitForBackgroundBlocks();
    QCoreApplication::processEvents();
    EXPECT_EQ(path(), "");
    EXPECT_EQ(history->currentLevelOfHistory(), level);

    KXSuperMenu& menu = open();
    preview(menu, own[0]);
    EXPECT_TRUE(becomes(own[0]));
    menu.choose(itemOf(menu, nameOf(own[1]))); // without a preview of its own
    EXPECT_TRUE(becomes(own[1]));
    EXPECT_EQ(history->currentLevelOfHistory(), level + 1);
    EXPECT_EQ(history->undoActionName(), "LUT Mapping: " + nameOf(own[1]));
    EXPECT_EQ(editor->chooseLutButton->text(), nameOf(own[1]));
    EXPECT_TRUE(itemOf(open(), nameOf(own[1]))->isChecked());

    editor->chooseLutButton->menu()->hideAll();
    history->undo();
    EXPECT_EQ(editor->chooseLutButton->text(), "Choose LUT");
}

TEST_F(FileEditorsTest, TakesOnlyFilesThatHoldALookupTable)
{
    const auto editor = editorAs<KXLUTMappingEffectViewController>("LUTMapping");
    const auto load = [&](const QString& file) {
        dialogs.panelAnswers = {{file}};
        editor->chooseLutButton->click();
        KXSuperMenu& menu = *editor->chooseLutButton->menu();
        menu.choose(itemOf(menu, "Load Custom LUT File..."));
    };
    dialogs.alertAnswers = {{.button = 0}};
    load(write("damaged.cube", "LUT_3D_SIZE 33\nnonsense\n"));
    EXPECT_TRUE(processEventsUntil([&] { return !dialogs.alerts.empty(); }));
    EXPECT_EQ(path(), "");
    EXPECT_EQ(editor->chooseLutButton->text(), "Choose LUT");
    EXPECT_EQ(KXLUTModelCollection::recentLutPaths(), QStringList());

    const QString table = write("Film v1.2.cube", "LUT_1D_SIZE 2\n0 0 0\n1 1 1\n");
    load(table);
    EXPECT_TRUE(becomes(table));
    EXPECT_EQ(KXLUTModelCollection::recentLutPaths(), QStringList(table));
    EXPECT_EQ(KXLUTModelCollection::lastFolder(), folder.path());
    EXPECT_EQ(editor->chooseLutButton->text(), "Film v1.2");

    parameter("Texture")->setOptionalData(
        QVariantMap{{KXParameterOptionalDataPathKey, "/looks/16bb93"},
            {KXParameterOptionalDataOrigFileNameKey, "Warm"}},
        DataType::NamedFile);
    EXPECT_EQ(editor->chooseLutButton->text(), "Warm") << "as a look keeps it";
}

TEST_F(FileEditorsTest, RemembersTheLatestLookupTables)
{
    QStringList paths;
    for (const char* name : {"1.cube", "2.cube", "3.cube", "4.cube", "5.cube", "6.cube"}) {
        paths.prepend(write(name, ""));
        KXLUTModelCollection::addRecentLutPath(paths.first());
    }
    KXLUTModelCollection::addRecentLutPath(KXLUTModelCollection::bundleLutPaths().front());
    EXPECT_EQ(KXLUTModelCollection::recentLutPaths(), paths.mid(0, 5));
    KXLUTModelCollection::addRecentLutPath(paths[2]);
    QFile::remove(paths[0]);
    EXPECT_EQ(KXLUTModelCollection::recentLutPaths(),
        QStringList({paths[2], paths[1], paths[3], paths[4]}));
}

// ---- textures

TEST_F(FileEditorsTest, ShowsTheTextureAsItLies)
{
    QImage halves(120, 80, QImage::Format_RGB32);
    halves.fill(Qt::red);
    for (int y = 0; y < 80; ++y)
        for (int x = 60; x < 120; ++x)
            halves.setPixelColor(x, y, Qt::blue);
    const QString texture = folder.filePath("Paper.png"), small = folder.filePath("Small.png");
    halves.save(texture);
    halves.scaled(40, 80).save(small);

    const auto editor = editorAs<KXTextureEffectViewController>("TextureOverlay");
    const auto choose = [&](const QString& file) {
        dialogs.panelAnswers = {{file}};
        editor->chooseTextureButton->click();
    };
    const auto colorAtLeft
        = [&] { return editor->textureView->grab().toImage().pixelColor(20, 32); };
    choose(texture);
    ASSERT_TRUE(becomes(texture));
    EXPECT_EQ(editor->chooseTextureButton->text(), "Paper");
    EXPECT_TRUE(processEventsUntil([&] { return colorAtLeft().red() > 200; }));
    EXPECT_FALSE(editor->progress->isAnimating());
    editor->flipHButton->click();
    EXPECT_EQ(parameter("FlipH")->value(), 10);
    EXPECT_GT(colorAtLeft().blue(), 200);
    history->undo();
    EXPECT_FALSE(editor->flipHButton->isChecked());
    EXPECT_GT(colorAtLeft().red(), 200);
    QFile::remove(texture);
    EXPECT_TRUE(QFile::exists(parameter("Texture")->file())) << "the document has a copy";

    dialogs.alertAnswers = {{.button = 0}};
    choose(small);
    EXPECT_TRUE(processEventsUntil([&] { return !dialogs.alerts.empty(); }));
    EXPECT_EQ(dialogs.alerts.back().messageText, "Incorrect image size");
    EXPECT_EQ(path(), texture);

    editor->removeButton->click();
    EXPECT_EQ(path(), "");
    EXPECT_LT(colorAtLeft().red(), 100);
}
