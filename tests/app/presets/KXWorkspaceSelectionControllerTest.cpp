#include "presets/KXWorkspaceSelectionController.h"

#include "../filters/FilterPanelTest.h"
#include "KXScriptedDialogs.h"
#include "presets/KXPresetCreationWindow.h"
#include "processor/KXPresetHelpers.h"

class WorkspacesTest : public FilterPanelTest {
protected:
    QString current() const { return find<KXButton>("workspaceButton")->text(); }
    void choose(const QString& title)
    {
        find<>("workspaceButton")->click();
        auto* menu = dynamic_cast<KXSuperMenu*>(QApplication::activePopupWidget());
        ASSERT_TRUE(menu);
        for (KXSuperMenuItem* item : menu->itemArray())
            if (item->text() == title)
                return menu->choose(item);
        menu->hideAll();
        ADD_FAILURE() << "no item " << title.toStdString();
    }
};

TEST_F(WorkspacesTest, NamesTheFiltersThatAreListed)
{
    EXPECT_EQ(current(), "Default");
    choose("Essentials");
    EXPECT_EQ(current(), "Essentials");
    settle();
    EXPECT_EQ(titles().size(), 8);
    KXPresetHelpers::installLayersCreatedWithPreset(
        KXPresetService::loadPresetsFromGroupIdentifier("Basic").back(),
        document->imageProcessor());
    EXPECT_EQ(layer->subLayers().size(), 9) << "a look shows no more than it uses besides";
    EXPECT_TRUE(filter("Glow"));
    document->historyManager()->undo();

    layer->removeLayer(filter("Color"));
    EXPECT_TRUE(processEventsUntil([&] { return current() == "Custom Workspace"; }));
    const auto* name = find<KXButton>("workspaceButton");
    QCoreApplication::processEvents();
    EXPECT_GE(name->width(), name->sizeHint().width()) << "it is cut off";
    document->historyManager()->undo();
    EXPECT_TRUE(processEventsUntil([&] { return current() == "Essentials"; }));
}

TEST_F(WorkspacesTest, KeepsThoseOfTheUser)
{
    auto& dialogs = KXScriptedDialogs::install();
    layer->removeLayer(filter("Color"));
    const qint64 steps = document->historyManager()->levelsOfHistory();
    choose("Save As New Workspace...");
    auto* sheet = dynamic_cast<KXPresetCreationWindow*>(QApplication::activeModalWidget());
    ASSERT_TRUE(sheet);
    sheet->nameTextField->setText("essentials");
    sheet->okButton->click();
    EXPECT_EQ(sheet->errorLabel->text(), "This name is already taken");
    sheet->nameTextField->setText("Without Color");
    sheet->okButton->click();
    EXPECT_EQ(current(), "Without Color");
    EXPECT_EQ(document->historyManager()->levelsOfHistory(), steps);

    choose("Default");
    choose("Without Color");
    EXPECT_EQ(layer->subLayers().size(), 23);

    find<>("workspaceButton")->click();
    dialogs.alertAnswers = {{.button = 0}};
    auto* menu = QApplication::activePopupWidget();
    menu->findChild<QAbstractButton*>("deleteButton")->click();
    EXPECT_TRUE(processEventsUntil([&] { return current() == "Custom Workspace"; }));
    EXPECT_TRUE(KXWorkspaceService::localWorkspaceInfos().isEmpty());
}
