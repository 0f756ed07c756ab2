#include "batch/KXBatchOptionsViewController.h"

#include "KXScriptedDialogs.h"
#include "sliders/KXSSliderView.h"
#include "theme/theme.h"
#include "time/KXTestClock.h"
#include "wait.h"

#include <QAccessible>
#include <QCheckBox>
#include <QDialog>
#include <QDir>
#include <QTest>
#include <QVBoxLayout>

#include <gtest/gtest.h>

namespace {

struct KXBatchOptionsViewControllerTest : testing::Test, KXBatchOptionsViewController {
    KXScriptedDialogs& dialogs = KXScriptedDialogs::install();
    KXTestClock clock;
    QDialog window; // where Return presses the default button

    KXBatchOptionsViewControllerTest()
    {
        QDir(presetsFolderPath()).removeRecursively();
        items = {{{QUrl("file:///pictures/IMG_7.jpeg")}}};
        (new QVBoxLayout(&window))->addWidget(view());
        window.show();
        window.activateWindow();
        EXPECT_TRUE(QTest::qWaitForWindowActive(&window));
    }
    void TestBody() override { }

    bool isExample(const QString& text)
    {
        return processEventsUntil([&] { return fileNameSampleLabel->text() == text; });
    }
    static void choose(QComboBox* popup, const QString& title)
    {
        popup->setCurrentText(title);
        Q_EMIT popup->activated(popup->currentIndex());
    }

    static void type(QLineEdit* field, const char* text)
    {
        field->setFocus();
        field->selectAll();
        if (*text)
            QTest::keyClicks(field, text);
        else
            QTest::keyClick(field, Qt::Key_Delete);
    }
};

} // namespace

TEST_F(KXBatchOptionsViewControllerTest, ShowsWhatAFormatHas)
{
    const struct {
        const char* type;
        bool hasQuality, hasCompression, hasDepth;
        int depth;
    } cases[] = {
        {"TIFF", false, true, true, 32},
        {"PNG", false, false, true, 16},
        {"JPEG 2000", true, false, true, 16},
        {"Photoshop", false, false, true, 16},
        {"PDF", false, false, false, 8},
        {"JPEG", true, false, false, 8},
    };
    choose(typePopupButton, "TIFF");
    choose(depthPopupButton, "32 bits");
    for (const auto& [title, hasQuality, hasCompression, hasDepth, depth] : cases) {
        choose(typePopupButton, title);
        EXPECT_EQ(jpegQualitySlider->isVisibleTo(view()), hasQuality) << title;
        EXPECT_EQ(tiffCompressionPopupButton->isVisibleTo(view()), hasCompression) << title;
        EXPECT_EQ(depthPopupButton->isVisibleTo(view()), hasDepth) << title;
        EXPECT_EQ(batchOptions.depth, depth) << title;
    }
    EXPECT_TRUE(isExample("Example: IMG_7.jpg"));

    jpegQualitySlider->dragTo(40);
    EXPECT_EQ(batchOptions.compressionQuality, 0.4);
}

TEST_F(KXBatchOptionsViewControllerTest, SizesBeginWithThatOfTheFirstPicture)
{
    setDefaultImageSize({4000, 6000});
    EXPECT_FALSE(dontEnlargeCheckbox->isEnabled());
    EXPECT_TRUE(dontEnlargeCheckbox->isChecked());

    choose(sizeToFitPopupButton, "Long edge");
    EXPECT_EQ(batchOptions.longEdge, 6000);
    EXPECT_EQ(longEdgeTextField->text(), "6000");
    EXPECT_FALSE(dontEnlargeCheckbox->isChecked());

    choose(sizeToFitPopupButton, "Width and height");
    EXPECT_EQ(batchOptions.dimensions, QSize(4000, 6000));
    type(dimensionsWidthTextField, "640");
    setDefaultImageSize({100, 100});
    choose(sizeToFitPopupButton, "Original size");
    choose(sizeToFitPopupButton, "Width and height");
    EXPECT_EQ(batchOptions.dimensions, QSize(640, 6000)); // a chosen size stays
}

TEST_F(KXBatchOptionsViewControllerTest, KeepsSizesWithinTheirLimits)
{
    choose(sizeToFitPopupButton, "Width and height");
    const struct {
        const char* typed;
        int expected;
        bool isWarned;
    } cases[] = {{"640", 640, false}, {"50.7", 50, false}, {"12", 50, true}, {"20000", 15000, true},
        {"15000.5", 15000, true}, {"", 50, true}};
    for (const auto& [typed, expected, isWarned] : cases) {
        type(dimensionsWidthTextField, typed);
        EXPECT_EQ(batchOptions.dimensions.width(), expected) << typed;
        EXPECT_EQ(dimensionsWidthTextField->text(), typed); // not changed under the hand
        EXPECT_EQ(sizeLimitsLabel->isVisibleTo(view()), isWarned) << typed;

        QTest::keyClick(dimensionsWidthTextField, Qt::Key_Tab);
        EXPECT_EQ(dimensionsWidthTextField->text(), QString::number(expected)) << typed;
        EXPECT_FALSE(sizeLimitsLabel->isVisibleTo(view())) << typed;
    }
}

