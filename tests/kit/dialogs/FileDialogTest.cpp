#include "dialogs/KXWidgetDialogs.h"

#include "KXScriptedDialogs.h"
#include "time/KXTestClock.h"
#include "wait.h"

#include <QDialogButtonBox>
#include <QFileDialog>
#include <QLineEdit>
#include <QListView>
#include <QPushButton>
#include <QTemporaryDir>
#include <QTest>
#include <QTreeView>

#include <gtest/gtest.h>

namespace {

struct FileDialogTest : testing::Test {
    KXTestClock clock;
    QTemporaryDir folder;
    KXScriptedDialogs& questions = KXScriptedDialogs::install(); // asked by the panel itself
    QStringList namesRead; // every file is a red picture
    KXWidgetDialogs dialogs{[this](const QString& path, int side, const auto& answer) {
        namesRead << QFileInfo(path).fileName();
        QImage picture(side, side / 4, QImage::Format_RGB32);
        picture.fill(Qt::red);
        answer(picture);
    }};
    QWidget window;
    std::shared_ptr<KXFilePanel> panel = std::make_shared<KXFilePanel>();
    std::vector<bool> answers;

    FileDialogTest()
    {
        panel->directory = folder.path();
        QDir(folder.path()).mkdir("Trip");
        QDir(folder.path()).mkdir("Lake.lyh");
        for (const char* name : {"a.JPG", "b.jpg", "notes.txt"})
            EXPECT_TRUE(QFile(folder.filePath(name)).open(QFile::WriteOnly));
        window.show();
    }

    ~FileDialogTest() override
    {
        window.hide(); // closes what is open
        clock.advance(0);
    }

    void open()
    {
        dialogs.filePanel(panel, &window, [this](bool ok) { answers.push_back(ok); });
    }

    QFileDialog* dialog() const { return window.findChild<QFileDialog*>(); }
    QLineEdit* nameField() const { return dialog()->findChild<QLineEdit*>("fileNameEdit"); }

    QAbstractButton* button(const QString& title) const
    {
        for (QAbstractButton* each :
            dialog()->findChild<QDialogButtonBox*>("buttonBox")->buttons()) {
            if (each->text().remove('&') == title)
                return each;
        }
        return nullptr;
    }

    void click(const QString& title)
    {
        if (QAbstractButton* found = button(title))
            found->click();
        clock.advance(0);
    }

    QListView* list() const { return dialog()->findChild<QListView*>("listView"); }

    // As a click on each of them, the last with the focus.
    void mark(const QStringList& names)
    {
        list()->setFocus();
        list()->selectionModel()->clear();
        for (const QString& name : names) {
            QModelIndexList found;
            EXPECT_TRUE(processEventsUntil([&] {
                const QModelIndex first = list()->model()->index(0, 0, list()->rootIndex());
                found = list()->model()->match(first, Qt::DisplayRole, name, 1, Qt::MatchExactly);
                return !found.isEmpty();
            })) << name.toStdString();
            list()->selectionModel()->setCurrentIndex(
                found.value(0), QItemSelectionModel::Select | QItemSelectionModel::Rows);
        }
    }

    QStringList chosenNames() const
    {
        QStringList names;
        for (const QUrl& url : panel->URLs)
            names << QDir(folder.path()).relativeFilePath(url.toLocalFile());
        return names;
    }
};

} // namespace

TEST_F(FileDialogTest, SavesUnderTheChosenType)
{
    panel->saves = true;
    const struct {
        const char* what;
        QString typed;
        QStringList types;
        QString expected;
    } cases[] = {
        {"adds the extension", "photo", {"jpg", "jpeg"}, "photo.jpg"},
        {"keeps a point in the name", "photo.v2", {"jpg"}, "photo.v2.jpg"},
        {"keeps an extension that fits", "photo.JPEG", {"jpg", "jpeg"}, "photo.JPEG"},
        {"takes one of two extensions", "photo.jpeg.jpg", {"jpg", "jpeg"}, "photo.jpeg"},
        {"may be named like a folder", "Trip", {"jpg"}, "Trip.jpg"},
        {"knows no type", "photo", {}, "photo"},
    };
    for (const auto& [what, typed, types, expected] : cases) {
        panel->allowedFileTypes = types;
        open();
        nameField()->setText(typed);
        click("Save");
        EXPECT_EQ(chosenNames(), QStringList(expected)) << what;
    }
    EXPECT_EQ(answers, std::vector(6, true));
}

