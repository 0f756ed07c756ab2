#include "../opening/OpeningTest.h"
#include "commands/notifications.h"
#include "console/KXKeyboardPluginController.h"
#include "defaults/KXUserDefaults.h"
#include "document/RWCommon.h"
#include "tools/clone/KXCloneAndStampSettings.h"
#include "tools/crop/KXCropModeSettings.h"

#include <QTcpServer>
#include <QTcpSocket>

#include <numbers>

namespace {

constexpr char tone[] = "VQRLToneEffect";

// A console that is connected to the editor.
class ConsoleTest : public OpeningTest {
protected:
    ConsoleTest()
    {
        open({photograph("a.jpg")});
        KXUserDefaults::standardUserDefaults().setObject(freePort(), "kServicePort");
        editor = std::make_unique<KXKeyboardPluginController>();
        socket.connectToHost(QHostAddress::LocalHost, quint16(port));
        EXPECT_TRUE(processEventsUntil([&] { return socket.canReadLine(); }));
        EXPECT_EQ(socket.readLine(), "{\"mode\":\"Hand\"}\n");
    }
    ~ConsoleTest() override
    {
        KXUserDefaults::standardUserDefaults().setObject({}, "kServicePort");
    }

    int freePort()
    {
        QTcpServer any;
        any.listen(QHostAddress::LocalHost);
        return port = any.serverPort();
    }
    // What comes after it comes later, so that all of it has been done.
    void send(const QByteArray& lines)
    {
        state().setQuickCompareEnabled(true);
        socket.write(lines + "\n{\"type\":\"command\",\"name\":\"KXUIIdQuickCompareKeyUp\"}\n");
        EXPECT_TRUE(processEventsUntil([&] { return !state().isQuickCompareEnabled(); }))
            << lines.constData();
    }
    double valueOf(const char* parameter) const
    {
        return RWCommon::effectParameterWithIdentifier(
            parameter, tone, document()->imageProcessor()->activeLayer())
            ->value();
    }
    KXAppStateService& state() const { return *document()->appState(); }
    void enter(KXMode tool)
    {
        state().transitStartWithRelease(tool);
        EXPECT_TRUE(processEventsUntil([&] { return mode() == tool && isUsable(); }));
    }
    int steps() const { return int(document()->historyManager()->levelsOfHistory()); }

    int port = 0;
    std::unique_ptr<KXKeyboardPluginController> editor;
    QTcpSocket socket;
};

} // namespace

TEST_F(ConsoleTest, OneTurnOfADialIsOneStep)
{
    const int before = steps();
    for (int i = 0; i < 100; ++i)
        send(R"({"type":"VQRLToneEffect","name":"Exposure","deltaValue":0.1})");
    EXPECT_NEAR(valueOf("Exposure"), 20, 1e-9);
    EXPECT_EQ(steps(), before + 1);
    send(R"({"type":"VQRLToneEffect","name":"Contrast","deltaValue":900})");
    EXPECT_EQ(valueOf("Contrast"), 100);
    EXPECT_EQ(steps(), before + 2) << "another dial";

    send(R"({"type":"command","name":"KXUIIdUndo"})");
    EXPECT_EQ(valueOf("Contrast"), 0);
    send(R"({"type":"command","name":"KXUIIdUndo"})");
    EXPECT_EQ(valueOf("Exposure"), 0);
}

TEST_F(ConsoleTest, EachStepOfADialIsASmallOne)
{
    const auto picture = document()->imageProcessor();
    const int before = steps();
    for (int i = 0; i < 3; ++i)
        send(R"({"type":"dial","name":"KXUIIdChangePresetAmount","deltaValue":-1})");
    EXPECT_NEAR(picture->activeLayer()->effectsAmount(), 0.97, 1e-9);
    EXPECT_EQ(steps(), before + 1);

    constexpr double degree = std::numbers::pi / 180;
    const struct {
        KXMode tool;
        Notice<double> turn;
        QByteArray dial;
    } gradients[] = {
        {KXModeGradient, kKXChangeGradientRotate, "KXUIIdChangeGradientRotate"},
        {KXModeRadial, kKXChangeRadialGradientRotate, "KXUIIdChangeRadialGradientRotate"},
    };
    picture->setActiveLayer(picture->createLayer()); // the photograph has no mask
    for (const auto& [tool, turn, dial] : gradients) {
        double turned = 0;
        KXObservers observers;
        observers.add(turn, {}, [&](double angle) { turned += angle; });
        enter(tool);
        send(R"({"type":"dial","deltaValue":1,"name":")" + dial + "\"}");
        EXPECT_NEAR(turned, degree / 2, 1e-9) << dial.constData();
    }

    enter(KXModeCrop);
    const auto frame = [this] { return *state().settings<KXCropModeSettings>()->frame(); };
    const double height = frame().size().height();
    send(R"({"type":"dial","name":"KXUIIdAdjustCropSize","deltaValue":-2})");
    EXPECT_EQ(frame().size().height(), height - 40);
    send(R"({"type":"dial","name":"KXUIIdCropRotate","deltaValue":-1})");
    EXPECT_NEAR(frame().angle(), -degree / 2, 1e-9);
}

