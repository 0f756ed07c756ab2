#include "KXScriptedDialogs.h"
#include "ToolTest.h"
#include "largestDifference.h"
#include "layers/KXLayer.h"
#include "time/threads.h"
#include "tools/clone/KXCloneAndStampSettings.h"
#include "tools/denoise/KXDenoiseModeViewController.h"
#include "tools/erase/KXEraseModeOptionSegment.h"
#include "turnedCrop.h"

#include <QDir>
#include <QLabel>

#include <numeric>

// Clone and stamp, erase, and noise reduction: what all of them do to a document, and what each
// does on the canvas.

namespace {

struct Photographed {
    int orientation = 1;
    std::optional<HWNCropDescription> crop{};
    bool isAdjusted = false; // by a layer above the photograph
};

// A photograph of 1200 x 800 pixels, half as large on the canvas: the one at (x, y) from its top
// left is seen at (40 + x / 2, 40 + y / 2).
class RepairToolsTest : public ToolTest {
protected:
    RepairToolsTest()
    {
        canvas.contentView()->activateWindow(); // the lasso wants the focus
        EXPECT_TRUE(QTest::qWaitForWindowActive(canvas.contentView()));
        QImage photograph(1200, 800, QImage::Format_RGB32);
        for (int y = 0; y < 800; ++y)
            for (int x = 0; x < 1200; ++x)
                photograph.setPixelColor(x, y,
                    QColor(128 + int(60 * std::sin(x / 19.)), 128 + int(60 * std::sin(y / 17.)),
                        100 + (x + y) / 25));
        for (int y = 360; y < 440; ++y) // a thing that disturbs, in the middle
            for (int x = 570; x < 630; ++x)
                photograph.setPixelColor(x, y, Qt::red);
        photograph.save(folder.filePath("photograph.png"));
    }

    void open(const Photographed& look = {})
    {
        const auto picture
            = loadedPicture({QUrl::fromLocalFile(folder.filePath("photograph.png"))});
        picture->setOrientationSilent(look.orientation);
        picture->setCropDescription(look.crop);
        if (look.isAdjusted) {
            const auto layer = picture->createLayer();
            layer->addLayer(picture->effectsProvider()->makeAdjustmentLayerWithIdentifier(
                "HDRBasicAdjustmentLayer", layer));
            layer->subLayers()
                .back()
                ->effects()
                .front()
                ->parameterWithIdentifier("Exposure")
                ->setValue(30);
            picture->setActiveLayer(picture->initialLayer());
        }
        show(picture);
    }

    void click(QPoint place, Qt::KeyboardModifiers keys = {})
    {
        QTest::mouseClick(canvas.imageView, Qt::LeftButton, keys, place);
        QCoreApplication::processEvents(); // what was registered owns the changes of one turn
    }
    // What disturbs is in the middle of the view, whichever way the photograph lies.
    static constexpr QPoint middle{340, 240};
    void repair(KXMode mode)
    {
        if (mode == KXModeDenoise) {
            auto& settings = *state->settings<KXDenoiseSettings>();
            settings.applyStrengthPreset(settings.presets.back());
            QCoreApplication::processEvents();
            return;
        }
        if (mode == KXModeClone) {
            state->settings<KXCloneAndStampSettings>()->setBrushRadius(80);
            click(middle - QPoint(140, 100));
        } else {
            state->settings<KXEraseSettings>()->setBrushRadius(60);
        }
        click(middle);
        if (mode == KXModeErase)
            erase();
    }
    void erase()
    {
        optionsAs<KXEraseModeOptionSegment>().eraseMarkedButton->click();
        EXPECT_TRUE(processEventsUntil(
            [&] { return document->historyManager()->undoActionName() == "Erase: Apply"; }));
    }
    bool isMarked(QPoint place) const
    {
        return maskAt(place, *state->workingProcessor()->editedLayer()->mask()) > 0;
    }
    QImage shown() const
    {
        QEvent leave(QEvent::Leave); // without the pointer
        QApplication::sendEvent(canvas.imageView, &leave);
        return canvas.imageView->grab().toImage().convertToFormat(QImage::Format_RGB32);
    }

    QImage sharp() const // what stays when nothing better comes
    {
        canvas.road().updatePreview();
        QImage picture = shown();
        QElapsedTimer rest;
        rest.start();
        EXPECT_TRUE(processEventsUntil([&] {
            if (const QImage next = shown();
                next != picture || state->workingProcessor()->isProcessing()) {
                picture = next;
                rest.restart();
            }
            return rest.elapsed() > 300;
        }));
        return picture;
    }

    QTemporaryDir folder;
};

// Small pictures still find their place.
class FullMemory : public cv::MatAllocator {
public:
    FullMemory() { cv::Mat::setDefaultAllocator(this); }
    ~FullMemory() override { cv::Mat::setDefaultAllocator(m_former); }

