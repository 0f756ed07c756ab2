#include "retouch/KXCloneAndStampProcessor.h"

#include "PostedNotifications.h"
#include "layers/KXLayer.h"
#include "processor/KXImageProcessor.h"
#include "wait.h"

#include <QDir>
#include <QTemporaryDir>

#include <gtest/gtest.h>

// Each pixel tells its own place, so that a stamped one tells where it comes from.
static cv::Mat pictureOfPlaces(int width, int height)
{
    cv::Mat pixels(height, width, CV_16UC3);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            pixels.at<cv::Vec3w>(y, x) = cv::Vec3w(x * 256, y * 256, 0);
    return pixels;
}

static void compare(const cv::Mat& a, const cv::Mat& b, double tolerance, const char* what)
{
    ASSERT_EQ(a.size(), b.size()) << what;
    EXPECT_LE(cv::norm(a, b, cv::NORM_INF), tolerance) << what;
}

static PictureState::Ref stateOfSize(QSize size)
{
    const auto state = std::make_shared<PictureState>();
    state->canvasSize = size;
    return state;
}

// A tool on a picture of 120 x 80, and what the canvas shows of it.
class Tool {
public:
    explicit Tool(double zoom = 1)
        : clone(std::make_shared<KXCloneAndStampProcessor>(
            stateOfSize({120, 80}), StampedPicture(pictureOfPlaces(120, 80))))
    {
        clone->setRoi({0, 0, 120, 80});
        clone->setSize(QSizeF(120, 80) * zoom);
        clone->setResultCallback([this](const auto& image, QSizeF, QRectF, QRectF changed) {
            if (changed.isNull()) {
                shown = image->pixels().clone();
                return;
            }
            EXPECT_EQ(changed, QRectF(changed.toRect())) << "whole pixels";
            EXPECT_EQ(changed.size(), image->size());
            const cv::Rect place(int(changed.x()), shown.rows - int(changed.bottom()),
                int(changed.width()), int(changed.height()));
            image->pixels().copyTo(shown(place));
        });
        clone->updateResult();
    }

    void dab(QPointF pixel, double opacity = 100, double radius = 4) // y up, with a hard edge
    {
        clone->updateAtRelativePoint({pixel.x() / 120, pixel.y() / 80}, radius / 80, opacity, 0);
    }
    void stroke(const QList<QPointF>& pixels, double opacity = 100, double radius = 4)
    {
        clone->beginStroke();
        for (QPointF pixel : pixels)
            dab(pixel, opacity, radius);
        clone->endStroke();
    }

    QPointF shownAt(QPoint pixel) const // gives the place in the original, y up
    {
        const cv::Vec3f color = shown.at<cv::Vec3f>(79 - pixel.y(), pixel.x());
        return {color[0] * 65535 / 256, 79 - color[1] * 65535 / 256};
    }

    cv::Mat shown;
    const std::shared_ptr<KXCloneAndStampProcessor> clone;
};

#define EXPECT_SHOWS(tool, pixel, original)                                                        \
    EXPECT_LT(QLineF(tool.shownAt(pixel), original).length(), 0.01)                                \
        << tool.shownAt(pixel).x() << ' ' << tool.shownAt(pixel).y()

TEST(KXCloneAndStampProcessor, CopiesTheOriginalByOneOffset)
{
    Tool tool;
    tool.stroke({{50, 20}});
    EXPECT_FALSE(tool.clone->enoughChangesForApply()) << "no source is chosen";

    tool.clone->setClonePoint({20, 30});
    tool.clone->setStampPoint({50, 20});
    tool.stroke({{50, 20}});
    EXPECT_TRUE(tool.clone->enoughChangesForApply());
    EXPECT_SHOWS(tool, QPoint(50, 20), QPointF(20, 30));
    EXPECT_SHOWS(tool, QPoint(52, 21), QPointF(22, 31));
    EXPECT_SHOWS(tool, QPoint(60, 20), QPointF(60, 20));

    tool.stroke({{80, 10}});
    EXPECT_SHOWS(tool, QPoint(80, 10), QPointF(50, 20)) << "not what is stamped there";
    tool.stroke({{20, 75}});
    EXPECT_SHOWS(tool, QPoint(20, 75), QPointF(20, 75)) << "its source lies outside";

    tool.clone->setClonePoint({100, 40});
    EXPECT_TRUE(tool.clone->stampPoint().isNull());
}

TEST(KXCloneAndStampProcessor, KeepsWithinTheOpacityOfAStroke)
{
    Tool tool;
    tool.clone->setClonePoint({20, 30});
    tool.clone->setStampPoint({60, 30});
    tool.stroke({{60, 30}, {70, 30}, {60, 30}, {60, 30}}, 50);
    EXPECT_SHOWS(tool, QPoint(60, 30), QPointF(40, 30));
    tool.stroke({{60, 30}}, 50);
    EXPECT_SHOWS(tool, QPoint(60, 30), QPointF(30, 30));

    tool.clone->setEraseMode(true);
    tool.stroke({{60, 30}}, 50);
    EXPECT_SHOWS(tool, QPoint(60, 30), QPointF(45, 30));
    tool.stroke({{60, 30}, {70, 30}}, 100, 6);
    EXPECT_SHOWS(tool, QPoint(60, 30), QPointF(60, 30));
    EXPECT_FALSE(tool.clone->enoughChangesForApply());
}

