#include "PostedNotifications.h"
#include "TestOwner.h"
#include "testFilters.h"
#include "wait.h"

#include "history/KXHistoryManager.h"
#include "operations/KXCancelable.h"
#include "picturefiles/Source.h"
#include "pictures/KXImage.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

static Source::Ref picture(QSize size, int orientation = 1)
{
    PictureFile file;
    file.pixels = cv::Mat(size.height(), size.width(), CV_8UC3, cv::Scalar(0, 128, 255));
    file.profile = ColorProfile::sRGB();
    file.info.size = size;
    file.info.orientation = orientation;
    return Source::fromFile(file);
}

namespace {

// A layer with a picture in a canvas of 600 x 400.
class layerPictureTest : public testing::Test {
protected:
    layerPictureTest() { layer->setOwner(&owner); }

    QRectF placeOf(QSizeF size) const
    {
        return layer->affineTransform().mapRect(QRectF(QPointF(), size));
    }

    TestOwner owner;
    std::shared_ptr<KXLayer> layer = std::make_shared<KXLayer>();
};

} // namespace

TEST_F(layerPictureTest, LiesInTheVisiblePicture)
{
    HWNCropDescription crop;
    crop.setCropRect({100, 50, 200, 200});
    HWNCropDescription turned = crop;
    turned.setRotation(M_PI / 2);
    const struct {
        const char* what;
        std::optional<HWNCropDescription> crop;
        int mode;
        QRectF expected;
    } cases[] = {
        {"covers the canvas", {}, 1, {0, -100, 600, 600}},
        {"stretched to it", {}, 2, {0, 0, 600, 400}},
        {"fits into it", {}, 3, {100, 0, 400, 400}},
        {"covers the crop", crop, 1, {100, 50, 200, 200}},
        {"turned with the crop", turned, 2, {100, 50, 200, 200}},
    };
    layer->setSource(picture({100, 100}));
    EXPECT_EQ(placeOf({100, 100}), QRectF(0, 0, 600, 400)) << "stretched to the canvas";
    for (const auto& [what, visible, mode, expected] : cases) {
        owner.crop = visible;
        layer->setTextureScaleMode(mode);
        const QRectF place = placeOf({100, 100});
        EXPECT_TRUE((place.topLeft() - expected.topLeft()).manhattanLength() < 1e-6) << what;
        EXPECT_NEAR(place.width(), expected.width(), 1e-6) << what;
        EXPECT_NEAR(place.height(), expected.height(), 1e-6) << what;
    }
}

TEST_F(layerPictureTest, StandsUprightInATurnedPicture)
{
    // The canvas lies on its side; what is at its left edge, halfway up, is shown at the top.
    owner.turn = 6;
    const struct {
        const char* what;
        int orientation;
        bool isUprightByItself;
        QPointF top, expected;
    } cases[] = {
        {"upright file", 1, true, {50, 100}, {0, 200}},
        {"file that lies as the canvas", 6, true, {0, 50}, {0, 200}},
        {"result of a tool", 1, false, {50, 100}, {300, 400}},
    };
    for (const auto& [what, orientation, isUprightByItself, top, expected] : cases) {
        const auto placed = std::make_shared<KXLayer>();
        placed->setOwner(&owner);
        placed->setSource(picture({100, 100}, orientation));
        placed->setTextureScaleMode(2, true, isUprightByItself);
        const QPointF place = placed->affineTransform().map(top);
        EXPECT_NEAR(place.x(), expected.x(), 1e-6) << what;
        EXPECT_NEAR(place.y(), expected.y(), 1e-6) << what;
        placed->setAffineTransform(QTransform().rotate(37));
        placed->setTextureScaleMode(2);
        EXPECT_EQ(placed->affineTransform().map(top), place) << "also after it was turned freely";
    }
}

TEST_F(layerPictureTest, HasADevelopFilterFromTheBeginning)
{
    EXPECT_FALSE(layer->developLayer());
    EXPECT_FALSE(layer->isLayerWithLens());
    layer->addLayer(testFilter());
    PostedNotifications posted(layer, {KXLayerDidAddTextureNotification});
    layer->setSource(picture({100, 100}));
    EXPECT_EQ(posted.take().size(), 1);
    EXPECT_TRUE(layer->containsDevelop());
    EXPECT_EQ(layer->developLayer(), layer->subLayers().front());

    const auto develop = layer->developLayer();
    const auto lens = develop->subLayers().front();
    EXPECT_EQ(lens->identifier(), "LensCorrectionAdjustmentSubLayer");
    EXPECT_EQ(lens->effects().back(), develop->effects().front());
    layer->moveLayer(layer->subLayers()[1], 0);
    EXPECT_EQ(layer->subLayers().front(), develop) << "the light is developed before all filters";

    const auto copy = std::make_shared<KXLayer>(layer->snapshot());
    EXPECT_EQ(copy->snapshot(), layer->snapshot()) << "renders of copies are shared";
    EXPECT_EQ(copy->developLayer()->subLayers().front()->effects().back(),
        copy->developLayer()->effects().front());
}

