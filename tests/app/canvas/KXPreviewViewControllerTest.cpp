#include "canvas/KXPreviewViewController.h"

#include "canvas/KXGridView.h"
#include "children.h"
#include "commands/KXUIReaction.h"
#include "commands/KXUIValidator.h"
#include "loadedPicture.h"
#include "notifications/KXNotification.h"
#include "screenProperty.h"
#include "tables/KXMode.h"
#include "time/KXTestClock.h"

#include <QGuiApplication>

#include <gtest/gtest.h>

namespace {

class KXPreviewViewControllerTest : public testing::Test {
protected:
    KXPreviewViewControllerTest()
    {
        controller.contentView()->resize(680, 480);
        controller.contentView()->show();
    }

    std::shared_ptr<KXDocument> documentWithPicture(int orientation)
    {
        const auto processor = loadedPicture({1200, 800});
        processor->setOrientationSilent(orientation);
        const auto document = std::make_shared<KXDocument>();
        document->setImageProcessor(processor);
        document->appState()->transitStartWithRelease(KXModeHand);
        return document;
    }
    bool isDivided() const
    {
        return controller.compareImageView->isVisibleTo(controller.contentView());
    }

    mutable KXPreviewViewController controller;
};

TEST_F(KXPreviewViewControllerTest, ShowsEachDocumentUpright)
{
    const KXImageView& view = *controller.imageView;
    controller.setMainModel(documentWithPicture(6));
    const auto standing = documentWithPicture(6), lying = documentWithPicture(1);
    controller.setMainModel(standing);
    EXPECT_LT(view.frameForImageVisiblePart().width(), view.frameForImageVisiblePart().height());
    controller.setMainModel(lying);
    EXPECT_GT(view.frameForImageVisiblePart().width(), view.frameForImageVisiblePart().height());
    lying->imageProcessor()->rotateFlip(Turn::Right);
    EXPECT_EQ(view.orientation(), 6);
    controller.setMainModel(nullptr);
    EXPECT_FALSE(view.hasPicture());
}

TEST_F(KXPreviewViewControllerTest, RendersTheNextDocumentWhenOneEndsMeanwhile)
{
    auto first = documentWithPicture(1);
    const auto second = documentWithPicture(1);
    controller.setMainModel(first);
    const auto isRendering = [&] { return first->imageProcessor()->isProcessing(); };
    for (int turn = 0; turn < 20000 && !isRendering(); ++turn) { // single ones: renders are quick
        QCoreApplication::processEvents();
        QThread::usleep(200);
    }
    ASSERT_TRUE(isRendering());
    controller.setMainModel(second);
    first = nullptr;
    EXPECT_TRUE(processEventsUntil([&] { return second->processedThumbnail() != nullptr; }));
}

TEST_F(KXPreviewViewControllerTest, ShowsPicturesInTheColorsOfTheScreen)
{
    if (QGuiApplication::platformName() != "xcb")
        GTEST_SKIP() << "needs an X display";
    controller.setMainModel(documentWithPicture(1));
    const auto shows = [&](int grey) {
        return processEventsUntil([&] {
            const QImage shown = controller.imageView->grab().toImage();
            return std::abs(qGreen(shown.pixel(shown.rect().center())) - grey) <= 1;
        });
    };
    const int grey = QColor(Qt::gray).green();
    EXPECT_TRUE(shows(grey));
    setScreenProperty(ColorProfile::withCode(3)->icc()); // with a power of 1.8
    EXPECT_TRUE(shows(qRound(255 * std::pow(exactlyDecoded(float(grey) / 255), 1 / 1.8))));
    setScreenProperty("damaged");
    EXPECT_TRUE(shows(grey));
    setScreenProperty({});
}

TEST_F(KXPreviewViewControllerTest, ZoomsAsAskedAndTellsTheState)
{
    const auto document = documentWithPicture(1);
    const auto& state = document->appState();
    controller.setMainModel(document);
    EXPECT_TRUE(state->isFitToScreen);
    EXPECT_DOUBLE_EQ(state->imageScale, 0.5);
    using enum ZoomType;
    const struct {
        ZoomRequest request;
        double scale;
    } cases[] = {{{OriginalSize}, 1}, {{In}, 2}, {{Out}, 1}, {{DoubleSize}, 2},
        {{Percent, 25}, 0.25}, {{Percent, 0}, 0.25}, {{Fit, 0, false}, 0.5}};
    for (const auto& [request, scale] : cases) {
        postNotificationName(zoomRequested, state, request);
        EXPECT_DOUBLE_EQ(state->imageScale, scale) << int(request.type);
    }
    EXPECT_TRUE(state->isFitToScreen && state->isZoomInAvailable && state->isZoomOutAvailable);

    state->zoomWithPercent(25);
    EXPECT_FALSE(state->isZoomOutAvailable);
    controller.contentView()->resize(280, 240); // where it fits at less
    EXPECT_TRUE(state->isZoomOutAvailable);

    state->zoomWithType(ZoomType::Fit, false);
    const auto next = documentWithPicture(1); // of the same size
    controller.setMainModel(next);
    EXPECT_TRUE(next->appState()->isZoomInAvailable);
}

TEST_F(KXPreviewViewControllerTest, ComparesInTheHandModeOnly)
{
    const auto document = documentWithPicture(1);
    const auto& state = document->appState();
    controller.setMainModel(document);
    state->setCompareEnabled(true);
    EXPECT_TRUE(isDivided());
    state->setQuickCompareEnabled(true);
    EXPECT_FALSE(isDivided());
    EXPECT_TRUE(controller.imageView->isCompareVisible());
    state->setQuickCompareEnabled(false);
    EXPECT_TRUE(isDivided());

    for (const KXMode tool : {KXModeBrush, KXModeTransform}) {
        state->transitStartWithRelease(tool);
        EXPECT_FALSE(isDivided()) << tool;
        state->setQuickCompareEnabled(true);
        state->setQuickCompareEnabled(false);
        EXPECT_FALSE(isDivided()) << tool;
        state->transitStartWithRelease(KXModeHand);
        EXPECT_TRUE(isDivided()) << tool;
    }
    state->setCompareEnabled(false);
    EXPECT_FALSE(isDivided());

    state->setCompareEnabled(true);
    controller.setMainModel(documentWithPicture(1));
    EXPECT_FALSE(isDivided()) << "another document";
    controller.setMainModel(document);
    EXPECT_TRUE(isDivided());
    state->setQuickCompareEnabled(true);
    controller.setMainModel(documentWithPicture(1));
    EXPECT_FALSE(controller.imageView->isCompareVisible());
}

TEST_F(KXPreviewViewControllerTest, ComparesAsAskedLast)
{
    const auto document = documentWithPicture(1);
    controller.setMainModel(document);
    const KXUIReaction reaction(*document);
    const KXUIValidator validator(*document);
    enum Seen { After, Before, Both };
    const std::pair<KXUIMark, Seen> clicks[] = {
        {KXUIIdQuickCompare, Before},
        {KXUIIdToggleCompare, Both},
        {KXUIIdQuickCompare, Before},
        {KXUIIdToggleCompare, Both},
        {KXUIIdQuickCompareKeyDown, Before},
        {KXUIIdToggleCompare, Both},
        {KXUIIdQuickCompareKeyUp, Both},
        {KXUIIdQuickCompare, Before},
        {KXUIIdQuickCompare, Both},
        {KXUIIdToggleCompare, After},
    };
    for (int click = 0; const auto& [mark, seen] : clicks) {
        reaction.reactionMark(mark);
        EXPECT_EQ(isDivided(), seen == Both) << ++click;
        EXPECT_EQ(controller.imageView->isCompareVisible(), seen == Before) << click;
        EXPECT_EQ(validator.stateMark(KXUIIdToggleCompare), seen == Both) << click;
        EXPECT_EQ(validator.stateMark(KXUIIdQuickCompare), seen == Before) << click;
    }
}

TEST_F(KXPreviewViewControllerTest, NamesBothHalvesAlsoBelowAControl)
{
    const auto document = documentWithPicture(1);
    controller.setMainModel(document);
    const auto* labels = childOf<QWidget>(controller.view(), "beforeAfterLabelsContainer");
    document->appState()->showAboveHand(
        [](const Canvas&) { return std::make_unique<CanvasTool>(); });
    document->appState()->setCompareEnabled(true);
    EXPECT_TRUE(labels->isVisible());
    document->appState()->showAboveHand(nullptr);
    EXPECT_TRUE(labels->isVisible());
}

TEST_F(KXPreviewViewControllerTest, KeepsTheLineAtItsPlaceInThePictureWhenTheViewGrows)
{
    const auto document = documentWithPicture(1);
    controller.setMainModel(document);
    document->appState()->setCompareEnabled(true);
    auto* line = childOf<KXSSplitLineView>(controller.view());
    for (int i = 0; i < 12; ++i)
        line->arrowKeyBlock(-1);
    const auto place = [&] {
        const QPointF point(line->geometry().center().x() + 1, 200);
        return controller.imageView->transformPointToCroppedImageCoordinateSystem(point).x();
    };
    for (const double percent : {0, 100}) { // 0: as it fits
        document->appState()->zoomWithPercent(percent);
        const double before = place();
        for (const QSize size : {QSize(1300, 900), {1400, 500}, {900, 500}, {680, 480}}) {
            controller.contentView()->resize(size);
            EXPECT_NEAR(place(), before, 1.5) << percent << ' ' << size.width();
        }
    }
}

TEST_F(KXPreviewViewControllerTest, NamesThePictureBeforeBelowTheOptionsOfATool)
{
    const auto document = documentWithPicture(1);
    controller.setMainModel(document);
    const auto* label = childOf<QWidget>(controller.view(), "beforeLabel");
    document->appState()->zoomWithPercent(200);
    controller.imageView->setCoveredAbove(40);
    document->appState()->setQuickCompareEnabled(true);
    EXPECT_GT(label->y(), 40);
}

TEST_F(KXPreviewViewControllerTest, ShowsThePictureBeforeUntilTheNextEdit)
{
    const auto document = documentWithPicture(1);
    const auto& state = document->appState();
    const auto& picture = document->imageProcessor();
    controller.setMainModel(document);
    const struct {
        const char* what;
        std::function<void()> edit;
        bool endsIt = true;
    } cases[] = {
        {"a zoom", [&] { state->zoomWithPercent(100); }, false},
        {"a slider", [&] { picture->initialLayer()->setAmount(0.5); }},
        {"a new filter", [&] { picture->addLayer(picture->createLayer(), 1); }},
        {"another direction", [&] { picture->rotateFlip(Turn::Right); }},
        {"a tool", [&] { state->transitStartWithRelease(KXModeBrush); }},
    };
    const auto* label = controller.view()->findChild<QWidget*>("beforeLabel");
    for (const auto& [what, edit, endsIt] : cases) {
        state->setQuickCompareEnabled(true);
        EXPECT_TRUE(label->isVisible()) << what;
        edit();
        EXPECT_EQ(state->isQuickCompareEnabled(), !endsIt) << what;
        EXPECT_EQ(label->isVisible(), !endsIt) << what;
    }
}

TEST_F(KXPreviewViewControllerTest, BringsTheGridBackAfterAZoom)
{
    const auto document = documentWithPicture(1);
    controller.setMainModel(document);
    const auto highlight = [&](bool isHighlighted) {
        postNotificationName(kKXSliderViewHighlightedNotification, document, isHighlighted);
    };
    highlight(true);
    EXPECT_TRUE(controller.gridView->isVisible());
    {
        KXTestClock clock;
        document->appState()->zoomWithPercent(100);
        EXPECT_FALSE(controller.gridView->isVisible());
        clock.advance(0.3);
        EXPECT_TRUE(controller.gridView->isVisible());
    }
    highlight(false);
    EXPECT_FALSE(controller.gridView->isVisible());
}

} // namespace