TEST(KXCloneAndStampProcessor, PatchesWhatTheCanvasShows)
{
    for (double zoom : {0.3, 0.8, 1., 2.5}) {
        Tool tool(zoom);
        const cv::Mat before = tool.shown.clone();
        KXImage::Ref small;
        tool.clone->setPreviewCallback([&](const auto& image) { small = image; });
        tool.clone->setClonePoint({20, 30});
        tool.clone->previewAtRelativePoint({0.5, 0.5}, 0.05, 100, 50);
        EXPECT_GT(cv::norm(tool.shown, before, cv::NORM_INF), 0.05) << zoom;
        tool.clone->previewAtRelativePoint({0.8, 0.5}, 0.05, 100, 50);
        tool.clone->cancelPreview();
        compare(tool.shown, before, 1e-6, "without the preview");
        EXPECT_FALSE(tool.clone->enoughChangesForApply());

        tool.clone->setStampPoint({60, 40});
        tool.clone->previewAtRelativePoint({0.8, 0.5}, 0.05, 100, 50);
        tool.stroke({{60, 40}, {71, 33}, {90, 60}});
        ASSERT_TRUE(small);
        EXPECT_EQ(small->size(), QSizeF(120, 80));
        const cv::Mat patched = tool.shown.clone();
        tool.clone->updateResult();
        compare(patched, tool.shown, 1e-6, "all at once");
    }
}

TEST(KXCloneAndStampProcessor, TakesEachStrokeBackWithItsPoints)
{
    Tool tool;
    const auto history = std::make_shared<KXHistoryManager>();
    tool.clone->setHistoryManager(history);
    PostedNotifications posted(tool.clone,
        {KXCloneAndStampClonePointUpdated, KXCloneAndStampStampPointUpdated,
            KXCloneAndStampHistoryUpdated, KXCloneAndStampBeginDraw});
    tool.clone->setClonePoint({20, 30});
    tool.clone->setStampPoint({60, 30});
    tool.stroke({{60, 30}, {65, 30}});
    EXPECT_EQ(posted.take(),
        QStringList({KXCloneAndStampClonePointUpdated, KXCloneAndStampStampPointUpdated,
            KXCloneAndStampBeginDraw}));
    tool.stroke({{500, 30}}); // changes nothing
    tool.clone->setClonePoint({10, 10});
    tool.clone->setStampPoint({100, 10});
    tool.stroke({{100, 10}});
    EXPECT_EQ(history->levelsOfHistory(), 3);

    tool.clone->beginStroke();
    history->undo();
    tool.dab({80, 70});
    EXPECT_EQ(tool.clone->clonePoint(), QPointF(20, 30));
    EXPECT_EQ(tool.clone->stampPoint(), QPointF(60, 30));
    EXPECT_SHOWS(tool, QPoint(100, 10), QPointF(100, 10));
    EXPECT_SHOWS(tool, QPoint(60, 30), QPointF(20, 30));
    EXPECT_SHOWS(tool, QPoint(80, 70), QPointF(80, 70)) << "the stroke has ended";

    posted.take();
    history->undo();
    EXPECT_EQ(posted.take().last(), KXCloneAndStampHistoryUpdated);
    EXPECT_TRUE(tool.clone->clonePoint().isNull() && tool.clone->stampPoint().isNull());
    EXPECT_FALSE(tool.clone->enoughChangesForApply());
    history->redo();
    history->redo();
    EXPECT_EQ(tool.clone->clonePoint(), QPointF(10, 10));
    EXPECT_SHOWS(tool, QPoint(100, 10), QPointF(10, 10));
}

// ---- with a document

class CloneInDocument : public testing::Test {
protected:
    CloneInDocument()
    {
        QImage image(300, 200, QImage::Format_RGB32);
        for (int y = 0; y < 200; ++y)
            for (int x = 0; x < 300; ++x)
                image.setPixelColor(x, y, // smooth, so that it stands a turn without loss
                    QColor(
                        128 + int(100 * std::sin(x / 9.)), 128 + int(100 * std::sin(y / 7.)), y));
        const QString path = folder.filePath("picture.png");
        image.save(path);
        bool isLoaded = false;
        document->loadImageFromURLs(
            {QUrl::fromLocalFile(path)}, false, [&](auto&&...) { isLoaded = true; });
        EXPECT_TRUE(processEventsUntil([&] { return isLoaded; }));
    }

