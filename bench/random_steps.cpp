// Works with the tools of the editor as somebody who tries everything, at random: keys, pointer,
// pen, console, panels, menus. Now and then all steps are taken back and made again, and at the end
// the document is saved and opened: each time the picture has to be the same, bit for bit.
//
//     random_steps [--tool clone] [--seed 7] [--steps 1000] [--patience 10] [photograph]
//
// Each step is printed before it is made, so that the last lines and the seed tell how a fault
// comes about. With "-platform offscreen" it needs no display. It writes into a folder that ends
// with it.

#include "canvas/KXPreviewViewController.h"
#include "catalog/FilterCatalog.h"
#include "commands/KXUIReaction.h"
#include "commands/KXUIValidator.h"
#include "console/KXPluginCommand.h"
#include "controls/KXButton.h"
#include "files/urls.h"
#include "history/StateFile.h"
#include "layers/filters.h"
#include "merging/KXHDRSettings.h"
#include "opening/KXLyrDocumentController.h"
#include "opening/settingUp.h"
#include "propertylists/KXPropertyList.h"
#include "rendering/RenderCache.h"
#include "retouch/KXCloneAndStampProcessor.h"
#include "sheets/KXProgress.h"
#include "sheets/KXSheet.h"
#include "tables/ToolKind.h"
#include "window/KXMainViewController.h"
#include "window/KXWindowController.h"
#include "window/samplePictures.h"

#include <QCommandLineParser>
#include <QElapsedTimer>
#include <QJsonDocument>
#include <QJsonObject>
#include <QLabel>
#include <QMenuBar>
#include <QTabletEvent>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>

#include <iostream>
#include <random>
#include <thread>

struct Tool {
    const char* name;
    KXMode mode;
    const char* button = nullptr; // of the filter that has it
};

static constexpr Tool tools[] = {{"hand", KXModeHand}, {"brush", KXModeBrush},
    {"gradient", KXModeGradient}, {"radial", KXModeRadial}, {"clone", KXModeClone},
    {"transform", KXModeTransform}, {"erase", KXModeErase}, {"denoise", KXModeDenoise},
    {"crop", KXModeCrop}, {"lens", KXModeFilterLensCorrection},
    {"perspective", KXModeFilterTransform}, {"gray", KXModePipette, "Pick Gray"},
    {"skin", KXModePipette, "Pick Skin"}, {"vignette", KXModeVingette, "Place the Center"},
    {"sun", KXModeSunLightRays, "Place the Sun"}, {"focus", KXModeHand, "Focus Area"},
    {"light", KXModeDodgeBurn, "Paint Light and Shade"},
    {"band", KXModeAdjGradient, "Place the Gradient"},
    {"colors", KXModeBiColor, "Place the Colors"}};

// ---- chance

class Chance {
public:
    explicit Chance(unsigned seed)
        : m_numbers(seed)
    {
    }
    int below(int end) { return std::uniform_int_distribution(0, end - 1)(m_numbers); }
    double between(double a, double b) { return std::uniform_real_distribution(a, b)(m_numbers); }
    bool isOneOf(int count) { return below(count) == 0; }
    const auto& of(const auto& choices) { return choices[below(int(std::size(choices)))]; }
    QPoint in(const QRect& place)
    {
        return place.topLeft() + QPoint(below(place.width()), below(place.height()));
    }

private:
    std::mt19937 m_numbers;
};

// Files are written into the folder, and the photograph is the one that is read.
class Answers : public KXDialogs {
public:
    Answers(Chance& chance, QString folder, QString photograph)
        : m_chance(chance)
        , m_folder(std::move(folder))
        , m_photograph(std::move(photograph))
    {
    }
    void alert(
        const KXAlert& alert, QWidget*, std::function<void(KXAlertAnswer)> completion) override
    {
        const int button = m_chance.below(std::max(1, int(alert.buttons.size())));
        std::cout << "    asked: " << qPrintable(alert.messageText) << ' '
                  << qPrintable(alert.informativeText) << " - " << button << std::endl;
        callLater(0, [=] { completion({button}); });
    }
    void filePanel(
        std::shared_ptr<KXFilePanel> panel, QWidget*, std::function<void(bool)> completion) override
    {
        const QString type = panel->allowedFileTypes.value(0);
        panel->directory = m_folder;
        panel->URLs = URLsArray({panel->saves ? m_folder + "/kept." + type : m_photograph});
        callLater(0, [=, isChosen = !m_chance.isOneOf(3)] { completion(isChosen); });
    }
    std::shared_ptr<void> colorPanel(
        QColor, QWidget*, std::function<void(QColor)> colorDidChange) override
    {
        const auto panel = std::make_shared<QColor>(QColor::fromHsv(m_chance.below(360), 200, 200));
        callLater(0, [=, panel = std::weak_ptr(panel)] {
            if (const auto color = panel.lock())
                colorDidChange(*color);
        });
        return panel;
    }
    void beep() override { }

private:
    Chance& m_chance;
    const QString m_folder, m_photograph;
};

