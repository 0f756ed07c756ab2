#include "batch/KXVeltrixBatchOptionsViewController.h"

#include "KXScriptedDialogs.h"
#include "batch/KXVeltrixBatchOptionsPresetCellView.h"
#include "children.h"
#include "time/KXTestClock.h"

#include <QDialog>
#include <QDir>
#include <QTest>

namespace {

struct KXVeltrixBatchOptionsViewControllerTest : testing::Test,
                                                 KXVeltrixBatchOptionsViewController {
    KXScriptedDialogs& dialogs = KXScriptedDialogs::install();
    KXTestClock clock;
    QDialog window;

    KXVeltrixBatchOptionsViewControllerTest() { QDir(presetsFolderPath()).removeRecursively(); }
    void TestBody() override { }

    void show()
    {
        (new QVBoxLayout(&window))->addWidget(view());
        window.show();
        window.activateWindow();
        EXPECT_TRUE(QTest::qWaitForWindowActive(&window));
    }
    static void choose(QComboBox* popup, const QString& title)
    {
        popup->setCurrentText(title);
        Q_EMIT popup->activated(popup->currentIndex());
    }
    static void type(QLineEdit* field, const QString& text)
    {
        field->setFocus();
        field->selectAll();
        QTest::keyClicks(field, text);
    }
    // "Email, Web, [Last Used]"
    static QString presetsIn(const QVBoxLayout* list)
    {
        QStringList names;
        for (int i = 0; i < list->count(); ++i) {
            const auto* row
                = static_cast<KXVeltrixBatchOptionsPresetCellView*>(list->itemAt(i)->widget());
            if (!row->isHidden())
                names << QString(row->isSelected() ? "[%1]" : "%1").arg(row->accessibleName());
        }
        return names.join(", ");
    }
    KXVeltrixBatchOptionsPresetCellView* preset(const QString& name)
    {
        for (auto* row : childrenOf<KXVeltrixBatchOptionsPresetCellView>(view()))
            if (row->accessibleName() == name && !row->isHidden())
                return row;
        ADD_FAILURE() << name.toStdString();
        return nullptr;
    }
    BatchSettings chosen() const
    {
        return BatchSettings::fromDictionary(batchOptions.imageProcessingSettings);
    }
};

}

TEST_F(KXVeltrixBatchOptionsViewControllerTest, WhatThePageShowsIsWhatTheRunDoes)
{
    show();
    choose(presetsGroupPopupButton, "Landscape");
    EXPECT_EQ(KXPresetService::extractPresetWithUUID(chosen().presetUUID)->name(),
        presetsPopupButton->currentText());
    choose(presetsGroupPopupButton, "None");
    EXPECT_EQ(chosen().presetUUID, "");
    EXPECT_FALSE(presetsPopupButton->isVisible());

    // A look that was deleted since, and settings of an older version.
    KXBatchOptions old;
    old.name = "old";
    old.imageProcessingSettings = {{"presetGroupId", "Landscape"}, {"presetUUID", "gone"}};
    ASSERT_TRUE(saveBatchOptionsPreset(old));
    viewWillAppear();
    preset("old")->didSelect();
    EXPECT_EQ(presetsGroupPopupButton->currentText(), "None");
    EXPECT_EQ(chosen().presetUUID, "");
    EXPECT_EQ(chosen().presetAmount, 1);
    EXPECT_EQ(amountPopup->currentIndex(), chosen().ghostAmount);
}

TEST_F(KXVeltrixBatchOptionsViewControllerTest, BeginsWithTheLookOfTheEditor)
{
    const auto look = KXPresetService::allPresets().back();
    appliedPresetId = look->uuid();
    show();
    EXPECT_EQ(chosen().presetUUID, look->uuid());
    EXPECT_EQ(presetsPopupButton->currentText(), look->name());
}