    static std::shared_ptr<KXCloneAndStampProcessor> enter(KXImageProcessor& processor)
    {
        std::optional<std::shared_ptr<KXCloneAndStampProcessor>> clone;
        KXCloneAndStampProcessor::make(
            processor.snapshot(), [&](const auto& made) { clone = made.value_or(nullptr); });
        EXPECT_FALSE(clone) << "never within the call";
        EXPECT_TRUE(processEventsUntil([&] { return clone.has_value(); }));
        return *clone;
    }
    static Result<KXLayer::Ref> result(const KXCloneAndStampProcessor& clone)
    {
        std::optional<Result<KXLayer::Ref>> layer;
        clone.createResultingLayerWithCompletion([&](const auto& made) { layer = made; });
        EXPECT_FALSE(layer) << "never within the call";
        EXPECT_TRUE(processEventsUntil([&] { return layer.has_value(); }));
        return *layer;
    }
    cv::Mat rendered()
    {
        cv::Mat pixels;
        document->render({}, [&](const RenderAnswer& answer) { pixels = answer.image->pixels(); });
        EXPECT_TRUE(processEventsUntil([&] { return !pixels.empty(); }));
        return pixels;
    }

    QTemporaryDir folder;
    const std::shared_ptr<KXHistoryManager> steps = std::make_shared<KXHistoryManager>();
    const std::shared_ptr<KXImageProcessor> document = std::make_shared<KXImageProcessor>();
};

TEST_F(CloneInDocument, GivesALayerThatLooksAsTheToolShowedIt)
{
    const struct {
        const char* what;
        QRectF crop;
        double rotation;
    } cases[] = {
        {"whole", {0, 0, 300, 200}, 0},
        {"cropped", {40, 30, 160, 120}, 0},
        {"turned", {60, 40, 150, 100}, 0.3},
        {"turned, with broken sides", {60.3, 40.2, 150.4, 99.5}, -0.2},
    };
    for (const auto& [what, crop, rotation] : cases) {
        auto description = HWNCropDescription::descriptionForImageSize({300, 200});
        description.setCropRect(crop);
        description.setRotation(rotation);
        document->setCropDescription(description);
        const cv::Mat before = rendered();

        const auto clone = enter(*document);
        ASSERT_TRUE(clone) << what;
        clone->setHistoryManager(steps);
        cv::Mat wanted;
        clone->setRoi(QRectF({}, document->imageSize()));
        clone->setSize(document->imageSize());
        clone->setClonePoint({60, 50});
        clone->setStampPoint({90, 60});
        clone->beginStroke();
        clone->updateAtRelativePoint({0.5, 0.5}, 0.2, 80, 40);
        clone->endStroke();
        clone->setResultCallback([&](const auto& image, auto&&...) { wanted = image->pixels(); });
        clone->updateResult();
        EXPECT_GT(cv::norm(wanted, before, cv::NORM_INF), 0.05) << what;

        const auto layer = result(*clone);
        ASSERT_TRUE(layer) << what;
        EXPECT_TRUE(QFile::exists(steps->resourcesPath() + '/' + (*layer)->historyTextureName()));
        document->addLayer(*layer, 1);
        compare(rendered(), wanted, 0.5 / 255, what);
        document->removeLayer(*layer);
    }
}

TEST_F(CloneInDocument, ShowsTheRegionWithoutFilters)
{
    const cv::Mat photograph = rendered();
    const auto filter = document->effectsProvider()->makeAdjustmentLayerWithIdentifier(
        "HDRBasicAdjustmentLayer", document->activeLayer());
    document->activeLayer()->addLayer(filter);
    filter->effects().front()->parameterWithIdentifier("Exposure")->setValue(50);

    const auto clone = enter(*document);
    cv::Mat original, result;
    clone->setRoi({0, 0, 300, 200});
    clone->setSize({300, 200});
    clone->setOriginalCallback([&](const auto& image, auto&&...) { original = image->pixels(); });
    clone->setResultCallback([&](const auto& image, auto&&...) { result = image->pixels(); });
    clone->updateResult();
    ASSERT_TRUE(processEventsUntil([&] { return !original.empty(); }));
    compare(original, photograph, 1e-4, "original");
    compare(result, cv::max(cv::min(rendered(), 1), 0), 1e-4, "as it was when entered");
}

TEST_F(CloneInDocument, AnswersNothingWhenItFails)
{
    EXPECT_FALSE(enter(*std::make_shared<KXImageProcessor>())) << "no picture";
    const auto clone = enter(*document);
    clone->setHistoryManager(steps);
    clone->setClonePoint({30, 40});
    clone->setStampPoint({90, 60});
    clone->beginStroke();
    clone->updateAtRelativePoint({0.5, 0.5}, 0.2, 80, 40);
    const QString files = steps->resourcesPath();
    QDir(files).removeRecursively();
    ASSERT_TRUE(QFile(files).open(QIODevice::WriteOnly)); // no folder any more
    EXPECT_FALSE(result(*clone)) << "no room for its file";
}