    cv::UMatData* allocate(int dimensions, const int* sizes, int type, void* data, size_t* steps,
        cv::AccessFlag flags, cv::UMatUsageFlags usage) const override
    {
        const size_t pixels
            = std::accumulate(sizes, sizes + dimensions, size_t(1), std::multiplies());
        if (!data && pixels >= 1200 * 800)
            throw std::bad_alloc();
        return m_former->allocate(dimensions, sizes, type, data, steps, flags, usage);
    }
    bool allocate(cv::UMatData* data, cv::AccessFlag flags, cv::UMatUsageFlags usage) const override
    {
        return m_former->allocate(data, flags, usage);
    }
    void deallocate(cv::UMatData* data) const override { m_former->deallocate(data); }

private:
    cv::MatAllocator* const m_former = cv::Mat::getDefaultAllocator();
};

QString nameOfResult(KXMode tool)
{
    return tool == KXModeClone ? "Clone And Stamp: Apply"
        : tool == KXModeErase  ? "Erase: Apply"
                               : "Denoise: Apply";
}

} // namespace

TEST_F(RepairToolsTest, KeepTheirResultAsItWasSeen)
{
    const struct {
        const char* what;
        KXMode tool;
        Photographed look;
    } cases[] = {
        {"standing", KXModeClone, {.orientation = 6}},
        {"cropped and turned", KXModeClone, {.crop = turnedCrop()}},
        {"adjusted above", KXModeClone, {.isAdjusted = true}},
        {"all of it", KXModeErase, {6, turnedCrop(), true}},
        {"cleaned", KXModeDenoise, {6, {}, true}},
    };
    for (const auto& [what, tool, look] : cases) {
        open(look);
        const PictureState::Ref before = processor->snapshot();
        enter(tool);
        canvas.imageView->zoomToPercentage(100);
        repair(tool);
        const QImage wanted = sharp();
        const bool showsThing = QColor(wanted.pixel(middle)).hslSaturation() > 120;
        EXPECT_EQ(showsThing, tool == KXModeDenoise) << what;

        leave(true);
        EXPECT_EQ(processor->layers().size(), before->layers.size() + 1) << what;
        EXPECT_EQ(processor->activeLayer(), processor->layers().back()) << what;
        canvas.setMainModel(nullptr);
        canvas.setMainModel(document); // renders all of it again
        canvas.imageView->zoomToPercentage(100);
        EXPECT_LE(largestDifference(sharp(), wanted), 1) << what;

        EXPECT_EQ(document->historyManager()->undoActionName(), nameOfResult(tool)) << what;
        undo();
        EXPECT_EQ(processor->snapshot()->layers, before->layers) << what;
        EXPECT_FALSE(document->historyManager()->canUndo()) << what;
    }
}

TEST_F(RepairToolsTest, LeaveThePictureAlone)
{
    const struct {
        const char* what;
        KXMode tool;
        bool isUsed, apply;
    } cases[] = {{"cloned and given up", KXModeClone, true, false},
        {"nothing cloned", KXModeClone, false, true},
        {"erased and given up", KXModeErase, true, false},
        {"nothing marked", KXModeErase, false, true},
        {"cleaned and given up", KXModeDenoise, true, false}};
    for (const auto& [what, tool, isUsed, apply] : cases) {
        open();
        const PictureState::Ref before = processor->snapshot();
        enter(tool);
        if (isUsed)
            repair(tool);
        EXPECT_EQ(document->hasChanges(), isUsed) << what;
        leave(apply);
        EXPECT_EQ(processor->snapshot()->layers, before->layers) << what;
        EXPECT_FALSE(document->hasChanges()) << what;
        EXPECT_EQ(state->workingProcessor(), processor) << what;
    }
}

TEST_F(RepairToolsTest, GoOnWhenTheResultCannotBeKept)
{
    KXScriptedDialogs& dialogs = KXScriptedDialogs::install();
    for (const KXMode tool : {KXModeClone, KXModeErase, KXModeDenoise}) {
        open();
        enter(tool);
        repair(tool);
        const QString folderOfDocument = document->pictureHistory()->resourcesPath();
        QDir(folderOfDocument).removeRecursively();
        ASSERT_TRUE(QFile(folderOfDocument).open(QIODevice::WriteOnly)); // no folder any more
        dialogs.alertAnswers = {{}};
        state->onSubbarApplyOrCancel(true);
        wait(tool);
        EXPECT_TRUE(dialogs.alertAnswers.empty()) << tool;
        EXPECT_TRUE(document->historyManager()->canUndo()) << tool << ": its steps are gone";
        EXPECT_EQ(processor->layers().size(), 1) << tool;

        QFile::remove(folderOfDocument);
        leave(true);
        EXPECT_EQ(processor->layers().size(), 2) << tool;
    }
}