TEST_F(FileDialogTest, TheNameFollowsTheType)
{
    panel->saves = true;
    panel->nameFieldString = "B/W v1.5";
    panel->allowedFileTypes = {"jpg"};
    open();
    EXPECT_EQ(nameField()->text(), "B-W v1.5.jpg");
    EXPECT_EQ(nameField()->selectedText(), "B-W v1.5");
    panel->allowedFileTypes = {"tif"};
    panel->changed();
    EXPECT_EQ(nameField()->text(), "B-W v1.5.tif");
    QTest::keyClicks(nameField(), "lake.tif"); // over the name, before the extension
    EXPECT_EQ(nameField()->text(), "lake.tif");
    panel->allowedFileTypes = {"jpg"};
    panel->changed();
    EXPECT_EQ(nameField()->text(), "lake.jpg");
}

TEST_F(FileDialogTest, ProposesANameThatIsFree)
{
    panel->saves = true;
    panel->nameFieldString = "A"; // there is a "a.JPG", which is the same file on some disks
    panel->allowedFileTypes = {"jpg"};
    open();
    const auto choose = [this](const QString& type) {
        panel->allowedFileTypes = {type};
        panel->changed();
        return nameField()->text();
    };
    EXPECT_EQ(nameField()->text(), "A 2.jpg");
    EXPECT_EQ(nameField()->selectedText(), "A 2");
    EXPECT_EQ(choose("tif"), "A.tif");
    EXPECT_EQ(choose("jpg"), "A 2.jpg");
    nameField()->setText(folder.filePath("Trip")); // a typed folder is entered
    click("Save");
    EXPECT_EQ(nameField()->text(), "A.jpg");

    nameField()->setText("b.jpg"); // what the user writes is left alone
    dialog()->setDirectory(folder.path());
    EXPECT_EQ(choose("txt"), "b.txt");
    EXPECT_EQ(choose("jpg"), "b.jpg");
}

TEST_F(FileDialogTest, AsksBeforeReplacingWhatIsReallyWritten)
{
    panel->saves = true;
    for (const QString existing : {"b.jpg", "Lake.lyh"}) {
        answers.clear();
        panel->allowedFileTypes = {QFileInfo(existing).suffix()};
        open();
        nameField()->setText(QFileInfo(existing).completeBaseName());

        questions.alertAnswers = {{.button = 0}};
        click("Save");
        EXPECT_TRUE(questions.alerts.back().messageText.contains(existing));
        EXPECT_TRUE(answers.empty()) << "the panel stays after Cancel";

        questions.alertAnswers = {{.button = 1}};
        click("Save");
        EXPECT_EQ(answers, std::vector{true});
        EXPECT_EQ(chosenNames(), QStringList(existing));
    }
}

TEST_F(FileDialogTest, SaysThatAnOriginalWillBeGone)
{
    panel->saves = true;
    QFile::link(folder.path(), folder.filePath("same"));
    panel->originals = {folder.filePath("same/b.jpg")};
    panel->allowedFileTypes = {"jpg"};
    for (const QString name : {"b.jpg", "a.JPG"}) {
        open();
        nameField()->setText(name);
        questions.alertAnswers = {{.button = 1}};
        click("Save");
        EXPECT_EQ(questions.alerts.back().informativeText.contains("original"), name == "b.jpg");
    }
}