TEST_F(layerPictureTest, ReadsAFile)
{
    const QTemporaryDir folder;
    const struct {
        const char* name;
        QSize size;
        int error;
    } cases[] = {{"large.png", {80, 50}, 0}, {"small.png", {80, 49}, 2}, {"missing.png", {}, 1}};
    for (const auto& [name, size, error] : cases) {
        const QString path = folder.filePath(name);
        QImage image(size, QImage::Format_RGB32);
        image.fill(Qt::red);
        image.save(path);
        const auto reader = std::make_shared<KXLayer>();
        reader->setOwner(&owner);
        std::optional<int> answer;
        reader->setTextureFromURL(QUrl::fromLocalFile(path), [&](bool ok, int code) {
            EXPECT_EQ(ok, code == 0);
            answer = code;
        });
        EXPECT_FALSE(answer) << "never within the call";
        ASSERT_TRUE(processEventsUntil([&] { return answer.has_value(); }));
        EXPECT_EQ(*answer, error) << name;
        EXPECT_EQ(reader->imageSize(), error ? QSizeF(0, 0) : QSizeF(size)) << name;
    }
}

TEST_F(layerPictureTest, KeepsACopyWithTheDocument)
{
    owner.history = std::make_shared<KXHistoryManager>();
    QTemporaryDir folder;
    const QString path = folder.filePath("clouds.png");
    QImage image(80, 60, QImage::Format_RGB32);
    image.fill(Qt::white);
    image.save(path);
    bool isRead = false;
    layer->setTextureFromURL(QUrl::fromLocalFile(path), [&](bool ok, int) { isRead = ok; });
    ASSERT_TRUE(processEventsUntil([&] { return isRead; }));
    folder.remove();

    const auto other = std::make_shared<KXLayer>();
    other->setOwner(&owner);
    other->setHistoryTextureName(layer->historyTextureName());
    EXPECT_EQ(other->imageSize(), QSizeF(80, 60));
    for (const QString& name :
        {QString("missing.png"), "../resources/" + layer->historyTextureName()})
        other->setHistoryTextureName(name);
    EXPECT_EQ(other->historyTextureName(), layer->historyTextureName()) << "others are refused";
    other->setHistoryTextureName({});
    EXPECT_FALSE(other->source());
    EXPECT_FALSE(other->isActive());
}

TEST_F(layerPictureTest, TellsWhenTheDiskTakesNoCopy)
{
    owner.history = std::make_shared<KXHistoryManager>();
    const QString resources = owner.history->resourcesPath();
    QDir().rmdir(resources);
    QFile obstacle(resources); // stands for a full disk
    ASSERT_TRUE(obstacle.open(QIODevice::WriteOnly));

    const QTemporaryDir folder;
    const QString path = folder.filePath("clouds.png");
    QImage image(80, 60, QImage::Format_RGB32);
    image.fill(Qt::white);
    image.save(path);
    std::optional<int> answer;
    layer->setTextureFromURL(QUrl::fromLocalFile(path), [&](bool, int code) { answer = code; });
    ASSERT_TRUE(processEventsUntil([&] { return answer.has_value(); }));
    EXPECT_EQ(*answer, 3);
    EXPECT_FALSE(layer->source());
}

TEST_F(layerPictureTest, ShowsAPreview)
{
    layer->setSource(picture({400, 200}));
    std::vector<KXImage::Ref> answers;
    const auto answer = [&](const KXImage::Ref& image) { answers.push_back(image); };
    layer->imageLayerPreviewFitToSize({19, 15}, answer);
    layer->imageLayerPreviewFitToSize({19, 15}, answer)->cancel();
    ASSERT_TRUE(processEventsUntil([&] { return answers.size() == 2; }));
    std::sort(answers.begin(), answers.end());
    EXPECT_FALSE(answers[0]) << "cancelled";
    ASSERT_TRUE(answers[1]);
    EXPECT_EQ(answers[1]->size(), QSizeF(19, 10));
    EXPECT_NEAR(answers[1]->CGImage().pixelColor(5, 5).green(), 128, 1);
}
