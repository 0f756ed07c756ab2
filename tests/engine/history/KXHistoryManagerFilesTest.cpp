#include "history/KXHistoryManager.h"

#include "FullDisk.h"
#include "files/KXFileWrapper.h"
#include "photograph.h"
#include "picturefiles/TextureFile.h"
#include "propertylists/KXPropertyList.h"
#include "wait.h"

#include <QTemporaryDir>

#include <opencv2/core.hpp>

// One layer with a mask, which is enough to need files.
class MaskedPicture : public KXHistoryDelegate {
public:
    MaskedPicture() { show(1, {}); }

    void show(double amount, const MaskPixels& pixels)
    {
        const auto mask = std::make_shared<MaskState>();
        mask->pixels = pixels;
        const auto layer = std::make_shared<LayerState>();
        layer->id = 1;
        layer->amount = amount;
        layer->mask = mask;
        layer->source = photograph();
        const auto state = std::make_shared<PictureState>();
        state->layers = {layer};
        state->canvasSize = {40, 30};
        m_state = state;
    }

    void addLayer(const Source::Ref& source, const QString& textureName)
    {
        const auto layer = std::make_shared<LayerState>();
        layer->id = 2;
        layer->mask = std::make_shared<MaskState>();
        layer->source = source;
        layer->textureName = textureName;
        const auto state = std::make_shared<PictureState>(*m_state);
        state->layers.push_back(layer);
        m_state = state;
    }

    double amount() const { return m_state->layers[0]->amount; }
    const MaskPixels& pixels() const { return m_state->layers[0]->mask->pixels; }

    PictureState::Ref historySnapshot() const override { return m_state; }
    void restoreHistorySnapshot(PictureState::Ref state) override { m_state = state; }

private:
    PictureState::Ref m_state;
};

static cv::Mat gradient()
{
    cv::Mat plane(30, 40, CV_16UC1);
    for (int y = 0; y < plane.rows; ++y)
        for (int x = 0; x < plane.cols; ++x)
            plane.at<quint16>(y, x) = 1000 * y + x;
    return plane;
}

class KXHistoryManagerFilesTest : public testing::Test {
protected:
    KXHistoryManagerFilesTest()
    {
        history.setDelegate(picture);
        const MaskPixels mask = MaskPixels::fromPlane(gradient());
        change("Mask", 1, mask);
        change("Half", 0.5, mask);
        change("Black", 0.5, MaskPixels({40, 30}, 0));
        history.undo();
    }

    void change(const char* name, double amount, const MaskPixels& mask)
    {
        history.willChange(name);
        picture->show(amount, mask);
    }

    static int fileCount(const QString& folder)
    {
        return QDir(folder).entryList(QDir::Files).size();
    }

    // As a document does it: the dictionary as a list, the folder as files.
    static bool open(KXHistoryManager& opened, const QVariantMap& dictionary, const QString& folder)
    {
        const Result<QVariant> list = KXPropertyList::fromData(KXPropertyList::toData(dictionary));
        const Result<KXFileWrapper> files = KXFileWrapper::read(folder);
        return list && files && opened.applyHistoryDict(list->toMap(), false)
            && files->mergeToDirrectory(opened.historyPath());
    }

    std::shared_ptr<MaskedPicture> picture = std::make_shared<MaskedPicture>();
    KXHistoryManager history;
};

TEST_F(KXHistoryManagerFilesTest, ComesBackFromADocument)
{
    history.saveCurrentSatateIfNeaded();
    KXHistoryManager opened;
    ASSERT_TRUE(open(opened, *history.storingOfHistory(true)(), history.storedHistoryPath()));
    EXPECT_EQ(fileCount(history.historyPath() + "/masks"), 2); // two levels share one
    EXPECT_EQ(opened.levelOfHistoryNeededToApply(), 2);

    const auto reopened = std::make_shared<MaskedPicture>();
    opened.setDelegate(reopened);
    opened.restoreHistory();
    EXPECT_EQ(opened.levelOfHistoryNeededToApply(), KXNotFound);
    EXPECT_EQ(reopened->amount(), 0.5);
    EXPECT_EQ(cv::norm(reopened->pixels().plane(), gradient(), cv::NORM_INF), 0);
    EXPECT_EQ(opened.currentLevelOfHistory(), opened.lastSavedLevel());
    EXPECT_EQ(opened.redoActionName(), "Black");
    opened.redo();
    EXPECT_TRUE(reopened->pixels().isBlack());
    opened.setCurrentLevelOfHistory(0);
    EXPECT_FALSE(reopened->pixels().exist());
}

TEST_F(KXHistoryManagerFilesTest, GivesTheCurrentLevelAlone)
{
    const QVariantMap dictionary = *history.storingOfHistory(false)();
    KXHistoryManager opened;
    ASSERT_TRUE(open(opened, dictionary, history.storedHistoryPath()));
    EXPECT_EQ(fileCount(opened.historyPath() + "/levels"), 1);
    EXPECT_EQ(fileCount(opened.historyPath() + "/masks"), 1);

    const auto reopened = std::make_shared<MaskedPicture>();
    opened.setDelegate(reopened);
    opened.restoreHistory();
    EXPECT_EQ(opened.levelsOfHistory(), 1);
    EXPECT_EQ(opened.actionNameOfLevel(0), "Half");
    EXPECT_EQ(reopened->amount(), 0.5);
    EXPECT_EQ(cv::norm(reopened->pixels().plane(), gradient(), cv::NORM_INF), 0);
}

