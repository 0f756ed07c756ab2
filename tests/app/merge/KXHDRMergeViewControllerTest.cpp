#include "merge/KXHDRMergeViewController.h"

#include "canvas/screenColors.h"
#include "children.h"
#include "commands/KXUIReaction.h"
#include "controls/KXPopUpButton.h"
#include "document/KXLyrDocument.h"
#include "merge/KXHDRPreviewItem.h"
#include "picturefiles/KXImageUtils.h"
#include "presets/ThumbnailCache.h"
#include "sheets/KXProgress.h"
#include "tables/KXMode.h"
#include "testScene.h"
#include "time/threads.h"
#include "views/subviews.h"
#include "wait.h"
#include "window/KXWindowController.h"

#include <QTemporaryDir>
#include <QTest>

class MergeDialogTest : public testing::Test {
protected:
    // Without seconds the file doesn't say how it was exposed.
    QUrl photograph(const QString& name, double seconds,
        const cv::Mat& pixels = {60, 90, CV_32FC3, cv::Scalar::all(0.5)})
    {
        const auto image = std::make_shared<KXImage>(pixels, ColorProfile::withCode(1));
        const QVariantMap exif{{"ExposureTime", seconds}};
        const QString path = folder.filePath(name);
        EXPECT_EQ(KXImageUtils::writeImage(image, path, "public.jpeg", {},
                      seconds > 0 ? QVariantMap{{"{Exif}", exif}} : QVariantMap()),
            QString());
        return QUrl::fromLocalFile(path);
    }

    // An exposure of a scene that says what the camera was set to, unless that is 0.
    QUrl exposure(const QString& name, double stops, double seconds)
    {
        const cv::Mat pixels = testScene::exposed(testScene::scene(5), {}, stops, CV_16U);
        return photograph(name, seconds, pixels);
    }

    void open(const QList<QUrl>& urls)
    {
        document->appState()->transitStartWithRelease(KXModeHDRMerge);
        dialog = std::make_unique<KXHDRMergeViewController>(document, urls);
        window.resize(800, 600);
        embedInContainer(dialog->contentView(), &window);
        window.show();
        dialog->hdrMergeControllerShow();
    }
    void show(const QList<QUrl>& urls)
    {
        open(urls);
        EXPECT_TRUE(processEventsUntil([&] {
            const auto all = cells();
            return all.size() == urls.size() && std::ranges::none_of(all, [](auto* cell) {
                return cell->spinner->isAnimating();
            });
        }));
    }

    QList<KXHDRPreviewItem*> cells() const // the visible ones, in order
    {
        auto* grid = dynamic_cast<KXSCollectionView*>(find<QWidget>("collectionView"));
        QList<KXHDRPreviewItem*> cells;
        for (const int index : grid->visibleIndexes())
            cells << static_cast<KXHDRPreviewItem*>(grid->cellAtIndex(index));
        return cells;
    }
    QStringList texts() const
    {
        QStringList texts;
        for (const KXHDRPreviewItem* cell : cells())
            texts << cell->evValueLabel->text();
        return texts;
    }
    template <class W> W* find(const char* name) const { return childOf<W>(&window, name); }
    void click(const char* name) const { find<QAbstractButton>(name)->click(); }

    const QTemporaryDir folder;
    QWidget window;
    std::shared_ptr<KXDocument> document = std::make_shared<KXLyrDocument>();
    std::unique_ptr<KXHDRMergeViewController> dialog;
};