// Keeps the photograph open, whatever is asked for.
class Desk : public KXLyrDocumentController {
public:
    void open(const QString& path) { KXLyrDocumentController::openFiles({path}); }

    void openDocument() override { }
    void openFiles(const QStringList&) override { }
    void closeDocument() override { }
    void quit() override { }
};

// ---- time

static QString doing; // the present step

[[noreturn]] static void fail(const QString& reason)
{
    std::cout << "FAULT at " << qPrintable(doing) << ": " << qPrintable(reason) << std::endl;
    std::abort(); // leaves the threads as they are, for a debugger
}

// Fails when the main loop, or what it waits for, takes longer.
class Patience {
public:
    explicit Patience(int seconds)
        : m_seconds(seconds)
    {
        m_pulse.callOnTimeout([this] { m_turn = m_clock.elapsed(); });
        m_pulse.start(100);
    }
    void waitUntil(auto isDone) const
    {
        QElapsedTimer waited;
        waited.start();
        while (!isDone()) {
            QCoreApplication::processEvents(QEventLoop::AllEvents, 20);
            QThread::usleep(200);
            if (waited.elapsed() > 1000 * m_seconds)
                fail("no end of the work");
        }
    }
    void waitTurns(int count) const
    {
        for (int i = 0; i < count; ++i) {
            bool isOver = false;
            callLater(0, [&] { isOver = true; });
            waitUntil([&] { return isOver; });
        }
    }

private:
    static QElapsedTimer started()
    {
        QElapsedTimer clock;
        clock.start();
        return clock;
    }
    void watch(const std::stop_token& stop) const
    {
        while (!stop.stop_requested()) {
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
            if (m_clock.elapsed() - m_turn > 1000 * m_seconds)
                fail("the window hangs");
        }
    }

    const int m_seconds;
    const QElapsedTimer m_clock = started();
    std::atomic<qint64> m_turn = 0;
    QTimer m_pulse;
    std::jthread m_watch{[this](const std::stop_token& stop) { watch(stop); }};
};

// ---- the picture

struct Look {
    QStringList state; // lines of a property list
    cv::Mat pixels;
};

static QString fileOfMask(const MaskPixels& pixels)
{
    const cv::Mat plane = pixels.plane();
    return QString::number(qHashBits(plane.data, plane.total() * plane.elemSize()));
}

// ---- the hand

class Trial {
public:
    Trial(const Tool& tool, Chance& chance, const Patience& patience, const QString& photograph);
    ~Trial() { m_desk.closeAllDocuments(); }

    void makeSteps(int count);
    void checkHistory();
    void checkFile(const QString& path);

private:
    KXDocument& document() const { return *m_desk.currentMainModel(); }
    KXAppStateService& state() const { return *document().appState(); }
    QWidget& canvas() const { return *m_window.findChild<QWidget*>("imageView"); }

    void rest();
    void enterTool();
    void closePanels();
    void leaveTool();
    Look look();
    void repeat(KXUIMark command, auto isWanted);
    void compare(const Look& now, const Look& before, const char* when);

    void makeStep();
    void drawOnCanvas();
    void useControl();
    void useMenu(QMenu& menu);
    void pressKey();
    void turnDial();
    void sendCommand();
    void drag(QWidget& view, QPoint from, QPoint to);
    void dragPen(QWidget& view, QPoint from, QPoint to);
    void say(const QString& what);

    const Tool& m_tool;
    Chance& m_chance;
    const Patience& m_patience;
    Desk m_desk;
    QWidget& m_window = *KXWindowController::sharedWindowController().window();
    Look m_opened;
    int m_step = 0;
};