TEST_F(RepairToolsTest, GoOnWithoutMemoryForTheResult)
{
    KXScriptedDialogs& dialogs = KXScriptedDialogs::install();
    for (const KXMode tool : {KXModeClone, KXModeErase, KXModeDenoise}) {
        open();
        enter(tool);
        repair(tool);
        if (tool == KXModeErase)
            click(middle + QPoint(100, 0)); // more to erase on the way out
        dialogs.alertAnswers = {{}};
        {
            const FullMemory memory;
            state->onSubbarApplyOrCancel(true);
            wait(tool);
        }
        EXPECT_TRUE(dialogs.alertAnswers.empty()) << tool;
        leave(true);
        EXPECT_EQ(processor->layers().size(), 2) << tool;
    }
}

TEST_F(RepairToolsTest, AreLeftWithoutAPicture)
{
    KXScriptedDialogs& dialogs = KXScriptedDialogs::install();
    for (const KXMode tool : {KXModeClone, KXModeErase, KXModeDenoise}) {
        open();
        document->setImageProcessor(std::make_shared<KXImageProcessor>()); // holds none
        dialogs.alertAnswers = {{}};
        state->transitStartWithRelease(tool);
        EXPECT_TRUE(processEventsUntil([&] { return dialogs.alertAnswers.empty(); })) << tool;
        wait(KXModeHand);
    }
}

TEST_F(RepairToolsTest, EndWithTheirDocument)
{
    const struct {
        const char* what;
        KXMode tool;
        std::function<void()> work;
    } cases[] = {
        {"while it is entered", KXModeHand,
            [this] { state->transitStartWithRelease(KXModeErase); }},
        {"while it erases", KXModeErase,
            [this] {
                click(middle);
                optionsAs<KXEraseModeOptionSegment>().eraseMarkedButton->click();
            }},
        {"on the way to the next tool", KXModeClone,
            [this] {
                repair(KXModeClone);
                state->transitStartWithRelease(KXModeErase);
            }},
    };
    for (const auto& [what, tool, work] : cases) {
        open();
        if (tool != KXModeHand)
            enter(tool);
        work();
        const std::weak_ptr<KXDocument> closed = document;
        strip.setMainModel(nullptr);
        canvas.setMainModel(nullptr);
        document = nullptr;
        state = nullptr;
        processor = nullptr;
        EXPECT_TRUE(processEventsUntil([&] { return closed.expired(); })) << what;
    }
}

// ---- clone and stamp

TEST_F(RepairToolsTest, TakesEachStrokeBackWithItsSource)
{
    open();
    enter(KXModeClone);
    const auto hint
        = [this] { return canvas.contentView()->findChild<QLabel*>("messageTextField")->text(); };
    const auto steps = [this] { return document->historyManager()->currentLevelOfHistory(); };
    EXPECT_FALSE(hint().isEmpty());
    click({200, 200});
    EXPECT_TRUE(hint().isEmpty());
    EXPECT_EQ(steps(), 0);
    click({400, 200});
    click({420, 220});
    EXPECT_EQ(steps(), 2);
    click({300, 300}, Qt::ControlModifier);
    EXPECT_EQ(steps(), 2) << "another source";
    click({500, 300});
    EXPECT_EQ(steps(), 3);

    for (int i = 0; i < 3; ++i)
        undo();
    EXPECT_FALSE(hint().isEmpty());
    click({400, 200});
    EXPECT_FALSE(document->historyManager()->canUndo()) << "a source again";
}

// ---- erase

TEST_F(RepairToolsTest, MarksWhatTheLassoSurrounds)
{
    for (const int orientation : {1, 2, 3, 4, 5, 6, 7, 8}) {
        open({.orientation = orientation, .crop = turnedCrop()});
        enter(KXModeErase);
        optionsAs<KXEraseModeOptionSegment>().poligonButton->click();
        for (const QPoint corner :
            {QPoint(-60, -90), {-20, -90}, {-20, -40}, {-60, -40}, {-60, -90}}) {
            QWidget& window = *canvas.imageView->window();
            QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {},
                canvas.imageView->mapTo(&window, middle + corner));
            state->brushInUse()->flagsChanged(Qt::AltModifier); // means nothing to the lasso
        }
        EXPECT_TRUE(isMarked(middle + QPoint(-40, -65))) << orientation;
        EXPECT_FALSE(isMarked(middle + QPoint(40, 65))) << orientation;
    }
}