TEST_F(MergeDialogTest, OrdersExposuresAndLeavesSomeOut)
{
    const QUrl bright = photograph("bright.jpg", 0.4), dark = photograph("dark.jpg", 0.025),
               middle = photograph("middle.jpg", 0.1);
    show({bright, dark, middle});
    EXPECT_EQ(dialog->urls(), QList<QUrl>({dark, middle, bright}));
    EXPECT_EQ(texts(), QStringList({"EV -2.0", "EV 0.0", "EV +2.0"}));
    EXPECT_EQ(dialog->hdrSettingsModel()->ghostRefImageIdx, 1);
    EXPECT_EQ(dialog->headerLabel->text(), "An HDR image will be made from these images");

    cells()[1]->deleteButton->click();
    EXPECT_EQ(dialog->urls(), QList<QUrl>({dark, bright}));
    EXPECT_EQ(dialog->hdrSettingsModel()->ghostRefImageIdx, 0);
    EXPECT_TRUE(find<QWidget>("alignmentButton")->isVisible());
    cells()[0]->deleteButton->click();
    EXPECT_EQ(texts(), QStringList({"EV +2.0"}));
    EXPECT_EQ(dialog->headerLabel->text(), "An HDR image will be made from this image");
    EXPECT_FALSE(find<QWidget>("alignmentButton")->isVisible());
    EXPECT_FALSE(cells()[0]->deleteButton->isVisible()); // one has to stay
}

TEST_F(MergeDialogTest, ReadsPicturesHardlyLargerThanTheyAreShown)
{
    QList<QUrl> urls;
    for (int i = 0; i < 9; ++i)
        urls << photograph(QString("%1.jpg").arg(i), 0.1, {800, 1200, CV_32FC3, {0.5, 0.5, 0.5}});
    const auto read = [&] {
        return ThumbnailCache::storedImageForPath(urls.back().toLocalFile())->size().width();
    };
    show(urls);
    EXPECT_EQ(read(), 300);
    window.resize(1600, 1200);
    EXPECT_TRUE(processEventsUntil([&] { return read() == 600; }));
}

TEST_F(MergeDialogTest, ShowsPicturesInTheColorsOfTheScreen)
{
    show({photograph("a.jpg", 0.1)});
    const auto shown = [this] {
        const QImage cell = cells()[0]->grab().toImage();
        return qGreen(cell.pixel(cell.width() / 2, cell.height() / 2));
    };
    const int onOrdinaryScreen = shown();
    setScreenColorsOf(window, ScreenColors::fromICC(ColorProfile::withCode(3)->icc()));
    const float light = exactlyDecoded(float(onOrdinaryScreen) / 255);
    EXPECT_NEAR(shown(), 255 * std::pow(light, 1 / 1.8), 1.5);
}

TEST_F(MergeDialogTest, MeasuresWhatFilesDontSayAndKeepsTheirOrder)
{
    const QUrl damaged = QUrl::fromLocalFile(folder.filePath("damaged.jpg"));
    ASSERT_TRUE(QFile(damaged.toLocalFile()).open(QIODevice::WriteOnly));
    const struct {
        const char* what;
        double seconds, ofLast;
        int chosenReference, reference;
    } cases[] = {
        {"nothing is told", 0, 0, 0, 0},
        {"one tells something", 0, 0.1, 1, 2},
        {"copies of one photograph tell the same", 0.1, 0.1, 1, 2},
    };
    for (const auto& [what, seconds, ofLast, chosenReference, reference] : cases) {
        QList<QUrl> urls{exposure("b.jpg", 2, seconds), exposure("c.jpg", -2, seconds),
            exposure("a.jpg", 0, ofLast)};
        if (seconds == 0)
            urls << damaged;
        open(urls);
        dialog->hdrSettingsModel()->ghostRefImageIdx = chosenReference; // before the answer
        EXPECT_TRUE(processEventsUntil([&] { return !texts().value(2).isEmpty(); })) << what;
        EXPECT_EQ(dialog->urls(), urls) << what;
        EXPECT_EQ(dialog->hdrSettingsModel()->ghostRefImageIdx, reference) << what;

        const auto shown = [this](int cell) { return texts()[cell].mid(3).toDouble(); };
        EXPECT_NEAR(shown(0), 2, 0.3) << what;
        EXPECT_NEAR(shown(1), -2, 0.3) << what;
        EXPECT_EQ(texts().mid(2), QStringList({"EV 0.0", ""}).mid(0, urls.size() - 2)) << what;
    }
}