// With all filters there are.
Trial::Trial(const Tool& tool, Chance& chance, const Patience& patience, const QString& photograph)
    : m_tool(tool)
    , m_chance(chance)
    , m_patience(patience)
{
    m_desk.openUntitledDocumentAndDisplay();
    m_desk.doOpenDocumentWithURLs(URLsArray({photograph}), KXHDRSettings::defaultSettings());
    m_window.resize(1440, 900);
    m_window.show();
    m_patience.waitUntil([this] { return document().documentLoaded(); });
    rest();
    m_opened = look();

    const auto layer = document().imageProcessor()->activeLayer();
    for (const auto& group : FilterCatalog().groups(FilterCatalog::All, *layer))
        for (const FilterKind* filter : group.filters)
            if (std::ranges::none_of(layer->subLayers(),
                    [&](const auto& each) { return each->identifier() == filter->identifier; }))
                FilterCatalog::addFilter(*filter, layer);
    state().expandAllFilters();
    rest();
}

void Trial::rest()
{
    m_patience.waitTurns(2);
    m_patience.waitUntil([this] {
        return !state().isCurrentMode({KXModeTransit}) && !KXProgress::isProgressActive(&m_window);
    });
}

void Trial::say(const QString& what)
{
    doing = QString("%1 %2, %3").arg(m_tool.name).arg(m_step).arg(what);
    std::cout << qPrintable(doing) << std::endl;
}

void Trial::enterTool()
{
    say("enter the tool");
    if (!m_tool.button) {
        KXUIReaction(document()).reactionMark(toolOfMode(m_tool.mode).command.mark);
        return;
    }
    for (auto* button : m_window.findChildren<KXButton*>("operationButton"))
        if (button->isVisible() && button->text() == m_tool.button && !button->isChecked())
            return button->click();
}

void Trial::closePanels()
{
    while (QWidget* popup = QApplication::activePopupWidget())
        popup->close();
    while (QWidget* dialog = QApplication::activeModalWidget())
        dialog->close();
    for (int i = 0; KXSheet::attachedSheet(&m_window) && i < 5; ++i) {
        QTest::keyClick(m_window.windowHandle(), Qt::Key_Escape);
        rest();
    }
}

void Trial::leaveTool()
{
    say("leave the tool");
    bool isLeft = false;
    document().applyChangesBeforeAction([&](bool) { isLeft = true; });
    m_patience.waitUntil([&] { return isLeft; });
    rest();
}

// ---- steps

void Trial::makeSteps(int count)
{
    for (int i = 0; i < count; ++i) {
        ++m_step;
        const bool isAway = m_tool.mode == KXModeHand ? m_tool.button != nullptr
                                                      : !state().isCurrentMode({m_tool.mode});
        if (isAway && m_chance.isOneOf(4))
            enterTool();
        else
            makeStep();
        rest();
    }
}

void Trial::makeStep()
{
    if (auto* menu = qobject_cast<QMenu*>(QApplication::activePopupWidget()))
        return useMenu(*menu);
    const int kind = m_chance.below(10);
    if (kind < 4)
        drawOnCanvas();
    else if (kind < 7)
        useControl();
    else if (kind < 8)
        pressKey();
    else if (kind < 9)
        turnDial();
    else
        sendCommand();
}

static Qt::KeyboardModifiers modifiers(Chance& chance)
{
    static constexpr Qt::KeyboardModifiers choices[]
        = {{}, {}, {}, Qt::ShiftModifier, Qt::ControlModifier, Qt::AltModifier};
    return chance.of(choices);
}

// A drag that the desktop carries on waits for the release, so that comes by itself.
void Trial::drag(QWidget& view, QPoint from, QPoint to)
{
    const QPointer window = view.window()->windowHandle(); // a press or release may close it
    const QPoint begin = view.mapTo(view.window(), from), way = to - from;
    const auto keys = modifiers(m_chance);
    const auto release = [=] {
        if (window)
            QTest::mouseRelease(window, Qt::LeftButton, keys, begin + way);
    };
    KXDelayedCall lateRelease;
    lateRelease.start(1, release);
    QTest::mousePress(window, Qt::LeftButton, keys, begin);
    const int moves = way.isNull() ? 0 : 1 + m_chance.below(8);
    for (int i = 1; i <= moves && window; ++i)
        QTest::mouseMove(window, begin + way * i / moves);
    if (!lateRelease.isPending())
        return;
    lateRelease.cancel();
    release();
}