TEST_F(RepairToolsTest, MarksFromWhereTheKeyIsLetGo)
{
    open();
    enter(KXModeErase);
    QTest::mousePress(canvas.imageView, Qt::LeftButton, Qt::ControlModifier, middle);
    moveMouse(*canvas.imageView, middle + QPoint(50, 0));
    EXPECT_FALSE(document->historyManager()->canUndo()) << "there was nothing to take away";
    state->brushInUse()->flagsChanged({});
    moveMouse(*canvas.imageView, middle + QPoint(100, 0));
    QTest::mouseRelease(canvas.imageView, Qt::LeftButton, {}, middle + QPoint(100, 0));
    EXPECT_TRUE(isMarked(middle + QPoint(100, 0)));
    EXPECT_FALSE(isMarked(middle));
    EXPECT_FALSE(isMarked(middle + QPoint(0, 100)));
}

TEST_F(RepairToolsTest, IsNoHandWhenItIsChosenAgain)
{
    open();
    enter(KXModeErase);
    click(middle);
    QTest::keyPress(canvas.imageView, Qt::Key_Space);
    leave(true);
    enter(KXModeErase);
    EXPECT_TRUE(optionsAs<KXEraseModeOptionSegment>().brushButton->isChecked());
}

TEST_F(RepairToolsTest, ErasesWhatIsStillMarked)
{
    open();
    enter(KXModeErase);
    click(middle);
    EXPECT_EQ(document->historyManager()->undoActionName(), "Erase: Brush Stroke");
    erase();
    undo();
    EXPECT_EQ(state->workingProcessor()->layers().size(), 2);
    EXPECT_FALSE(state->workingProcessor()->editedLayer()->isMaskEmpty()) << "to be marked better";
    leave(true);
    EXPECT_EQ(processor->layers().size(), 2);
}

// ---- noise reduction

TEST_F(RepairToolsTest, ReducesNoiseAsThePhotographNeedsIt)
{
    const std::vector<KXDenoisePreset> presets = strengthPresets();
    const struct {
        double isoSpeed;
        bool isAppleCamera;
        const char* wanted;
    } cases[] = {{0, false, "light"}, {800, false, "medium"}, {800, true, "strong"},
        {6400, false, "strong"}, {-1, false, "light"}, {1e9, true, "very_strong"}};
    for (const auto& [isoSpeed, isAppleCamera, wanted] : cases)
        EXPECT_EQ(strengthPresetForISO(presets, isoSpeed, isAppleCamera)->identifier, wanted)
            << isoSpeed;
    EXPECT_EQ(strengthPresetForISO({}, 100, false), nullptr);
    const KXDenoisePreset byHand({{"ISOMinValue", 100}, {"ISOMaxValue", 100}});
    EXPECT_FALSE(byHand.fits(100, false));

    open();
    const auto* line = childOf<KXSSplitLineView>(canvas.view());
    for (int i = 0; i < 9; ++i)
        line->arrowKeyBlock(-1); // the hand had it elsewhere
    enter(KXModeDenoise);
    const auto& options = optionsAs<KXDenoiseModeViewController>();
    EXPECT_EQ(options.btnStrenthPresets->text(), "Light");
    EXPECT_EQ(canvas.imageView->shownScale(), 2);
    EXPECT_TRUE(state->isCompareEnabled());
    EXPECT_NEAR(line->geometry().center().x(), middle.x(), 6);
    EXPECT_FALSE(childOf<QWidget>(canvas.view(), "beforeAfterLabelsContainer")->isVisible());
    EXPECT_FALSE(document->historyManager()->canUndo());

    repair(KXModeDenoise);
    EXPECT_EQ(options.btnStrenthPresets->text(), "Very Strong");
    for (const double amount : {60, 0}) {
        options.sliderView->dragTo(amount);
        QCoreApplication::processEvents();
    }
    EXPECT_EQ(document->historyManager()->undoActionName(), "Amount");
    EXPECT_EQ(document->historyManager()->additionalInfoOfLevel(2), "60");
    undo();
    EXPECT_EQ(options.sliderView->value(), 60) << "each drag is a step";
    undo();
    EXPECT_EQ(options.sliderView->value(), 100);
    undo();
    EXPECT_EQ(options.btnStrenthPresets->text(), "Light");

    options.sliderView->changeValue(0);
    leave(true);
    EXPECT_EQ(processor->layers().size(), 1) << "nothing of it was wanted";
    EXPECT_FALSE(state->isCompareEnabled());
}

TEST_F(RepairToolsTest, KeepsNothingThatWasCancelledAtTheLastMoment)
{
    open();
    state->currentWindow = canvas.contentView()->window();
    enter(KXModeDenoise);
    state->onSubbarApplyOrCancel(true);
    waitForBackgroundBlocks(); // the result is there, but nobody has been told
    state->currentWindow->findChild<QPushButton*>("cancelButton")->click();
    wait(KXModeDenoise);
    EXPECT_EQ(processor->layers().size(), 1);
    leave(true);
    EXPECT_EQ(processor->layers().size(), 2);
}