TEST_F(KXHistoryManagerFilesTest, RefusesDamagedDictionaries)
{
    const QVariantMap whole = *history.storingOfHistory(true)();
    const auto levels = [](const QString& file) {
        return QVariantList{QVariantMap{{"name", "Original"}, {"state", file}}};
    };
    const std::pair<const char*, QVariant> wrong[] = {
        {"levels", QVariantList()},
        {"levels", "text"},
        {"levels", levels("../levels/a.plist")},
        {"levels", levels("")},
        {"currentLevel", 4},
        {"currentLevel", -1},
        {"version", 2},
        {"cachedTexturesDict", QVariantMap{{"/a.cube", "/etc/passwd"}}},
    };
    for (const auto& [key, value] : wrong) {
        QVariantMap damaged = whole;
        damaged[key] = value;
        EXPECT_FALSE(history.applyHistoryDict(damaged, false)) << key;
    }
    QVariantMap withoutFile = whole;
    withoutFile["levels"] = levels("missing.plist");
    withoutFile["currentLevel"] = 0;
    EXPECT_FALSE(history.applyHistoryDict(withoutFile, true));
    EXPECT_EQ(history.levelsOfHistory(), 4);
    EXPECT_EQ(history.levelOfHistoryNeededToApply(), KXNotFound);
}

// Of the steps Original, Mask, Half and Black a document shows the third.
TEST_F(KXHistoryManagerFilesTest, LeavesDamagedStepsOut)
{
    const QVariantMap dictionary = *history.storingOfHistory(true)();
    const struct {
        const char* what;
        std::vector<int> damagedSteps;
        int sizeOfMasks; // that is left, in bytes
        RestoredStep restored;
        double amount;
        QStringList names;
        int current;
    } cases[] = {
        {"nothing", {}, 100000, RestoredStep::Kept, 0.5, {"Original", "Mask", "Half", "Black"}, 2},
        {"other steps", {1, 3}, 100000, RestoredStep::Kept, 0.5, {"Original", "Half"}, 1},
        {"the shown one", {2}, 100000, RestoredStep::Earlier, 1, {"Original", "Mask", "Black"}, 1},
        {"all masks", {}, 50, RestoredStep::Earlier, 1, {"Original"}, 0},
        {"all but an undone step", {0, 1, 2}, 100000, RestoredStep::None, 0.25,
            {"Original", "Black"}, 0},
        {"all steps", {0, 1, 2, 3}, 100000, RestoredStep::None, 0.25, {"Original"}, 0},
    };
    for (const auto& [what, damagedSteps, sizeOfMasks, restored, amount, names, current] : cases) {
        KXHistoryManager opened;
        ASSERT_TRUE(open(opened, dictionary, history.storedHistoryPath()));
        for (const int step : damagedSteps)
            QFile::resize(opened.historyPath() + "/levels/"
                    + dictionary["levels"].toList()[step].toMap()["state"].toString(),
                20);
        for (const QFileInfo& mask :
            QDir(opened.historyPath() + "/masks").entryInfoList(QDir::Files))
            QFile::resize(mask.filePath(), std::min<qint64>(mask.size(), sizeOfMasks));

        const auto reopened = std::make_shared<MaskedPicture>();
        reopened->show(0.25, {});
        opened.setDelegate(reopened);
        EXPECT_EQ(opened.restoreHistory(), restored) << what;
        EXPECT_EQ(reopened->amount(), amount) << what;
        QStringList left;
        for (qint64 level = 0; level < opened.levelsOfHistory(); ++level)
            left << opened.actionNameOfLevel(level);
        EXPECT_EQ(left, names) << what;
        EXPECT_EQ(opened.currentLevelOfHistory(), current) << what;
        EXPECT_EQ(opened.lastSavedLevel(), current) << what;
    }
}

TEST_F(KXHistoryManagerFilesTest, PassesOverStepsThatBreakMeanwhile)
{
    KXHistoryManager opened;
    ASSERT_TRUE(open(opened, *history.storingOfHistory(true)(), history.storedHistoryPath()));
    const auto reopened = std::make_shared<MaskedPicture>();
    opened.setDelegate(reopened);
    opened.restoreHistory();
    const QString broken
        = history.storingOfHistory(true)()->value("levels").toList()[1].toMap()["state"].toString();
    ASSERT_TRUE(QFile::remove(opened.historyPath() + "/levels/" + broken));
    opened.undo();
    EXPECT_EQ(reopened->amount(), 1);
    EXPECT_EQ(opened.currentLevelOfHistory(), 0);
    EXPECT_EQ(opened.levelsOfHistory(), 3);
    opened.redo();
    EXPECT_EQ(reopened->amount(), 0.5);
    EXPECT_EQ(opened.currentLevelOfHistory(), opened.lastSavedLevel());
}