void Trial::dragPen(QWidget& view, QPoint from, QPoint to)
{
    static const QPointingDevice pen("pen", 1, QInputDevice::DeviceType::Stylus,
        QPointingDevice::PointerType::Pen, QInputDevice::Capability::Pressure, 1, 1);
    const auto send = [&](QEvent::Type type, QPointF place, Qt::MouseButtons buttons) {
        QTabletEvent event(type, &pen, place, view.mapToGlobal(place), m_chance.between(0, 1), 0, 0,
            0, 0, 0, {}, type == QEvent::TabletMove ? Qt::NoButton : Qt::LeftButton, buttons);
        QCoreApplication::sendEvent(&view, &event);
        QCoreApplication::processEvents();
    };
    send(QEvent::TabletPress, from, Qt::LeftButton);
    for (int i = 1; i <= 5; ++i)
        send(QEvent::TabletMove, from + (to - from) * i / 5, Qt::LeftButton);
    send(QEvent::TabletRelease, to, Qt::NoButton);
}

static void turnWheel(QWidget& view, QPoint place, int notches, Qt::KeyboardModifiers keys)
{
    QWheelEvent event(
        place, view.mapToGlobal(place), {}, {0, 120 * notches}, {}, keys, Qt::NoScrollPhase, false);
    QCoreApplication::sendEvent(&view, &event);
}

static QString text(QPoint point) { return QString("%1,%2").arg(point.x()).arg(point.y()); }

void Trial::drawOnCanvas()
{
    QWidget& view = canvas();
    const QPoint from = m_chance.in(view.rect());
    const bool isNear = m_chance.isOneOf(3);
    const QPoint to = isNear ? from + m_chance.in({-20, -20, 40, 40}) : m_chance.in(view.rect());
    const bool isFree = !KXSheet::attachedSheet(&m_window) && !QApplication::activePopupWidget();
    switch (m_chance.below(10)) {
    case 0:
        say("click on the canvas at " + text(from));
        return drag(view, from, from);
    case 1:
        say("double click on the canvas at " + text(from));
        return QTest::mouseDClick(
            m_window.windowHandle(), Qt::LeftButton, {}, view.mapTo(&m_window, from));
    case 2:
        say("right click on the canvas at " + text(from));
        return QTest::mouseClick(
            m_window.windowHandle(), Qt::RightButton, {}, view.mapTo(&m_window, from));
    case 3:
        say("wheel on the canvas at " + text(from));
        return turnWheel(view, from, m_chance.below(2) ? 1 : -1, modifiers(m_chance));
    case 4:
    case 5:
        say("pen on the canvas from " + text(from) + " to " + text(to));
        return isFree ? dragPen(view, from, to) : void();
    default:
        say("drag on the canvas from " + text(from) + " to " + text(to));
        drag(view, from, to);
    }
}

// Those lead out of the picture.
static bool leadsOut(const QWidget& view)
{
    static const QStringList buttons{"openButton", "batchButton", "shareButton", "pluginsButton"};
    return qobject_cast<const QMenuBar*>(&view) || buttons.contains(view.objectName());
}

static QList<QWidget*> controlsIn(const QWidget& ground)
{
    QList<QWidget*> controls = ground.findChildren<QWidget*>();
    erase_if(controls, [](const QWidget* view) {
        const bool hasParts
            = view->findChild<QWidget*>(QString(), Qt::FindDirectChildrenOnly) != nullptr;
        return hasParts || !view->isEnabled() || view->visibleRegion().isEmpty()
            || qobject_cast<const QLabel*>(view) || leadsOut(*view);
    });
    return controls;
}

static QString nameOf(const QWidget& view)
{
    QString name = view.metaObject()->className();
    for (const QWidget* each = &view; each; each = each->parentWidget())
        if (!each->objectName().isEmpty())
            return name + ' ' + each->objectName();
    return name;
}

void Trial::useControl()
{
    const QWidget* sheet = KXSheet::attachedSheet(&m_window);
    const QWidget* dialog = QApplication::activeModalWidget();
    const QList<QWidget*> controls = controlsIn(dialog ? *dialog : sheet ? *sheet : m_window);
    if (controls.isEmpty())
        return;
    QWidget& view = *m_chance.of(controls);
    const QPoint place = m_chance.in(view.visibleRegion().boundingRect());
    const QString where = nameOf(view) + " at " + text(place);
    if (m_chance.isOneOf(3)) {
        say("drag " + where);
        drag(view, place, place + m_chance.in({-60, -30, 120, 60}));
    } else if (m_chance.isOneOf(8)) {
        say("double click " + where);
        QTest::mouseDClick(
            view.window()->windowHandle(), Qt::LeftButton, {}, view.mapTo(view.window(), place));
    } else {
        say("click " + where);
        drag(view, place, place);
    }
}