TEST_F(KXVeltrixBatchOptionsViewControllerTest, ResolutionsHaveTheirUnit)
{
    show();
    choose(resolutionPopupButton, "pixels per centimeter");
    EXPECT_EQ(resolutionTextField->text(), "118");
    type(resolutionTextField, "120");
    EXPECT_EQ(chosen().resolution, 305);
    resolutionTextField->clearFocus();
    choose(resolutionPopupButton, "pixels per inch");
    EXPECT_EQ(resolutionTextField->text(), "305");
}

TEST_F(KXVeltrixBatchOptionsViewControllerTest, PresetsAreChosenNamedAndDeleted)
{
    show();
    EXPECT_EQ(presetsIn(defaultPresetsTableView), "Email, Web");
    batchOptions.chooseFolder = batchOptions.saveOutputPath = true;
    batchOptions.outputFolderPath = "/pictures/new";
    preset("Email")->didSelect();
    EXPECT_EQ(presetsIn(defaultPresetsTableView), "[Email], Web");
    EXPECT_EQ(batchOptions.longEdge, 1600);
    EXPECT_EQ(batchOptions.outputFolderPath, "/pictures/new") << "a preset without one keeps it";
    EXPECT_FALSE(addPresetButton->isEnabled());

    choose(typePopupButton, "PNG");
    EXPECT_EQ(presetsIn(defaultPresetsTableView), "Email, Web");
    for (const char* name : {"Prints", "Albums"}) {
        choose(typePopupButton, typePopupButton->currentText() == "PNG" ? "TIFF" : "PNG");
        addPresetButton->click();
        QTest::keyClicks(preset("Preset name")->titleEditField, name);
        QTest::keyClick(preset("Preset name")->titleEditField, Qt::Key_Return);
    }
    EXPECT_EQ(presetsIn(userPresetsTableView), "[Albums], Prints");
    EXPECT_EQ(QDir(presetsFolderPath()).entryList(QDir::Files).size(), 2);

    KXEditableTextField* title = preset("Albums")->titleEditField;
    for (const char* taken : {"Prints", "Last Used", " "})
        EXPECT_FALSE(title->shouldEndEditing(taken)) << taken;
    startButtonPressed();
    viewWillAppear();
    EXPECT_EQ(presetsIn(defaultPresetsTableView), "Email, Web, Last Used");
    EXPECT_EQ(presetsIn(userPresetsTableView), "[Albums], Prints");

    preset("Albums")->findChild<QAbstractButton*>()->click();
    EXPECT_EQ(presetsIn(userPresetsTableView), "Prints");
}

TEST_F(KXVeltrixBatchOptionsViewControllerTest, ALookMayBeDeletedWhileThePageIsOpen)
{
    KXPresets own;
    for (const char* name : {"a", "b"})
        own.push_back(*KXPresetService::createPresetWithDic({{kKXPresetIdentifierKey, name}}));
    appliedPresetId = own[0]->uuid();
    show();
    EXPECT_EQ(chosen().presetUUID, own[0]->uuid());
    for (const auto& look : own)
        EXPECT_TRUE(KXPresetService::deletePreset(look));
    choose(presetsPopupButton, "b");
    EXPECT_EQ(chosen().presetUUID, "");
    EXPECT_EQ(presetsGroupPopupButton->currentText(), "None");
}

TEST_F(KXVeltrixBatchOptionsViewControllerTest, ARenamedPresetIsNeverLost)
{
    for (const char* name : {"a_b", "c"}) {
        KXBatchOptions saved;
        saved.name = name;
        ASSERT_TRUE(saveBatchOptionsPreset(saved));
    }
    show();
    EXPECT_FALSE(preset("c")->titleEditField->shouldEndEditing("a/b")) << "the same file";
    preset("a_b")->titleEditField->didEndEditing("a/b");
    EXPECT_EQ(presetsIn(userPresetsTableView), "a_b, c");
    preset("c")->didSelect();
    preset("c")->titleEditField->didEndEditing("c/d");
    EXPECT_EQ(presetsIn(userPresetsTableView), "a_b, [c_d]");
}