TEST_F(MergeDialogTest, MeasuresTheOthersAnewWhenOneIsLeftOut)
{
    show({exposure("a.jpg", 2, 0), exposure("b.jpg", 0, 0), exposure("c.jpg", 4, 0),
        exposure("d.jpg", -2, 0)});
    const auto isShown = [this](const QList<double>& evs) {
        return processEventsUntil([&] {
            return std::ranges::equal(texts(), evs, [](const QString& text, double ev) {
                return !text.isEmpty() && std::abs(text.mid(3).toDouble() - ev) < 0.4;
            });
        });
    };
    EXPECT_TRUE(isShown({2, 0, 4, -2}));
    cells()[3]->deleteButton->click();
    EXPECT_TRUE(isShown({0, -2, 2}));
    EXPECT_EQ(dialog->hdrSettingsModel()->ghostRefImageIdx, 0);
}

TEST_F(MergeDialogTest, CreatesFromDarkToBrightHoweverSoon)
{
    const QUrl bright = exposure("a.jpg", 2, 0), dark = exposure("b.jpg", -2, 0),
               middle = exposure("c.jpg", 0, 0);
    open({bright, dark, middle});
    std::optional<MergeChoice> choice;
    dialog->answer = [&](const std::optional<MergeChoice>& answer) { choice = answer; };
    dialog->createHDR();
    ASSERT_TRUE(processEventsUntil([&] { return choice.has_value(); }));
    EXPECT_EQ(choice->urls, (QList<QUrl>{dark, middle, bright}));
    EXPECT_EQ(choice->settings->ghostRefImageIdx, 1);
    EXPECT_FALSE(KXProgress::isProgressActive(&window));
}

TEST_F(MergeDialogTest, RemembersChoicesButNotThoseOfOneScene)
{
    KXHDRSettings{.alignment = true, .ghostReduction = false}.store();
    const QList<QUrl> urls{photograph("a.jpg", 0.1), photograph("b.jpg", 0.4)};
    show(urls);
    click("alignmentButton");
    click("optionsButton");
    const auto* amount = dynamic_cast<KXPopUpButton*>(find<QWidget>("amountButton"));
    const auto* reference = dynamic_cast<KXPopUpButton*>(find<QWidget>("referenceImageButton"));
    ASSERT_TRUE(amount && reference);
    EXPECT_FALSE(amount->isEnabled());
    EXPECT_EQ(amount->text(), "Medium");
    EXPECT_EQ(reference->text(), "a (EV 0.0)");
    EXPECT_FALSE(find<QWidget>("colorDenoiseButton")->isVisible()); // these are no camera files

    click("deghostingButton");
    EXPECT_TRUE(amount->isEnabled());
    const auto choose = [](const KXPopUpButton* button, int tag) {
        button->popUpMenu()->choose(button->popUpMenu()->itemWithTag(tag));
    };
    choose(reference, 1);
    choose(amount, 2);
    const auto chosen = dialog->hdrSettingsModel();
    EXPECT_FALSE(chosen->alignment);
    EXPECT_TRUE(chosen->ghostReduction);
    EXPECT_EQ(chosen->ghostAmount, 2);
    EXPECT_EQ(chosen->ghostRefImageIdx, 1);

    show(urls);
    const auto next = dialog->hdrSettingsModel();
    EXPECT_FALSE(next->alignment);
    EXPECT_TRUE(next->ghostReduction);
    EXPECT_EQ(next->ghostAmount, 1);
    EXPECT_EQ(next->ghostRefImageIdx, 0);
}