void Trial::useMenu(QMenu& menu)
{
    QList<QAction*> actions = menu.actions();
    erase_if(actions, [](const QAction* action) {
        return !action->isVisible() || !action->isEnabled() || action->isSeparator();
    });
    if (actions.isEmpty() || m_chance.isOneOf(5)) {
        say("close the menu");
        return QTest::keyClick(menu.windowHandle(), Qt::Key_Escape);
    }
    QAction* action = m_chance.of(actions);
    say("choose " + action->text());
    QTest::mouseClick(
        menu.windowHandle(), Qt::LeftButton, {}, menu.actionGeometry(action).center());
}

void Trial::pressKey()
{
    static constexpr int others[] = {Qt::Key_Return, Qt::Key_Escape, Qt::Key_Backspace, Qt::Key_Tab,
        Qt::Key_Left, Qt::Key_Right, Qt::Key_Up, Qt::Key_Down, Qt::Key_Delete, Qt::Key_Space};
    static constexpr char16_t signs[] = u"ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789[]\\;/+-=";
    const int key = m_chance.isOneOf(3) ? m_chance.of(others) : signs[m_chance.below(44)];
    static constexpr Qt::KeyboardModifiers choices[]
        = {{}, {}, Qt::ControlModifier, Qt::ShiftModifier, Qt::ControlModifier | Qt::ShiftModifier};
    const Qt::KeyboardModifiers held = m_chance.of(choices);
    // Printing, the batch and the whole screen lead out of the picture.
    if ((held & Qt::ControlModifier) && (key == Qt::Key_P || key == Qt::Key_B))
        return;
    say("press " + QKeySequence(key | held).toString());
    QTest::keyClick(m_window.windowHandle(), Qt::Key(key), held);
}

// ---- the console

static void sendLine(KXDocument& document, const QJsonObject& line)
{
    const QString text = QJsonDocument(line).toJson(QJsonDocument::Compact);
    KXPluginCommand::commandFromJSON(text)->executeCommand(document);
}

// Of any filter in the active layer.
void Trial::turnDial()
{
    const auto layer = document().imageProcessor()->activeLayer();
    if (layer->subLayers().empty())
        return;
    const auto filter = m_chance.of(layer->subLayers());
    if (filter->effects().empty())
        return;
    const auto effect = m_chance.of(filter->effects());
    if (effect->parameters().empty())
        return;
    const QJsonObject line{{"type", effect->identifier()},
        {"name", m_chance.of(effect->parameters())->identifier()},
        {"deltaValue", m_chance.between(-50, 50)}};
    say("dial " + QJsonDocument(line).toJson(QJsonDocument::Compact));
    sendLine(document(), line);
}

// Any that is possible now, with what one of them may work on.
void Trial::sendCommand()
{
    std::vector<const Command*> possible;
    for (const Command& command : commands())
        if (KXUIValidator(document()).enabledMark(command.mark))
            possible.push_back(&command);
    static const QJsonValue objects[] = {
        QJsonValue::Undefined, QJsonValue::Undefined, 3, 20, "{3, 2}", "VQRLToneEffect/Exposure"};
    const QJsonObject line{{"type", m_chance.isOneOf(2) ? "dial" : "command"},
        {"name", m_chance.of(possible)->identifier}, {"deltaValue", m_chance.below(21) - 10},
        {"commandParameters", m_chance.of(objects)}};
    say("console " + QJsonDocument(line).toJson(QJsonDocument::Compact));
    if (!KXSheet::attachedSheet(&m_window) && !QApplication::activeModalWidget())
        sendLine(document(), line);
}

// ---- checks