TEST_F(FileDialogTest, RefusesAFolderThatIsNotThere)
{
    panel->saves = true;
    panel->allowedFileTypes = {"jpg"};
    open();
    nameField()->setText("Gone/photo");
    questions.alertAnswers = {{.button = 0}};
    click("Save");
    EXPECT_TRUE(questions.alerts.back().messageText.contains("/Gone"));
    EXPECT_TRUE(answers.empty()) << "another folder can be chosen";
}

TEST_F(FileDialogTest, OpensFilesAndDocuments)
{
    panel->allowedFileTypes = {"jpg", "lyh"};
    panel->allowsMultipleSelection = true;
    const struct {
        QString typed;
        QStringList expected;
    } cases[] = {
        {"b.jpg", {"b.jpg"}},
        {R"("a.JPG" "b.jpg")", {"a.JPG", "b.jpg"}},
        {"Lake.lyh", {"Lake.lyh"}},
        {folder.filePath("b.jpg"), {"b.jpg"}},
    };
    for (const auto& [typed, expected] : cases) {
        panel->directory = folder.filePath(QFileInfo(typed).isAbsolute() ? "Trip" : "");
        open();
        nameField()->setText(typed);
        click("Open");
        EXPECT_EQ(chosenNames(), expected);
        EXPECT_EQ(panel->directory, folder.path()) << "where the next search begins";
    }
}

TEST_F(FileDialogTest, ReturnOpensWhatIsMarked)
{
    panel->allowedFileTypes = {"jpg", "lyh"};
    panel->allowsMultipleSelection = true;
    QDir(folder.path()).mkdir("Walk");
    ASSERT_TRUE(QFile(folder.filePath("12\" wide.jpg")).open(QFile::WriteOnly));
    const struct {
        const char* what;
        QStringList before, marked, expected;
        QString name, shown = "."; // afterwards
    } cases[] = {
        {"nothing", {"b.jpg"}, {}, {}, ""},
        {"one picture", {}, {"b.jpg"}, {"b.jpg"}, "b.jpg"},
        {"a document", {"b.jpg"}, {"Lake.lyh"}, {"Lake.lyh"}, "Lake.lyh"},
        {"a name with a quote", {}, {"12\" wide.jpg"}, {"12\" wide.jpg"}, "12\" wide.jpg"},
        {"pictures, not the folder beside them", {}, {"a.JPG", "b.jpg", "Trip"}, {"a.JPG", "b.jpg"},
            R"("a.JPG" "b.jpg")"},
        {"a folder, which is entered", {"b.jpg"}, {"Trip"}, {}, "", "Trip"},
        {"two folders", {}, {"Trip", "Walk"}, {}, ""},
    };
    for (const auto& [what, before, marked, expected, name, shown] : cases) {
        answers.clear();
        open();
        mark(before);
        mark(marked);
        EXPECT_EQ(nameField()->text(), name) << what;
        EXPECT_EQ(button("Open")->isEnabled(), !expected.isEmpty() || shown == "Trip") << what;
        QTest::keyClick(list(), Qt::Key_Return);
        clock.advance(0);
        EXPECT_EQ(answers.size(), expected.isEmpty() ? 0 : 1) << what;
        EXPECT_EQ(chosenNames(), expected) << what;
        if (!answers.empty())
            continue;
        EXPECT_EQ(QDir(folder.path()).relativeFilePath(dialog()->directory().path()), shown);
        EXPECT_FALSE(button("Open")->isEnabled()) << what;
        click("Cancel");
        panel->directory = folder.path();
    }
}

TEST_F(FileDialogTest, OpensMorePicturesThanTheNameFieldHolds)
{
    panel->allowedFileTypes = {"jpg"};
    panel->allowsMultipleSelection = true;
    QStringList names; // as long as those of thousands
    for (int i = 100; i < 250; ++i) {
        names << QString::number(i) + QString(240, 'x') + ".jpg";
        ASSERT_TRUE(QFile(folder.filePath(names.back())).open(QFile::WriteOnly));
    }
    open();
    mark(names);
    QTest::keyClick(list(), Qt::Key_Return);
    clock.advance(0);
    EXPECT_EQ(chosenNames(), names);
}