TEST_F(KXHistoryManagerFilesTest, DropsTheFilesOfStepsThatAreCutOff)
{
    history.saveCurrentSatateIfNeaded();
    EXPECT_EQ(fileCount(history.historyPath() + "/masks"), 2);
    change("Other", 0.1, {});
    ASSERT_TRUE(history.storingOfHistory(true)());
    EXPECT_EQ(fileCount(history.historyPath() + "/masks"), 1);
    EXPECT_EQ(fileCount(history.historyPath() + "/levels"), 4);
}

TEST_F(KXHistoryManagerFilesTest, ReadsPicturesAgainThatOnlyDistantStepsHold)
{
    std::vector<std::weak_ptr<const Source>> pictures;
    const qint64 before = history.currentLevelOfHistory();
    for (int count = 0; count < 4; ++count) {
        PictureFile file;
        file.pixels = cv::Mat(30, 40, CV_16UC3, cv::Scalar::all(10000));
        file.profile = ColorProfile::working();
        file.info.size = {40, 30};
        const QString path = history.newTexturePathWithExtension("tif");
        ASSERT_TRUE(writeTexture(file, path));
        file.info.size = {10000, 6000}; // for which these are a first look
        const Source::Ref source = Source::fromFile(file);
        pictures.push_back(source);
        history.willChange("Add");
        picture->addLayer(source, QFileInfo(path).fileName());
        history.willChange("Remove");
        picture->show(0.5, {});
    }
    ASSERT_TRUE(processEventsUntil([&] { return pictures[0].expired(); }));
    EXPECT_FALSE(pictures[2].expired());

    ASSERT_TRUE(history.storingOfHistory(true)());
    history.setCurrentLevelOfHistory(before + 1);
    const auto& layers = picture->historySnapshot()->layers;
    ASSERT_EQ(layers.size(), 2u);
    ASSERT_TRUE(layers[1]->source);
    EXPECT_EQ(layers[1]->source->info().size, QSize(40, 30));
}

TEST_F(KXHistoryManagerFilesTest, MeasuresWhatADocumentWouldTake)
{
    QFile original(history.newTexturePathWithExtension("jpg"));
    ASSERT_TRUE(original.open(QIODevice::WriteOnly));
    original.write(QByteArray(100000, 'a'));
    original.close();
    QTemporaryDir outside;
    ASSERT_TRUE(QFile::rename(original.fileName(), outside.filePath("a.jpg")));
    history.updateCacheTextureWithPath(outside.filePath("a.jpg"));

    QList<double> sizes;
    for (const bool allSteps : {true, false})
        for (const bool withOriginals : {true, false})
            history.historySizeInBytesAllSteps(
                allSteps, withOriginals, [&](double bytes) { sizes << bytes; });
    EXPECT_TRUE(sizes.isEmpty()); // never within the call
    ASSERT_TRUE(processEventsUntil([&] { return sizes.size() == 4; }));
    std::sort(sizes.begin(), sizes.end());
    EXPECT_GT(sizes[0], 2 * 40 * 30 / 10); // one step without the original
    EXPECT_GT(sizes[1], sizes[0]);
    EXPECT_EQ(sizes[2] - sizes[0], 100000);
    EXPECT_EQ(sizes[3] - sizes[1], 100000);
}

TEST_F(KXHistoryManagerFilesTest, TellsOnceThatTheDiskIsFull)
{
    QStringList told;
    history.writingDidFail = [&](const Failure& reason) { told << reason.text; };
    const auto changeSteps = [this] {
        for (const double amount : {0.1, 0.2, 0.3, 0.4})
            change("Amount", amount, picture->pixels());
    };
    for (const int times : {1, 2}) {
        {
            const FullDisk disk;
            changeSteps();
            EXPECT_TRUE(processEventsUntil([&] { return told.size() == times; }));
        }
        const QString steps = history.historyPath() + "/levels";
        const int before = fileCount(steps);
        changeSteps();
        // The newest file may still be empty, but the one before it is whole.
        EXPECT_TRUE(processEventsUntil([&] { return fileCount(steps) > before + 1; }));
        processTurns();
        EXPECT_EQ(told.size(), times);
    }
}

TEST_F(KXHistoryManagerFilesTest, LeavesNothingBehind)
{
    QString path;
    {
        KXHistoryManager ended;
        path = ended.resourcesPath();
        EXPECT_TRUE(QFileInfo(path).isDir());
        KXHistoryManager::clearHistoryStore(); // only what earlier runs have left
        EXPECT_TRUE(QFileInfo(path).isDir());
    }
    EXPECT_FALSE(QFileInfo::exists(path));

    const QString broken = QFileInfo(path + "/../../../../broken").absoluteFilePath();
    QDir().mkpath(QDir::cleanPath(broken) + "/history/all");
    KXHistoryManager::clearHistoryStore();
    EXPECT_FALSE(QFileInfo::exists(QDir::cleanPath(broken)));
}