// Of what the tool changes, computed anew.
Look Trial::look()
{
    static const QRegularExpression numbersOfLayers("<key>ID</key>\\s*<integer>\\d+</integer>");
    const PictureState::Ref picture
        = document().historyManager()->delegate().lock()->historySnapshot();
    Look look;
    if (picture->cloning) {
        const StampedPicture& pixels = picture->cloning->picture;
        look.pixels = pixels.stamps(pixels);
        return look;
    }
    const QVariantMap state = dictionaryFromState(*picture, fileOfMask);
    look.state = QString(KXPropertyList::toData(state)).remove(numbersOfLayers).split('\n');
    const RenderRequest request{
        .picture = picture, .cache = std::make_shared<RenderCache>(100 << 20)};
    bool isDone = false;
    document().imageProcessor()->render(request, [&](const RenderAnswer& answer) {
        if (!answer.image)
            fail("no picture: " + answer.reason);
        look.pixels = answer.image->pixels();
        isDone = true;
    });
    m_patience.waitUntil([&] { return isDone; });
    return look;
}

void Trial::compare(const Look& now, const Look& before, const char* when)
{
    say(when);
    const qsizetype lines = std::min(now.state.size(), before.state.size());
    for (qsizetype i = 0; i < lines; ++i)
        if (now.state[i] != before.state[i])
            fail(QString("another state, line %1:\n%2\nwas\n%3")
                     .arg(i)
                     .arg(now.state.mid(std::max(0LL, i - 5), 8).join('\n'),
                         before.state.mid(std::max(0LL, i - 5), 8).join('\n')));
    if (now.pixels.size() != before.pixels.size())
        fail("another size");
    if (const double difference = cv::norm(now.pixels, before.pixels, cv::NORM_INF);
        difference != 0)
        fail(QString("other pixels, by up to %1").arg(difference));
}

void Trial::repeat(KXUIMark command, auto isWanted)
{
    while (isWanted() && KXUIValidator(document()).enabledMark(command)) {
        KXUIReaction(document()).reactionMark(command);
        rest();
    }
}

// First the steps of the tool, then those of the document.
void Trial::checkHistory()
{
    closePanels();
    for (const bool isInTool : {true, false}) {
        if (!isInTool)
            leaveTool();
        const auto history = document().historyManager();
        const qint64 level = history->currentLevelOfHistory();
        Look before = look();
        if (isInTool) // a gradient that is still drawn is applied by Undo, and looks the same
            before.state.clear();
        repeat(KXUIIdUndo, [] { return true; });
        if (!isInTool)
            compare(look(), m_opened, "all undone");
        repeat(KXUIIdRedo, [&] { return history->currentLevelOfHistory() < level; });
        compare(look(), before, isInTool ? "all redone in the tool" : "all redone");
    }
}

void Trial::checkFile(const QString& path)
{
    const Look before = look();
    document().needSaveFullHistory = true;
    bool isSaved = false;
    document().saveToURL(urlOfPath(path), true, [&](const Result<>& written) {
        if (!written)
            fail("not saved: " + written.error().text);
        isSaved = true;
    });
    m_patience.waitUntil([&] { return isSaved; });
    const auto saved = m_desk.currentMainModel();
    m_desk.open(path);
    m_patience.waitUntil(
        [&] { return m_desk.currentMainModel() != saved && document().documentLoaded(); });
    rest();
    compare(look(), before, "opened again");
}

// ---- the program

// Each run has user data of its own, and can start no other program.
static void moveTo(const QTemporaryDir& folder)
{
    for (const char* variable :
        {"HOME", "TMPDIR", "XDG_DATA_HOME", "XDG_CONFIG_HOME", "XDG_CACHE_HOME"})
        qputenv(variable, folder.path().toUtf8());
    qputenv("PATH", "");
}

static QString smallPhotograph(const QString& path, const QTemporaryDir& folder)
{
    const QString small = folder.filePath("photograph.jpg");
    QImage(path).scaledToWidth(600, Qt::SmoothTransformation).save(small);
    return small;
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
    setUpUserData();
    setUpWindows();

    const QString photograph
        = smallPhotograph(parser.positionalArguments().value(0, samplePictures().value(1)), folder);
    const Patience patience(parser.value("patience").toInt());
    for (const Tool& tool : tools) {
        if (parser.isSet("tool") && parser.value("tool") != tool.name)
            continue;
        Chance chance(parser.value("seed").toUInt());
        KXDialogs::setShared(std::make_unique<Answers>(chance, folder.path(), photograph));
        Trial trial(tool, chance, patience, photograph);
        for (int left = parser.value("steps").toInt(); left > 0; left -= 50) {
            trial.makeSteps(std::min(left, 50));
            trial.checkHistory();
        }
        trial.checkFile(folder.filePath("document.lyh"));
    }
    KXWindowController::endSharedWindowController();
}