TEST_F(ConsoleTest, ADialAtItsEndLeavesWhatCanBeRedone)
{
    send(R"({"type":"VQRLToneEffect","name":"Exposure","deltaValue":900})");
    send(R"({"type":"VQRLToneEffect","name":"Contrast","deltaValue":10})");
    send(R"({"type":"command","name":"KXUIIdUndo"})");
    send(R"({"type":"VQRLToneEffect","name":"Exposure","deltaValue":1})");
    EXPECT_TRUE(document()->historyManager()->canRedo());
}

TEST_F(ConsoleTest, CommandsWorkWithWhatComesAlong)
{
    send(R"({"type":"VQRLToneEffect","name":"Exposure","deltaValue":10})");
    EXPECT_EQ(valueOf("Exposure"), 20);
    send(
        R"({"type":"command","name":"KXUIIdResetEffectParameter","commandParameters":"VQRLToneEffect/Exposure"})");
    EXPECT_EQ(valueOf("Exposure"), 0);

    enter(KXModeClone);
    EXPECT_TRUE(processEventsUntil([&] { return socket.canReadLine(); }));
    EXPECT_EQ(socket.readLine(), "{\"mode\":\"Clone\"}\n");
    const auto* brush = state().settings<KXCloneAndStampSettings>();
    const double radius = brush->brushRadius();
    send(R"({"type":"dial","name":"KXUIIdChangeBrushSize","deltaValue":-2})");
    EXPECT_EQ(brush->brushRadius(), radius - 12);
    send(R"({"type":"VQRLToneEffect","name":"Exposure","deltaValue":10})");
    EXPECT_EQ(valueOf("Exposure"), 0) << "the tool works on a copy of the picture";

    enter(KXModeCrop);
    send(R"({"type":"command","name":"KXUIIdCropAspectRatio","commandParameters":"{1, 1}"})");
    const QSizeF frame = state().settings<KXCropModeSettings>()->frame()->size();
    EXPECT_EQ(frame.width(), frame.height());
    send(R"({"type":"command","name":"KXUIIdCropAspectRatio"})");
    EXPECT_EQ(
        state().settings<KXCropModeSettings>()->frame()->aspectRatio(), KXAspectRatioFreeform);
}

TEST_F(ConsoleTest, SkipsWhatItDoesNotUnderstandOrMayNotAsk)
{
    const int before = steps();
    for (const char* line :
        {"no JSON", "[1, 2]", "7", "{}", "\xff\xfe", R"({"type":7,"name":"KXUIIdUndo"})",
            R"({"type":"command"})", R"({"type":"command","name":["KXUIIdUndo"]})",
            R"({"type":"command","name":"KXUIIdNotThere"})",
            R"({"type":"command","name":"KXUIIdApplyPreset","commandParameters":{"a":1}})",
            R"({"type":"VQRLToneEffect","name":"Exposure"})",
            R"({"type":"VQRLToneEffect","name":"Exposure","deltaValue":"3"})",
            R"({"type":"VQRLToneEffect","name":"Nothing","deltaValue":3})",
            R"({"type":"Nothing","name":"Exposure","deltaValue":3})",
            // These would ask for a file, which fails a test.
            R"({"type":"command","name":"KXUIIdOpenDocument"})",
            R"({"type":"command","name":"KXUIIdAddImageLayer"})",
            R"({"type":"command","name":"KXUIIdExportToImage"})"})
        send(line);
    EXPECT_EQ(steps(), before);
    EXPECT_EQ(valueOf("Exposure"), 0);
    EXPECT_EQ(mode(), KXModeHand);

    enter(KXModeVingette);
    send(R"({"type":"command","name":"KXUIIdMaskClear"})");
    EXPECT_EQ(mode(), KXModeVingette) << "there is no mask, so the filter stays open";
}
