#include "BatchTest.h"

#include "batch/KXBatchPreviewModel.h"

namespace {

struct KXBatchPreviewModelTest : BatchTest {
    KXBatchPreviewModel model;
    QStringList invalid;

    KXBatchPreviewModelTest()
    {
        model.foundInvalidFiles = [this](const QStringList& paths) { invalid += paths; };
    }

    void add(const QList<QUrl>& urls, bool includeSubfolders = true)
    {
        model.addURLs(urls, includeSubfolders);
        waitForSets();
    }
    void waitForSets()
    {
        EXPECT_TRUE(
            processEventsUntil([&] { return !model.parsingURLs() && !model.parsingBrackets(); }));
    }
    // "a1 a2 | b1"
    std::string sets() const
    {
        QStringList texts;
        for (const QList<QUrl>& set : model.brackets())
            texts << namesOf(set).join(' ').remove(".jpg");
        return texts.join(" | ").toStdString();
    }
};

}

TEST_F(KXBatchPreviewModelTest, ArrangesAShootIntoItsSets)
{
    bracket("b", 100);
    bracket("a", 0);
    exposure("alone.jpg", 0, 50);
    exposure("repeated.jpg", -2, 103); // the camera started again
    ASSERT_TRUE(QDir(folder.path()).mkpath("more"));
    bracket("more/c", 0); // another camera of the same kind
    add({urlOfPath(folder.path())});
    EXPECT_EQ(sets(), "a1 a2 a3 | alone | b1 b2 b3 | repeated | c1 c2 c3");

    model.removeURLs(
        {urlOfPath(folder.filePath("a2.jpg")), urlOfPath(folder.filePath("alone.jpg"))});
    EXPECT_EQ(sets(), "a1 a3 | b1 b2 b3 | repeated | c1 c2 c3");
    model.useBrackets = false;
    EXPECT_EQ(model.items().size(), 9);
}

TEST_F(KXBatchPreviewModelTest, AFinishedPictureEndsNoSet)
{
    enum Writer { Camera, Program };
    const struct {
        const char *what, *name;
        Writer exposures, finished;
        const char* sets;
    } cases[] = {
        {"merged", "Garden", Camera, Program, "a1 a2 a3 | Garden"},
        {"named after an exposure", "a2 2", Camera, Camera, "a1 a2 a3 | a2 2"},
        {"merged of developed exposures", "Garden", Program, Program, "a1 a2 a3 | Garden"},
        {"merged, named after a developed one", "a2-HDR", Program, Program, "a1 a2 a3 | a2-HDR"},
        {"the camera's next picture", "a20", Camera, Camera, "a1 a2 | a20 a3"},
    };
    int number = 0;
    for (const auto& [what, name, exposures, finished, sets] : cases) {
        const QString place = QString::number(++number) + '/';
        ASSERT_TRUE(QDir(folder.path()).mkpath(place));
        QList<QUrl> urls = bracket(place + 'a', 0);
        const QUrl other = exposure(place + name + ".jpg", 0, 1);
        if (exposures == Camera)
            std::ranges::for_each(urls, writtenByCamera);
        if (finished == Camera)
            writtenByCamera(other);
        add({urlOfPath(folder.filePath(place))});
        EXPECT_EQ(this->sets(), sets) << what;
        model.removeURLs(model.URLs());
    }
}

TEST_F(KXBatchPreviewModelTest, TakesEachPictureOnceAndTellsWhatIsNone)
{
    const QUrl picture = exposure("a.jpg", 0, 0), small = exposure("small.jpg", 0, 9, {40, 60});
    ASSERT_TRUE(QDir(folder.path()).mkpath("more"));
    exposure("more/b.jpg", 0, 20);
    QFile text(folder.filePath("text.jpg"));
    ASSERT_TRUE(text.open(QIODevice::WriteOnly));
    text.write("no picture");
    text.close();
    const QUrl all = urlOfPath(folder.path());
    add({picture, all, small}, false);
    EXPECT_EQ(namesOf(model.URLs()), QStringList("a.jpg"));
    add({all}, true);
    EXPECT_EQ(namesOf(model.URLs()), (QStringList{"a.jpg", "b.jpg"}));
    EXPECT_EQ(invalid, QStringList()) << "in a folder nobody minds";

    add({urlOfPath(text.fileName()), urlOfPath(folder.filePath("gone.jpg")), picture});
    EXPECT_EQ(invalid, (QStringList{text.fileName(), folder.filePath("gone.jpg")}));
    EXPECT_EQ(model.URLs().size(), 2);
}

TEST_F(KXBatchPreviewModelTest, SetsArrangedByHandStay)
{
    const QList<QUrl> a = bracket("a", 0), b = bracket("b", 100);
    add(a + b);
    model.createBracketBelow(1, a[2]);
    EXPECT_EQ(sets(), "a1 a2 | b1 b2 b3 | a3");
    model.moveURL(a[0], 1, nullptr);
    EXPECT_TRUE(processEventsUntil([&] { return sets() == "a2 | b1 a1 b2 b3 | a3"; })) << sets();

    add(bracket("c", 50));
    EXPECT_EQ(sets(), "b1 a1 b2 b3 | a2 | a3 | c1 c2 c3");
}

TEST_F(KXBatchPreviewModelTest, ASetJoinedByHandStandsFromDarkToBright)
{
    QList<QUrl> urls; // whose files tell nothing of their exposure
    for (const double stops : {2, -2, 0})
        urls << urlOfPath(photograph("a" + QString::number(urls.size() + 1) + ".jpg", stops));
    add(urls);
    ASSERT_EQ(sets(), "a1 | a2 | a3");
    model.didChange = [&] {
        if (model.parsingBrackets()) // while the others are measured
            callLater(0, [&] { model.moveURL(urls[2], 0, nullptr); });
    };
    model.moveURL(urls[1], 0, nullptr);
    EXPECT_TRUE(processEventsUntil([&] { return model.brackets().size() == 1; })) << sets();
    waitForSets();
    EXPECT_EQ(sets(), "a2 a3 a1");
}

TEST_F(KXBatchPreviewModelTest, APictureThatDoesNotFitStaysWhereItWas)
{
    const QList<QUrl> a = bracket("a", 0);
    const QUrl other = exposure("other.jpg", 0, 60, {200, 300});
    add(a + QList{other});
    dialogs.alertAnswers = {{.button = 0}};
    model.moveURL(other, 0, nullptr);
    EXPECT_TRUE(processEventsUntil([&] { return !dialogs.alerts.empty(); }));
    EXPECT_EQ(sets(), "a1 a2 a3 | other");
}