TEST_F(KXBatchOptionsViewControllerTest, NamesFilesWhileTyping)
{
    type(prefixStringLabel, "Rome #-");
    EXPECT_TRUE(isExample("Example: Rome 1-IMG_7.jpg"));
    type(prefixCounterLabel, "12");
    EXPECT_TRUE(isExample("Example: Rome 12-IMG_7.jpg"));
    type(prefixCounterLabel, "");
    EXPECT_EQ(prefixCounterLabel->text(), "1"); // there is always a number
    type(basenameStringLabel, "../x");
    EXPECT_TRUE(isExample("Example: Rome 1-.._x.jpg"));
}

TEST_F(KXBatchOptionsViewControllerTest, ReturnEndsTheEditingAndStartsNothing)
{
    int starts = 0;
    startCallback = [&](const KXBatchOptions&) { ++starts; };
    for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Escape}) {
        type(suffixStringLabel, "a");
        QTest::keyClick(suffixStringLabel, key);
        clock.advance(0);
        EXPECT_FALSE(suffixStringLabel->hasFocus());
        EXPECT_EQ(batchOptions.suffixNamingOptions.stringValue, "a");
    }
    EXPECT_EQ(starts, 0);
    EXPECT_TRUE(window.isVisible());
}

TEST_F(KXBatchOptionsViewControllerTest, MayEndWhileATextIsEdited)
{
    const auto typeOn = [&](KXBatchOptionsViewController& screen, QWidget* page) {
        (new QVBoxLayout(page))->addWidget(screen.view());
        window.layout()->addWidget(page);
        page->show();
        type(screen.suffixStringLabel, "a");
        EXPECT_TRUE(screen.suffixStringLabel->hasFocus());
    };
    auto screen = std::make_unique<KXBatchOptionsViewController>();
    typeOn(*screen, new QWidget);
    screen.reset();

    KXBatchOptionsViewController other;
    const auto page = std::make_unique<QWidget>(); // ends before the screen
    typeOn(other, page.get());
}

// What a screen reader says: the label beside a control, else its own name.
static QString spokenName(QWidget* view)
{
    const auto* control = QAccessible::queryAccessibleInterface(view);
    const auto labels = control->relations(QAccessible::Label);
    return (labels.isEmpty() ? control : labels[0].first)->text(QAccessible::Name);
}

TEST_F(KXBatchOptionsViewControllerTest, TabReachesControlsThatHaveNames)
{
    choose(typePopupButton, "TIFF");
    choose(sizeToFitPopupButton, "Width and height");
    QStringList names;
    addPresetButton->setFocus();
    for (QWidget* view = addPresetButton; names.size() < 30; view = QApplication::focusWidget()) {
        names << spokenName(view);
        if (view == startButton)
            break;
        QTest::keyClick(view, Qt::Key_Tab);
    }
    EXPECT_EQ(names.join(", ").toStdString(),
        "Save as Preset, File type, Compression, Bit depth, Color space, Resize to, Width, Height, "
        "Don't enlarge, Prefix, First number of the prefix, Name, First number of the name, "
        "Suffix, First number of the suffix, Save, Ask before replacing files, Back, Start");
}

TEST_F(KXBatchOptionsViewControllerTest, AsksForTheFolderWhenThereIsNone)
{
    dialogs.panelAnswers = {{}, {"/pictures/new"}};
    choose(saveToTypeButton, "Into a folder");
    clock.advance(0);
    EXPECT_FALSE(batchOptions.chooseFolder); // cancelled
    EXPECT_EQ(saveToTypeButton->currentIndex(), 0);

    choose(saveToTypeButton, "Into a folder");
    clock.advance(0);
    EXPECT_TRUE(batchOptions.chooseFolder && batchOptions.saveOutputPath);
    EXPECT_EQ(outputFolderPathLabel->text(), "/pictures/new");
}

TEST_F(KXBatchOptionsViewControllerTest, StartsWithTheOptionsAndRemembersThem)
{
    choose(typePopupButton, "PNG");
    KXBatchOptions started;
    startCallback = [&](const KXBatchOptions& options) {
        startCallback = {}; // the running callback stays whole
        started = options;
    };
    startButton->click();
    EXPECT_EQ(started.saveType, "public.png");

    KXBatchOptionsViewController next;
    next.view();
    EXPECT_TRUE(next.batchOptions.saveType == "public.png");
    EXPECT_EQ(next.batchOptions.name, KXBOLastUsedPresetName);
}

TEST_F(KXBatchOptionsViewControllerTest, ANewPresetReplacesNone)
{
    addPresetButton->click();
    choose(typePopupButton, "PNG");
    addPresetButton->click();
    const auto presets = batchPresetsInFolder(presetsFolderPath());
    ASSERT_EQ(presets.size(), 2);
    EXPECT_EQ(presets[0].saveType, "public.jpeg");
    EXPECT_EQ(presets[1].saveType, "public.png");
    EXPECT_TRUE(batchOptionsPresets == presets);
}

TEST_F(KXBatchOptionsViewControllerTest, TellsWhyAPresetIsNotSaved)
{
    QFile blocked(presetsFolderPath()); // a file where the folder should be
    ASSERT_TRUE(blocked.open(QIODevice::WriteOnly));
    dialogs.alertAnswers = {{.button = 0}};
    addPresetButton->click();
    EXPECT_EQ(dialogs.alerts.size(), 1);
    EXPECT_TRUE(batchOptionsPresets.isEmpty());
    blocked.remove();
}
