// Works with each tool of the editor as somebody who tries everything. Now and then all steps are
// taken back and made again, and at the end the document is saved and opened: each time the picture
// has to be the same, bit for bit.
//
//     random_steps [--tool clone] [--seed 7] [--steps 1000] [--patience 10]
//
// Its last lines and the seed tell how a fault comes about. With "-platform offscreen" it needs no
// display.

#include "RandomHand.h"
#include "commands/KXUIReaction.h"
#include "controls/KXButton.h"
#include "files/urls.h"
#include "history/StateFile.h"
#include "merging/KXHDRSettings.h"
#include "opening/KXLyrDocumentController.h"
#include "opening/settingUp.h"
#include "propertylists/KXPropertyList.h"
#include "rendering/RenderCache.h"
#include "retouch/KXCloneAndStampProcessor.h"
#include "sheets/KXProgress.h"
#include "tables/ToolKind.h"
#include "window/KXWindowController.h"
#include "window/samplePictures.h"

#include <QCommandLineParser>
#include <QTemporaryDir>

#include <csignal>

#include <unistd.h>

struct Tool {
    const char* name;
    KXMode mode; // unknown: what it does is done at once
    const char* button = nullptr; // of a filter, in place of the mode's command
    KXUIMark command = KXUIIdNotFound; // likewise
};

static constexpr Tool tools[] = {{"hand", KXModeHand}, {"brush", KXModeBrush},
    {"gradient", KXModeGradient}, {"radial", KXModeRadial}, {"clone", KXModeClone},
    {"transform", KXModeTransform}, {"erase", KXModeErase}, {"denoise", KXModeDenoise},
    {"crop", KXModeCrop}, {"lens", KXModeFilterLensCorrection},
    {"perspective", KXModeFilterTransform}, {"gray", KXModePipette, "Pick Gray"},
    {"skin", KXModePipette, "Pick Skin"}, {"vignette", KXModeVingette, "Place the Center"},
    {"sun", KXModeSunLightRays, "Place the Sun"}, {"focus", KXModeUnknown, "Focus Area"},
    {"light", KXModeDodgeBurn, "Paint Light and Shade"},
    {"band", KXModeAdjGradient, "Place the Gradient"},
    {"colors", KXModeBiColor, "Place the Colors"},
    {"luminosity", KXModeUnknown, nullptr, KXUIIdMaskCreateLuminosity},
    {"looks", KXModeUnknown, nullptr, KXUIIdApplyPreset}};

static int patience; // seconds

// The alarm ends the program when this, or what comes after it, takes longer.
static void waitUntil(auto isDone, int longest = patience)
{
    alarm(longest);
    while (!isDone()) {
        QCoreApplication::processEvents(QEventLoop::AllEvents, 20);
        QThread::usleep(200);
    }
    alarm(patience);
}

struct Look {
    QStringList state; // lines of a property list
    cv::Mat pixels;
};

static void compare(const Look& now, const Look& before, const char* when)
{
    qDebug() << when;
    for (qsizetype i = 0; i < std::max(now.state.size(), before.state.size()); ++i)
        if (now.state.value(i) != before.state.value(i))
            qFatal("%s is now %s", qPrintable(before.state.mid(i - 1, 2).join(' ')),
                qPrintable(now.state.value(i)));
    if (now.pixels.size() != before.pixels.size()
        || cv::norm(now.pixels, before.pixels, cv::NORM_INF) != 0)
        qFatal("other pixels");
}

// Keeps the photograph open, whatever is asked for.
class Desk : public KXLyrDocumentController {
public:
    void openFiles(const QStringList&) override { }
    void closeDocument() override { }
    void quit() override { }
};

class Trial {
public:
    Trial(const Tool& tool, RandomHand& hand, const QString& photograph)
        : m_tool(tool)
        , m_hand(hand)
    {
        m_desk.openUntitledDocumentAndDisplay();
        m_desk.doOpenDocumentWithURLs(URLsArray({photograph}), KXHDRSettings::defaultSettings());
        m_window.resize(1440, 900);
        m_window.show();
        waitUntil([this] { return document().documentLoaded(); });
        rest();
        m_opened = look();
        document().appState()->expandAllFilters();
    }
    ~Trial() { m_desk.closeAllDocuments(); }

    void makeSteps(int count)
    {
        for (int i = 0; i < count; ++i) {
            if (document().appState()->currentMode() != m_tool.mode && m_hand.below(4) == 0)
                enterTool();
            else
                m_hand.makeStep(document(), m_window);
            rest();
        }
    }

    // First the steps of the tool, then those of the document.
    void checkHistory()
    {
        closePanels();
        const Look drawn = look();
        takeAllBackAndRepeat();
        // A gradient that was still drawn is applied now: another state, but the same picture.
        compare({{}, look().pixels}, {{}, drawn.pixels}, "all repeated in the tool");

        bool isLeft = false;
        document().applyChangesBeforeAction([&](bool) { isLeft = true; });
        waitUntil([&] { return isLeft; });
        rest();
        const Look before = look();
        compare(takeAllBackAndRepeat(), m_opened, "all taken back");
        compare(look(), before, "all repeated");
    }

