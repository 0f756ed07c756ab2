#include "batch/newNames.h"

#include "KXScriptedDialogs.h"
#include "files/urls.h"
#include "time/threads.h"
#include "wait.h"

#include <QDir>
#include <QTemporaryDir>

namespace {

struct NewNamesTest : testing::Test {
    QTemporaryDir folder;
    KXScriptedDialogs& dialogs = KXScriptedDialogs::install();

    QString make(const QString& name)
    {
        const QFileInfo file(folder.filePath(name));
        EXPECT_TRUE(QDir().mkpath(file.path()));
        EXPECT_TRUE(QFile(file.filePath()).open(QIODevice::WriteOnly));
        return file.filePath();
    }

    // Paths in the folder, or "stopped".
    QStringList names(const QStringList& photographs, const KXBatchOptions& options)
    {
        std::vector<BatchItem> items;
        for (const QString& name : photographs)
            items.push_back({{urlOfPath(make(name))}});
        std::optional<bool> goesOn;
        performBackgroundBlock([&] { return nameNewFiles(items, options); },
            [&](bool mayBegin) { goesOn = mayBegin; });
        EXPECT_TRUE(processEventsUntil([&] { return goesOn.has_value(); }));
        QStringList names;
        const QDir canonical(QFileInfo(folder.path()).canonicalFilePath());
        for (const BatchItem& item : items)
            names << canonical.relativeFilePath(item.newPath);
        return *goesOn ? names : QStringList("stopped");
    }
};

}

TEST_F(NewNamesTest, ReplaceNothingOfTheRun)
{
    KXBatchOptions options; // beside the originals
    options.askForPermission = false;
    EXPECT_EQ(names({"a.tif", "b.jpg", "c.JPG", "b 2.jpg"}, options),
        (QStringList{"a.jpg", "b 3.jpg", "c 2.jpg", "b 2 2.jpg"}));

    options.chooseFolder = true;
    options.outputFolderPath = folder.filePath("new");
    make("new/x.jpg");
    EXPECT_EQ(names({"one/x.jpg", "two/x.jpg", "three/x.jpg"}, options),
        (QStringList{"new/x.jpg", "new/x 2.jpg", "new/x 3.jpg"}));

    // The same folder by another path.
    ASSERT_TRUE(QFile::link(folder.filePath("one"), folder.filePath("link")));
    options.outputFolderPath = folder.filePath("link");
    EXPECT_EQ(names({"one/x.jpg"}, options), QStringList("one/x 2.jpg"));

    // An album of links: what is written to a link goes to the photograph.
    make("album/other.jpg");
    ASSERT_TRUE(QFile::link(folder.filePath("one/x.jpg"), folder.filePath("album/x.jpg")));
    options.chooseFolder = false;
    EXPECT_EQ(names({"album/x.jpg"}, options), QStringList("album/x 2.jpg"));
    options.chooseFolder = true;
    options.outputFolderPath = folder.filePath("album");
    EXPECT_EQ(names({"one/x.jpg"}, options), QStringList("album/x 2.jpg"));
}

TEST_F(NewNamesTest, AskAboutOtherFiles)
{
    KXBatchOptions options;
    options.chooseFolder = true;
    options.outputFolderPath = folder.filePath("new");
    for (const char* name : {"new/a.jpg", "new/b.jpg", "new/c.jpg"})
        make(name);
    const QStringList photographs{"a.tif", "b.tif", "c.tif", "d.tif"};
    enum { KeepBoth, Replace, Stop };
    const struct {
        const char* what;
        std::deque<KXAlertAnswer> answers;
        QStringList expected;
    } cases[] = {
        {"each", {{KeepBoth}, {Replace}, {KeepBoth}}, {"a 2", "b", "c 2", "d"}},
        {"all at once", {{Replace}, {KeepBoth, true}}, {"a", "b 2", "c 2", "d"}},
        {"stop", {{Replace}, {Stop}}, {}},
        {"closed without an answer", {{-1}}, {}},
    };
    for (const auto& [what, answers, expected] : cases) {
        dialogs.alertAnswers = answers;
        QStringList paths;
        for (const QString& name : expected)
            paths << "new/" + name + ".jpg";
        EXPECT_EQ(names(photographs, options), paths.isEmpty() ? QStringList("stopped") : paths)
            << what;
        EXPECT_TRUE(dialogs.alertAnswers.empty()) << what;
    }
}