TEST_F(MergeDialogTest, WorksByKeyboard)
{
    show({photograph("a.jpg", 0.1), photograph("b.jpg", 0.2), photograph("c.jpg", 0.4)});
    window.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
    const auto press = [this](int key) { QTest::keyClick(window.windowHandle(), Qt::Key(key)); };
    const auto tabTo = [&](const QWidget* view) {
        for (int i = 0; i < 9 && !view->hasFocus(); ++i)
            press(Qt::Key_Tab);
        return view->hasFocus();
    };
    ASSERT_TRUE(tabTo(cells()[0]->deleteButton));
    press(Qt::Key_Space);
    EXPECT_EQ(dialog->urls().size(), 2);
    EXPECT_TRUE(cells()[0]->deleteButton->hasFocus()); // for the next one

    ASSERT_TRUE(tabTo(find<QWidget>("optionsButton")));
    press(Qt::Key_Space);
    ASSERT_TRUE(KXSuperPopoverController::popoverControllerIfAvailable(&window));
    press(Qt::Key_Escape); // only closes the options
    EXPECT_FALSE(KXSuperPopoverController::popoverControllerIfAvailable(&window));

    std::optional<MergeChoice> choice{MergeChoice()};
    dialog->answer = [&](const std::optional<MergeChoice>& answer) { choice = answer; };
    ASSERT_TRUE(tabTo(find<QWidget>("cancelButton")));
    dialog->pressFocusedButton();
    EXPECT_FALSE(choice);
}

TEST_F(MergeDialogTest, MayEndWhileFilesAreRead)
{
    for (const bool isHiding : {false, true}) {
        dialog = std::make_unique<KXHDRMergeViewController>(
            document, QList<QUrl>{photograph("a.jpg", 0.1), photograph("b.jpg", 0.4)});
        bool isHidden = false;
        if (isHiding)
            dialog->hdrMergeControllerHideWithCompletion([&] { isHidden = true; });
        dialog = nullptr;
        EXPECT_TRUE(processEventsUntil([&] { return isHidden == isHiding; }));
        waitForBackgroundBlocks();
        QCoreApplication::processEvents();
    }
}

TEST_F(MergeDialogTest, AnswersOnceAndLeavesTheWindowWithTheMode)
{
    const QList<QUrl> darkestFirst{photograph("dark.jpg", 0.1), photograph("bright.jpg", 0.4)};
    const struct {
        const char* what;
        KXUIMark first, second;
        QList<QUrl> chosen;
    } cases[] = {
        {"Return", KXUIIdEnterReaction, KXUIIdEscReaction, darkestFirst},
        {"Escape", KXUIIdEscReaction, KXUIIdEnterReaction, {}},
    };
    KXWindowController& shared = KXWindowController::sharedWindowController();
    shared.setDocument(document);
    const auto state = document->appState();
    const auto isShown = [&] { return shared.window()->findChild<QWidget*>("createButton"); };
    for (const auto& [what, first, second, chosen] : cases) {
        int answers = 0;
        QList<QUrl> urls;
        askHowToMerge(document, {darkestFirst[1], darkestFirst[0]},
            [&](const std::optional<MergeChoice>& choice) {
                ++answers;
                urls = choice ? choice->urls : QList<QUrl>();
            });
        ASSERT_TRUE(processEventsUntil([&] { return state->currentMode() == KXModeHDRMerge; }));
        EXPECT_TRUE(isShown()) << what;
        waitForBackgroundBlocks(); // which order the exposures
        QCoreApplication::processEvents();
        for (const KXUIMark key : {first, first, second})
            KXUIReaction(*document).reactionMark(key);
        EXPECT_EQ(answers, 1) << what;
        EXPECT_EQ(urls, chosen) << what;
        state->transitStartWithRelease(KXModeLoad);
        EXPECT_TRUE(processEventsUntil([&] { return state->currentMode() == KXModeLoad; })) << what;
        EXPECT_FALSE(isShown()) << what;
    }
    document = nullptr;
    KXWindowController::endSharedWindowController();
}