    void checkFile(const QString& path)
    {
        qDebug() << "save and open";
        const Look before = look();
        const auto saved = m_desk.currentMainModel();
        std::optional<Result<>> result;
        saved->needSaveFullHistory = true;
        saved->saveToURL(urlOfPath(path), true, [&](const Result<>& written) { result = written; });
        const int longest = 10 * patience; // the window shows that it works
        waitUntil([&] { return result.has_value(); }, longest);
        if (!*result)
            qFatal("not saved: %s", qPrintable(result->error().text));
        m_desk.KXLyrDocumentController::openFiles({path});
        waitUntil([&] { return m_desk.currentMainModel() != saved && document().documentLoaded(); },
            longest);
        rest();
        compare(look(), before, "opened again");
    }

private:
    KXDocument& document() const { return *m_desk.currentMainModel(); }

    void rest()
    {
        int turns = 0;
        waitUntil([&] {
            return ++turns > 3 && document().appState()->currentMode() != KXModeTransit
                && !KXProgress::isProgressActive(&m_window);
        });
    }

    void enterTool()
    {
        qDebug() << "enter the tool";
        const KXUIMark command
            = m_tool.mode ? toolOfMode(m_tool.mode).command.mark : m_tool.command;
        if (!m_tool.button)
            KXUIReaction(document()).reactionMark(command, m_hand.below(30));
        for (auto* button : m_window.findChildren<QAbstractButton*>("operationButton"))
            if (button->isVisible() && button->text() == m_tool.button && !button->isChecked())
                return button->click();
    }

    void closePanels()
    {
        QWidget* front = nullptr;
        while ((front = &RandomHand::inFront(m_window)) != &m_window) {
            QTest::keyClick(front->window()->windowHandle(), Qt::Key_Escape);
            rest();
        }
    }

    // Of what the tool changes, computed anew. A look or a workspace that is saved marks its layer
    // without a step.
    Look look()
    {
        static const QRegularExpression others(
            "<key>(ID|PresetUUID|WorkspaceIdentifier)</key>\\s*<.*>");
        const auto picture = document().historyManager()->delegate().lock()->historySnapshot();
        if (picture->cloning)
            return {{}, picture->cloning->picture.stamps(picture->cloning->picture)};

        const QVariantMap state = dictionaryFromState(*picture, [](const MaskPixels& mask) {
            const cv::Mat plane = mask.plane();
            return QString::number(qHashBits(plane.data, plane.total() * plane.elemSize()));
        });
        Look look{QString(KXPropertyList::toData(state)).remove(others).split('\n'), {}};
        document().imageProcessor()->render(
            {.picture = picture, .cache = std::make_shared<RenderCache>(100 << 20)},
            [&](const RenderAnswer& answer) {
                if (!answer.image)
                    qFatal("no picture: %s", qPrintable(answer.reason));
                look.pixels = answer.image->pixels();
            });
        waitUntil([&] { return !look.pixels.empty(); });
        return look;
    }

    // Tells the look of the first step.
    Look takeAllBackAndRepeat()
    {
        const auto history = document().historyManager();
        const qint64 last = history->currentLevelOfHistory();
        const auto isPossible
            = [this](KXUIMark command) { return KXUIValidator(document()).enabledMark(command); };
        const auto react = [this](KXUIMark command) {
            KXUIReaction(document()).reactionMark(command);
            rest();
        };
        while (isPossible(KXUIIdUndo))
            react(KXUIIdUndo);
        const Look first = look();
        while (history->currentLevelOfHistory() < last && isPossible(KXUIIdRedo))
            react(KXUIIdRedo);
        return first;
    }

    const Tool& m_tool;
    RandomHand& m_hand;
    Desk m_desk;
    QWidget& m_window = *KXWindowController::sharedWindowController().window();
    Look m_opened;
};

// Each run has user data of its own, and can start no other program.
static void moveTo(const QTemporaryDir& folder)
{
    for (const char* variable :
        {"HOME", "TMPDIR", "XDG_DATA_HOME", "XDG_CONFIG_HOME", "XDG_CACHE_HOME"})
        qputenv(variable, folder.path().toUtf8());
    qputenv("PATH", "");
}

int main(int argc, char** argv)
{
    static const QTemporaryDir folder; // what others keep in it ends first
    moveTo(folder);
    const QApplication application(argc, argv);
    QCommandLineParser parser;
    parser.addOptions({{"tool", "Only this one.", "name"},
        {"seed", "Repeats a run.", "number", "1"}, {"steps", "With each tool.", "number", "1000"},
        {"patience", "Seconds until a hang is a fault.", "number", "10"}});
    parser.process(application);
    patience = parser.value("patience").toInt();
    std::signal(SIGALRM, [](int) { std::abort(); }); // so that a debugger sees what hangs
    setUpUserData();
    setUpWindows();

    const QString photograph = folder.filePath("photograph.jpg");
    QImage(samplePictures().value(1)).scaledToWidth(600).save(photograph);
    for (const Tool& tool : tools) {
        if (parser.isSet("tool") && parser.value("tool") != tool.name)
            continue;
        qDebug() << tool.name;
        auto* hand = new RandomHand(parser.value("seed").toUInt());
        KXDialogs::setShared(std::unique_ptr<KXDialogs>(hand));
        Trial trial(tool, *hand, photograph);
        for (int left = parser.value("steps").toInt(); left > 0; left -= 50) {
            trial.makeSteps(std::min(left, 50));
            trial.checkHistory();
        }
        trial.checkFile(folder.filePath("document.lyh"));
    }
    alarm(0);
    KXWindowController::endSharedWindowController();
}