TEST_F(FileDialogTest, OpensNoNameThatFitsNothing)
{
    panel->allowedFileTypes = {"jpg"};
    for (const QString typed : {"c.jpg", R"("a.JPG" "c.jpg")", ""}) {
        open();
        mark({"b.jpg"});
        nameField()->setFocus();
        nameField()->selectAll();
        QTest::keyClick(nameField(), Qt::Key_Backspace);
        QTest::keyClicks(nameField(), typed);
        EXPECT_FALSE(button("Open")->isEnabled()) << typed.toStdString();
        QTest::keyClick(nameField(), Qt::Key_Return);
        clock.advance(0);
        EXPECT_TRUE(answers.empty()) << typed.toStdString();
        dialog()->reject();
        clock.advance(0);
        answers.clear();
    }
}

TEST_F(FileDialogTest, AddsTheChosenFolders)
{
    panel->canChooseDirectories = panel->allowsMultipleSelection = true;
    panel->allowedFileTypes = {"jpg"};
    QDir(folder.path()).mkdir("Walk");
    const struct {
        QStringList marked;
        QString typed;
        QStringList expected; // none: there is nothing to add
    } cases[] = {
        {{"Trip"}, "", {"Trip"}},
        {{"Walk", "b.jpg", "Trip"}, "", {"Walk", "Trip"}},
        {{"b.jpg"}, "", {"."}},
        {{"Trip"}, "Walk", {"Walk"}},
        {{"Trip"}, "Wlak", {}},
    };
    for (const auto& [marked, typed, expected] : cases) {
        open();
        mark(marked);
        if (!typed.isEmpty()) {
            nameField()->setFocus();
            nameField()->setText(typed);
        }
        EXPECT_EQ(button("Add Folder")->isEnabled(), !expected.isEmpty());
        click("Add Folder");
        EXPECT_EQ(chosenNames(), expected);
        if (expected.isEmpty())
            click("Cancel");
        EXPECT_EQ(panel->directory, folder.path()) << "the next ones are often beside them";
    }
    open();
    mark({"Trip", "b.jpg"});
    click("Open");
    EXPECT_EQ(chosenNames(), QStringList({"b.jpg", "Trip"})) << "all that is marked";
}

TEST_F(FileDialogTest, ShowsWhatIsInTheFiles)
{
    panel->allowedFileTypes = {"jpg", "lyh"};
    open();
    auto* list = dialog()->findChild<QListView*>("listView");
    ASSERT_TRUE(list->isVisible());
    EXPECT_TRUE(processEventsUntil([&] {
        list->grab();
        clock.advance(0);
        return namesRead.size() == 3;
    }));
    namesRead.sort();
    EXPECT_EQ(namesRead, QStringList({"Lake.lyh", "a.JPG", "b.jpg"})) << "not the folder";
    const auto rows = list->grab().toImage();
    int red = 0;
    for (int x = 0; x < rows.width(); ++x)
        red += rows.pixelColor(x, 70) == Qt::red;
    EXPECT_GT(red, 300);
}

TEST_F(FileDialogTest, ReadsOnlyThePicturesInView)
{
    panel->allowedFileTypes = {"jpg"};
    for (int i = 0; i < 200; ++i)
        ASSERT_TRUE(QFile(folder.filePath(QString("%1.jpg").arg(i))).open(QFile::WriteOnly));
    open();
    dialog()->setViewMode(QFileDialog::Detail);
    auto* table = dialog()->findChild<QTreeView*>("treeView");
    ASSERT_TRUE(
        processEventsUntil([&] { return table->model()->rowCount(table->rootIndex()) > 200; }));
    QTest::keyClicks(nameField(), "1"); // suggests half of them
    for (int i = 0; i < 200; ++i) {
        table->grab();
        clock.advance(0);
    }
    EXPECT_GT(namesRead.size(), 5);
    EXPECT_LT(namesRead.size(), 100);
}

