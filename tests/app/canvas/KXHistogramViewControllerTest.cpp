#include "canvas/KXHistogramViewController.h"

#include "animation/alpha.h"
#include "document/KXInjectorService.h"
#include "time/KXTestClock.h"
#include "wait.h"

#include <QEnterEvent>
#include <QTest>

class HistogramPanelTest : public testing::Test {
protected:
    HistogramPanelTest()
    {
        panel.setMainModel(document);
        panel.view()->show();
        document->setImageProcessor(std::make_shared<KXImageProcessor>()); // as loading does
        document->appState()->setClippedPixelsModeAvailable(true);
        moveMouse(QEvent::Leave); // wherever the screen has it
    }

    void moveMouse(QEvent::Type type)
    {
        if (type == QEvent::Enter) {
            QEnterEvent event({1, 1}, {1, 1}, {1, 1});
            QCoreApplication::sendEvent(panel.view(), &event);
        } else {
            QEvent event(type);
            QCoreApplication::sendEvent(panel.view(), &event);
        }
    }

    void expectAlphas(double shadows, double highlights)
    {
        clock.advance(1);
        EXPECT_EQ(alphaOf(panel.shadowsClipButton), shadows);
        EXPECT_EQ(alphaOf(panel.highlightsClipButton), highlights);
    }

    KXTestClock clock;
    std::shared_ptr<KXDocument> document = std::make_shared<KXDocument>();
    KXHistogramViewController panel;
};

TEST_F(HistogramPanelTest, MarksClippedPixels)
{
    const auto state = document->appState();
    panel.shadowsClipButton->click();
    EXPECT_TRUE(state->isColdPixelsShown());
    EXPECT_FALSE(state->isHotPixelsShown());

    state->setHotPixelsShown(true); // by a command
    EXPECT_TRUE(panel.shadowsClipButton->isChecked());
    EXPECT_TRUE(panel.highlightsClipButton->isChecked());

    state->setClippedPixelsModeAvailable(false);
    EXPECT_FALSE(panel.shadowsClipButton->isChecked());
    panel.shadowsClipButton->click();
    EXPECT_FALSE(panel.shadowsClipButton->isChecked()) << "refused";
}

TEST_F(HistogramPanelTest, ShowsItsButtonsWhereTheyAreOfUse)
{
    expectAlphas(0, 0);
    moveMouse(QEvent::Enter);
    expectAlphas(1, 1);
    panel.highlightsClipButton->click();
    moveMouse(QEvent::Leave);
    expectAlphas(0, 1);

    panel.view()->activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(panel.view()));
    do
        QTest::keyClick(panel.view(), Qt::Key_Tab);
    while (!panel.shadowsClipButton->hasFocus());
    expectAlphas(1, 1);

    panel.setHistogramEnabled(false);
    expectAlphas(0, 0);
}

TEST_F(HistogramPanelTest, FollowsThePictureOfItsDocument)
{
    const auto isEmpty = [&] {
        const QImage image = panel.histogramView->histogramImage({256, 10});
        return qAlpha(image.pixel(255, 9)) == 0;
    };
    EXPECT_TRUE(isEmpty());
    document->setProcessedThumbnail(std::make_shared<KXImage>(
        cv::Mat(20, 20, CV_32FC3, cv::Scalar(1, 1, 1)), ColorProfile::working()));
    EXPECT_TRUE(processEventsUntil([&] { return !isEmpty(); }));

    panel.setMainModel(std::make_shared<KXDocument>());
    EXPECT_TRUE(isEmpty());
    EXPECT_NE(KXInjectorService::makeInstanceByProtocol<KXViewController>(
                  "KXHistogramProtocol", document),
        nullptr);
}