TEST_F(FileDialogTest, ADoubleClickEntersAFolderButOpensADocument)
{
    panel->allowedFileTypes = {"lyh"};
    open();
    auto* list = dialog()->findChild<QTreeView*>("treeView");
    const auto doubleClick = [&](int row) {
        ASSERT_TRUE(
            processEventsUntil([&] { return list->model()->rowCount(list->rootIndex()) == 2; }));
        Q_EMIT list->activated(list->model()->index(row, 0, list->rootIndex()));
        clock.advance(0);
    };
    doubleClick(1);
    EXPECT_EQ(dialog()->directory().dirName(), "Trip");
    EXPECT_TRUE(answers.empty());

    dialog()->setDirectory(folder.path());
    doubleClick(0);
    EXPECT_EQ(chosenNames(), QStringList("Lake.lyh"));
    EXPECT_EQ(panel->directory, folder.path());
}

// A picture saved inside a document would go with its next save.
TEST_F(FileDialogTest, HidesDocumentsThatCannotBeChosen)
{
    QDir(folder.path()).mkpath("Lake.lyh/Contents");
    ASSERT_TRUE(QFile(folder.filePath("Lake.lyh/Contents/PkgInfo")).open(QFile::WriteOnly));
    const struct {
        const char* what;
        bool canChooseFiles;
        QStringList types;
        QStringList expected;
    } cases[] = {
        {"documents", true, {"lyh"}, {"Lake.lyh", "Trip"}},
        {"pictures", true, {"txt"}, {"Trip", "notes.txt"}},
        {"folders", false, {}, {"Trip", "a.JPG", "b.jpg", "notes.txt"}},
    };
    panel->saves = true;
    for (const auto& [what, canChooseFiles, types, expected] : cases) {
        panel->canChooseFiles = canChooseFiles;
        panel->allowedFileTypes = types;
        open();
        const auto* list = dialog()->findChild<QTreeView*>("treeView");
        const auto shown = [&] {
            QStringList names;
            for (int row = 0; row < list->model()->rowCount(list->rootIndex()); ++row)
                names << list->model()->index(row, 0, list->rootIndex()).data().toString();
            return names;
        };
        EXPECT_TRUE(processEventsUntil([&] { return shown() == expected; }))
            << what << ": " << shown().join(", ").toStdString();
        click("Cancel");
    }
}

TEST_F(FileDialogTest, AnswersTheFolderShown)
{
    const struct {
        const char* what;
        bool canChooseFiles, saves;
        QString button;
    } cases[] = {
        {"files and folders", true, false, "Add Folder"},
        {"only folders", false, false, "Choose"},
        {"a folder to save in", false, true, "Save"},
    };
    panel->canChooseDirectories = true;
    panel->directory = folder.filePath("Trip/gone/away");
    for (const auto& [what, canChooseFiles, saves, button] : cases) {
        panel->canChooseFiles = canChooseFiles;
        panel->saves = saves;
        open();
        click(button);
        EXPECT_EQ(chosenNames(), QStringList("Trip")) << what;
        EXPECT_EQ(panel->directory, folder.filePath("Trip")) << what;
    }
}

TEST_F(FileDialogTest, TheAccessoryViewStaysTheCallers)
{
    const auto view = std::make_unique<QLineEdit>();
    panel->accessoryView = view.get();
    panel->saves = true;
    open();
    EXPECT_TRUE(view->isVisible());
    nameField()->setFocus();
    QTest::keyClick(nameField(), Qt::Key_Tab);
    EXPECT_EQ(dialog()->focusWidget(), view.get()) << "comes before the buttons";
    click("Cancel");
    EXPECT_EQ(answers, std::vector{false});
    EXPECT_EQ(view->parent(), nullptr);
}
